namespace Nuvra.Activities.MatchThree;

/// <summary>Stands beside the board with eight arms and an empty pot.</summary>
public class MatchThreeCook : Component
{
    /// <summary>Each is the name of the clip that plays meanwhile.</summary>
    public enum Mood
    {
        Waiting,

        /// <summary>Time is nearly up.</summary>
        Hurrying,
        Glad,
        Sorry,
    }

    [Bind("Figure")] private ClipPlayer m_clips = null!;

    public Mood CurrentMood { get; private set; }

    public void SetMood(Mood mood)
    {
        CurrentMood = mood;
        m_clips.CrossFade(mood.ToString());
    }

    /// <summary>Something went into the soup.</summary>
    public void Taste() => React("Tasting");

    /// <summary>A great deal went into the soup.</summary>
    public void Cheer() => React("Cheering");

    /// <summary>Those two did not fit.</summary>
    public void Regret() => React("Regretting");

    private void React(string clip)
    {
        if (m_clips.IsPlaying("Cheering"))
            return;
        m_clips.CrossFade(clip, 0.1f);
        m_clips.Queue(CurrentMood.ToString());
    }
}
