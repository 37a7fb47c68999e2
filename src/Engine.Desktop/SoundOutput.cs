using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Audio;

namespace Nuvra.Engine.Desktop;

/// <summary>
/// Makes the stage's sounds heard. It follows their state and never changes it, so that without a device the game goes
/// on in the same way, only silently.
/// </summary>
public sealed class SoundOutput(Stage stage) : IDisposable
{
    private readonly List<SoundOutputVoice> m_voices = [];
    private readonly ConditionalWeakTable<Sound, SoundEffect> m_effects = [];

    /// <summary>Music that is being unpacked: it begins a moment later.</summary>
    private readonly ConditionalWeakTable<Sound, Task<byte[]>> m_unpacking = [];
    private readonly SoundDevice m_device = new(stage);
    private bool m_silent;

    /// <summary>Once a frame, after the stage's step.</summary>
    public void Update()
    {
        if (m_silent || !m_device.IsThere())
            return;
        try
        {
            Follow();
            Begin();
            if (m_device.Follow())
                foreach (var voice in m_voices)
                    voice.BeginAgain();
        }
        catch (Exception fault) when (fault is NoAudioHardwareException or DllNotFoundException or TypeInitializationException or ExternalException or InvalidOperationException)
        {
            m_silent = true;
            stage.Log.Warning($"[SoundOutput] No sound device works; the game goes on silently: {fault.Message}");
        }
    }

    public void Dispose()
    {
        m_silent = true;
        foreach (var voice in m_voices)
            voice.Dispose();
        m_voices.Clear();
        foreach (var (_, effect) in m_effects)
            effect.Dispose();
        m_effects.Clear();
    }

    /// <summary>Brings the voices in line with their sources and lets go of those that have ended.</summary>
    private void Follow()
    {
        for (var i = m_voices.Count - 1; i >= 0; i--)
            if (!m_voices[i].Follow(stage.Audio))
            {
                m_voices[i].Dispose();
                m_voices.RemoveAt(i);
            }
    }

    private void Begin()
    {
        var sources = stage.Audio.Sources;
        for (var i = 0; i < sources.Count; i++)
        {
            var source = sources[i];
            if (source is { State: AudioState.Stopped, Position: 0 } || source.Sound is not { Frames: > 0 } sound || IsHeard(source) || EffectOf(sound) is not { } effect)
                continue;
            var voice = new SoundOutputVoice(source, effect.CreateInstance());
            m_voices.Add(voice);
            voice.Begin(stage.Audio);
        }
    }

    private bool IsHeard(AudioSource source)
    {
        foreach (var voice in m_voices)
            if (voice.Source == source)
                return true;
        return false;
    }

    /// <summary>None as long as the sound is being unpacked.</summary>
    private SoundEffect? EffectOf(Sound sound)
    {
        if (m_effects.TryGetValue(sound, out var effect))
            return effect;
        if (sound.Packed != null && !m_unpacking.TryGetValue(sound, out _))
            m_unpacking.Add(sound, Task.Run(() => BytesOf(sound)));
        if (m_unpacking.TryGetValue(sound, out var unpacking) && !unpacking.IsCompleted)
            return null;
        m_unpacking.Remove(sound);
        effect = new SoundEffect(unpacking?.Result ?? BytesOf(sound), sound.Rate, (AudioChannels)sound.Channels);
        m_effects.Add(sound, effect);
        return effect;
    }

    private static byte[] BytesOf(Sound sound) => MemoryMarshal.AsBytes(sound.GetSamples().AsSpan()).ToArray();
}
