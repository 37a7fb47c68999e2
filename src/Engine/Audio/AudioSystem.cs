namespace Nuvra.Engine;

/// <summary>All sounds that play, as plain state; the window's side makes them heard.</summary>
public sealed class AudioSystem
{
    private const float Variation = 0.03f;

    private readonly Stage m_stage;
    private readonly List<AudioSource> m_sources = [];
    private float m_volume = 1;
    private float m_clickVolume = 1;

    internal AudioSystem(Stage stage) => m_stage = stage;

    /// <summary>Of everything, from 0 to 1.</summary>
    public float Volume
    {
        get => m_volume;
        set => m_volume = AudioSource.Limit(value, 0, 1);
    }

    /// <summary>Of the sounds that buttons and other widgets make by themselves, from 0 to 1.</summary>
    public float ClickVolume
    {
        get => m_clickVolume;
        set => m_clickVolume = AudioSource.Limit(value, 0, 1);
    }

    /// <summary>What plays or is paused, and what ended in this frame.</summary>
    public IReadOnlyList<AudioSource> Sources => m_sources;

    /// <summary>Plays a sound once, on a source of its own.</summary>
    public AudioSource Play(Sound sound, float volume = 1)
    {
        var source = CreateSource();
        source.Sound = sound;
        source.Volume = volume;
        source.Play();
        return source;
    }

    /// <summary>Plays the sound of a widget that was pressed, each time a little higher or lower.</summary>
    public void PlayClick(Sound sound, float volume = 1) => Play(sound, volume * ClickVolume).Pitch = VaryPitch(1);

    /// <summary>What one hears often should not be the same recording each time.</summary>
    public float VaryPitch(float pitch) => pitch * m_stage.Random.Range(1 - Variation, 1 + Variation);

    /// <summary>A source to keep, for instance for a piece of music. It need not be given back, only stopped.</summary>
    public AudioSource CreateSource() => new(this);

    internal void Add(AudioSource source)
    {
        if (!m_sources.Contains(source))
            m_sources.Add(source);
    }

    /// <summary>Moves all sounds on. They run on real time: music goes on while the game stands still.</summary>
    internal void Step()
    {
        m_sources.RemoveAll(static source => source.State == AudioState.Stopped);
        for (var i = 0; i < m_sources.Count; i++)
            m_sources[i].Step(m_stage.Clock.RealDelta);
    }
}
