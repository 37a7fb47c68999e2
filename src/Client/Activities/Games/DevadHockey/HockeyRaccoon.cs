using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Plays with the lid of his bin, and with noodles in the other paw. Each goal against him wakes him up a little more.</summary>
public class HockeyRaccoon : Onlooker
{
    /// <summary>His moods, and the goals against him at which each begins. In the last one he has noodles on his nose.</summary>
    private static readonly (int Goals, string Mood)[] s_moods = [(0, "Bored"), (1, "Awake"), (2, "Eager"), (4, "Serious"), (5, "Frantic"), (7, "Noodled")];

    [Bind] private SceneObject m_shoulder = null!;
    [Bind("/HockeyGame/Arm")] private SceneObject m_arm = null!;
    [Bind("/HockeyGame/Table/Things/LeftPlayer/Hand")] private SceneObject m_hand = null!;

    public static string MoodAfter(int goals) => s_moods.Last(step => goals >= step.Goals).Mood;

    public void Begin() => SetMood(MoodAfter(0));

    /// <summary>He has let one in.</summary>
    public void WakeUp(int goals)
    {
        SetMood(MoodAfter(goals));
        React("Ouch");
    }

    public void Laugh() => React("Laughing");

    /// <summary>One paw stays on the lid, however far that is.</summary>
    protected override void OnLateStep()
    {
        m_arm.Position = m_shoulder.Position;
        m_arm.LookAt(m_hand.Position);
        m_arm.LocalScale = m_arm.LocalScale with { Z = Vector3.Distance(m_shoulder.Position, m_hand.Position) / m_arm.Parent!.Scale.Z };
    }
}
