using Microsoft.Xna.Framework.Audio;

namespace Nuvra.Engine.Desktop;

/// <summary>One start of a source, as the device plays it.</summary>
internal sealed class SoundOutputVoice(AudioSource source, SoundEffectInstance instance) : IDisposable
{
    private readonly int m_start = source.Starts;
    private AudioState m_state;

    /// <summary>The device was full. Among hundreds of sounds nobody misses one, and in its middle it would only surprise.</summary>
    private bool m_isLeftOut;

    public AudioSource Source => source;

    public void Begin(AudioSystem audio)
    {
        instance.IsLooped = source.Loop;
        Adjust(audio);
        // Also what has already run out: a very short sound begins and ends within one frame.
        if (source.State != AudioState.Paused)
            Play();
        m_state = source.State;
    }

    /// <summary>Says whether there is still something to hear.</summary>
    public bool Follow(AudioSystem audio)
    {
        if (source.Starts != m_start || source is { State: AudioState.Stopped, Position: 0 })
            return false;
        if (m_isLeftOut)
            return audio.Sources.Contains(source);
        // A sound that ran out may have its last moments still to play, because the device is a little late.
        if (source.State == AudioState.Stopped && (instance.State == SoundState.Stopped || instance.IsLooped))
            return audio.Sources.Contains(source);
        Adjust(audio);
        if (m_state == source.State)
            return true;
        m_state = source.State;
        if (m_state == AudioState.Playing)
            Play();
        else if (m_state == AudioState.Paused)
            instance.Pause();
        return true;
    }

    /// <summary>The device was gone for a while. Music and the like would never come back; whatever is short has been missed.</summary>
    public void BeginAgain()
    {
        if (source is { State: AudioState.Playing, Loop: true } && !m_isLeftOut)
            Play();
    }

    public void Dispose() => instance.Dispose();

    private void Play()
    {
        try
        {
            instance.Play();
        }
        catch (InstancePlayLimitException)
        {
            m_isLeftOut = true;
        }
    }

    private void Adjust(AudioSystem audio)
    {
        var volume = source.Volume * audio.Volume;
        if (instance.Volume != volume)
            instance.Volume = volume;
        var octaves = MathF.Log2(source.Pitch);
        if (instance.Pitch != octaves)
            instance.Pitch = octaves;
        if (instance.Pan != source.Pan)
            instance.Pan = source.Pan;
    }
}
