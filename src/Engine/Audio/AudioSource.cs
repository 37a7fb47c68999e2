namespace Nuvra.Engine;

public enum AudioState
{
    Stopped,
    Playing,
    Paused,
}

/// <summary>
/// Plays one sound at a time. It belongs to whoever holds it and can be used again and again; a sound that nobody
/// stops ends on the game's real time, whether a device is there or not.
/// </summary>
public sealed class AudioSource(AudioSystem system)
{
    private Sound? m_sound;
    private float m_volume = 1;
    private float m_pitch = 1;
    private float m_pan;

    /// <summary>What it plays. Another sound stops the present one.</summary>
    public Sound? Sound
    {
        get => m_sound;
        set
        {
            if (m_sound == value)
                return;
            Stop();
            m_sound = value;
        }
    }

    /// <summary>From 0 to 1.</summary>
    public float Volume
    {
        get => m_volume;
        set => m_volume = Limit(value, 0, 1);
    }

    /// <summary>How fast and high it plays: 2 is twice as fast and an octave up, 0.5 the other way. Devices do no more.</summary>
    public float Pitch
    {
        get => m_pitch;
        set => m_pitch = Limit(value, 0.5f, 2);
    }

    /// <summary>From -1 (left) to 1 (right). Sounds with two channels keep their own places.</summary>
    public float Pan
    {
        get => m_pan;
        set => m_pan = Limit(value, -1, 1);
    }

    /// <summary>Begins anew at its end until it is stopped. To be set before it plays: devices take no notice later.</summary>
    public bool Loop { get; set; }

    public AudioState State { get; private set; }
    public bool IsPlaying => State == AudioState.Playing;

    /// <summary>Seconds from the sound's beginning. It stays at the end where a sound ran out and goes to 0 where it was stopped.</summary>
    public float Position { get; private set; }

    /// <summary>Grows with each start, so that whoever makes it heard misses none, however short.</summary>
    public int Starts { get; private set; }

    /// <summary>Plays from the beginning; without a sound it does nothing.</summary>
    public void Play()
    {
        if (m_sound == null)
            return;
        Position = 0;
        Starts++;
        State = AudioState.Playing;
        system.Add(this);
    }

    public void Pause()
    {
        if (State == AudioState.Playing)
            State = AudioState.Paused;
    }

    /// <summary>Goes on where it was paused.</summary>
    public void Resume()
    {
        if (State == AudioState.Paused)
            State = AudioState.Playing;
    }

    public void Stop()
    {
        State = AudioState.Stopped;
        Position = 0;
    }

    internal void Step(float seconds)
    {
        if (State != AudioState.Playing)
            return;
        var length = m_sound!.Length;
        Position += seconds * m_pitch;
        if (Position < length)
            return;
        if (Loop && length > 0)
            Position %= length;
        else
        {
            Position = length;
            State = AudioState.Stopped;
        }
    }

    /// <summary>Also turns what is no number, such as a damaged setting, into the lower limit.</summary>
    internal static float Limit(float value, float from, float to) => value > from ? Math.Min(value, to) : from;
}
