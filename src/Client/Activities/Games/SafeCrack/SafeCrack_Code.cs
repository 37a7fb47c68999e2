using System.Numerics;

namespace Nuvra.Activities.SafeCrack;

/// <summary>The display: what was found shines, and a finger says which digit comes next.</summary>
public class SafeCrack_Code : Component
{
    [Bind(".")] private Label m_label = null!;
    [Bind("Next")] private SceneObject m_next = null!;
    [Bind("Next/Look")] private TweenScale m_nextHop = null!;

    public void Show(SafeCrackRules rules)
    {
        m_label.Text = rules.Code;
        m_label.Marked = rules.Found;
        m_next.Active = rules.Found < rules.Code.Length;
        var digit = m_label.PrintedSize.X / rules.Code.Length;
        m_next.LocalPosition = new Vector3((rules.Found - (rules.Code.Length - 1) * 0.5f) * digit, m_next.LocalPosition.Y, 0);
        m_nextHop.Replay();
    }
}
