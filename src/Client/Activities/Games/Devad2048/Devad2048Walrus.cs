namespace Nuvra.Activities.Devad2048;

/// <summary>Minds the kiosk, and would like to eat all of it himself.</summary>
public class Devad2048Walrus : Component
{
    /// <summary>Each is the name of the clip that plays meanwhile.</summary>
    public enum Mood
    {
        Waiting,

        /// <summary>There is no free cell left.</summary>
        HoldingBreath,
        Sorry,
    }

    [Bind(".")] private ClipPlayer m_clips = null!;

    public Mood CurrentMood { get; private set; }

    public void SetMood(Mood mood)
    {
        if (mood == CurrentMood)
            return;
        CurrentMood = mood;
        m_clips.CrossFade(mood.ToString());
    }

    /// <summary>Two ice creams have become one.</summary>
    public void Enjoy()
    {
        if (CurrentMood == Mood.Waiting)
            React("Licking");
    }

    /// <summary>There is one that was never there before.</summary>
    public void Celebrate() => React("Cheering");

    private void React(string clip)
    {
        if (CurrentMood == Mood.Sorry || m_clips.IsPlaying("Cheering"))
            return;
        m_clips.CrossFade(clip, 0.1f);
        m_clips.Queue(CurrentMood.ToString());
    }
}
