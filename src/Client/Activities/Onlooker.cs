namespace Nuvra.Client.Activities;

/// <summary>
/// Somebody who watches a game and lives along. A mood is a clip that goes on until the next one; a reaction is a clip that
/// plays once, after which the mood goes on.
/// </summary>
public class Onlooker : Component
{
    private const float QUICKLY = 0.1f;

    private ClipPlayer m_clips = null!;
    private string m_strongest = "";

    /// <summary>The mood at the beginning.</summary>
    [Field] public string mood { get; set; } = "Waiting";

    protected override void OnCreated() => m_clips = Object.GetAll<ClipPlayer>(withInactive: true).First();

    /// <summary>What moved somebody in the last play is over when the next one begins.</summary>
    protected override void OnEnabled()
    {
        if (!m_clips.Playing || m_clips.Loops)
            return;
        m_clips.Stop();
        m_clips.Play(mood);
    }

    public void SetMood(string name)
    {
        if (mood == name)
            return;
        mood = name;
        Demand(name);
        m_clips.CrossFade(name);
    }

    /// <summary>Plays a clip once.</summary>
    /// <param name="strong">No other reaction that is not strong comes before its end.</param>
    public void React(string name, bool strong = false)
    {
        if (!strong && m_strongest.Length > 0 && m_clips.IsPlaying(m_strongest))
            return;
        Demand(name);
        m_strongest = strong ? name : "";
        m_clips.CrossFade(name, QUICKLY);
        m_clips.Queue(mood);
    }

    private void Demand(string clip)
    {
        if (!m_clips.Has(clip))
            App.Log.Error($"[Onlooker] {Object.Name} has no clip '{clip}'");
    }
}
