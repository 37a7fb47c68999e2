/*
 * Shows at most one child of m_root, the one whose index is given to Play; enabling passes -1,
 * which fits no index and hides them all.
 */
namespace Nuvra.Activities.MatchThree;

/// <summary>The cheers over the board.</summary>
public class MatchThreeOSF : Component
{
    [Bind("Pivot")] private SceneObject m_root = null!;

    protected override void OnEnabled() => Show(-1);

    /// <summary>Shows one of the cheers.</summary>
    public void Play(int osf)
    {
        Show(osf);
        Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    private void Show(int osf)
    {
        for (var i = 0; i < m_root.Children.Count; i++)
            m_root.Children[i].Active = i == osf;
    }
}
