using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Plays with the lid of his bin, and with noodles in the other paw. Each goal against him wakes him up a little more.</summary>
public class HockeyRaccoon : Component
{
    /// <summary>Each is the name of the clip that plays meanwhile.</summary>
    public enum Mood
    {
        Bored,
        Awake,
        Eager,
        Serious,
        Frantic,

        /// <summary>With noodles on his nose.</summary>
        Noodled,
    }

    /// <summary>Goals against him at which the next mood begins.</summary>
    private static readonly int[] s_steps = [1, 2, 4, 5, 7];

    [Bind("Raccoon")] private ClipPlayer m_clips = null!;
    [Bind] private SceneObject m_shoulder = null!;
    [Bind("/HockeyGame/Arm")] private SceneObject m_arm = null!;
    [Bind("/HockeyGame/Table/Things/LeftPlayer/Hand")] private SceneObject m_hand = null!;

    public Mood CurrentMood { get; private set; }

    public static Mood MoodAfter(int goals) => (Mood)s_steps.Count(step => goals >= step);

    public void Begin()
    {
        CurrentMood = Mood.Bored;
        m_clips.Play(CurrentMood.ToString());
    }

    /// <summary>He has let one in.</summary>
    public void WakeUp(int goals)
    {
        CurrentMood = MoodAfter(goals);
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

    private void React(string clip)
    {
        m_clips.CrossFade(clip, 0.1f);
        m_clips.Queue(CurrentMood.ToString());
    }
}
