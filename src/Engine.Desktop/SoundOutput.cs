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
    private bool m_silent;

    /// <summary>Once a frame, after the stage's step.</summary>
    public void Update()
    {
        if (m_silent)
            return;
        try
        {
            Follow();
            Begin();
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
            if (source is { State: AudioState.Stopped, Position: 0 } || source.Sound is not { Samples.Length: > 0 } sound || IsHeard(source))
                continue;
            var voice = new SoundOutputVoice(source, EffectOf(sound).CreateInstance());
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

    private SoundEffect EffectOf(Sound sound)
    {
        if (!m_effects.TryGetValue(sound, out var effect))
        {
            var bytes = MemoryMarshal.AsBytes(sound.Samples.AsSpan()).ToArray();
            effect = new SoundEffect(bytes, sound.Rate, (AudioChannels)sound.Channels);
            m_effects.Add(sound, effect);
        }
        return effect;
    }
}
