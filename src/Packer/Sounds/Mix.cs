using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Adds up waves on two channels. In a round one, what rings past the end goes on at the beginning.</summary>
internal sealed class Mix
{
    private readonly bool m_round;
    private readonly float[] m_left;
    private readonly float[] m_right;

    public Mix(double seconds, bool round)
    {
        m_round = round;
        // Music lasts minutes and has little up there; a short sound lives from it.
        Rate = round ? 24000 : 32000;
        m_left = new float[(int)Math.Round(seconds * Rate)];
        m_right = new float[m_left.Length];
    }

    /// <summary>Samples a second.</summary>
    public int Rate { get; }

    /// <param name="pan">From -1 (left) to 1 (right).</param>
    public void Add(ReadOnlySpan<float> wave, double at, float volume, float pan)
    {
        var left = volume * MathF.Sqrt((1 - pan) / 2);
        var right = volume * MathF.Sqrt((1 + pan) / 2);
        var place = (int)Math.Round(at * Rate);
        if (m_round)
            place = (place % m_left.Length + m_left.Length) % m_left.Length;
        while (wave.Length > 0)
        {
            var part = wave[..Math.Min(wave.Length, m_left.Length - place)];
            Add(m_left.AsSpan(place), part, left);
            Add(m_right.AsSpan(place), part, right);
            if (!m_round)
                return;
            wave = wave[part.Length..];
            place = 0;
        }
    }

    /// <summary>Lets it sound in a room.</summary>
    /// <param name="share">How much of the room is heard, from 0 to 1.</param>
    public void AddRoom(float share, float seconds)
    {
        if (share <= 0)
            return;
        var room = new Room(seconds, Rate);
        // In a round mix the room still rings from the last time round when the first note comes.
        if (m_round)
            Add(Math.Max(0, m_left.Length - (int)(2 * seconds * Rate)), 0);
        Add(0, share);

        void Add(int from, float share)
        {
            for (var i = from; i < m_left.Length; i += Room.Block)
                room.Add(m_left.AsSpan(i, Math.Min(Room.Block, m_left.Length - i)), m_right.AsSpan(i, Math.Min(Room.Block, m_left.Length - i)), share);
        }
    }

    /// <summary>Makes a short sound of it, as loud in its loudest moment as all others, without the silence at its end.</summary>
    /// <param name="peak">What its highest sample comes to; above 1 it cannot be.</param>
    public Sound FinishShort(double loudness, out double peak)
    {
        var gain = loudness / Math.Max(LoudnessMeter.Measure(m_left, m_right, Rate).Peak, 1e-9);
        var highest = 0f;
        for (var i = 0; i < m_left.Length; i++)
        {
            m_left[i] = (m_left[i] + m_right[i]) * 0.5f;
            highest = Math.Max(highest, Math.Abs(m_left[i]));
        }
        peak = highest * gain;
        var length = m_left.Length;
        while (length > 0 && Math.Abs(m_left[length - 1]) * gain < 0.0005)
            length--;
        var samples = new short[length];
        var fade = Rate / 250;
        for (var i = 0; i < length; i++)
            samples[i] = ToSample(m_left[i] * gain * Math.Min(1, (length - 1 - i) / (double)fade));
        return new Sound(samples, 1, Rate);
    }

    /// <summary>Makes music of it, with a given loudness on average.</summary>
    public Sound FinishMusic(double loudness, out double peak)
    {
        var gain = loudness / Math.Max(LoudnessMeter.Measure(m_left, m_right, Rate).Average, 1e-9);
        var highest = 0f;
        var samples = new short[m_left.Length * 2];
        for (var i = 0; i < m_left.Length; i++)
        {
            highest = Math.Max(highest, Math.Max(Math.Abs(m_left[i]), Math.Abs(m_right[i])));
            samples[i * 2] = ToSample(m_left[i] * gain);
            samples[i * 2 + 1] = ToSample(m_right[i] * gain);
        }
        peak = highest * gain;
        return new Sound(samples, 2, Rate);
    }

    private static void Add(Span<float> sum, ReadOnlySpan<float> wave, float volume)
    {
        var i = 0;
        for (; i <= wave.Length - Vector<float>.Count; i += Vector<float>.Count)
            (new Vector<float>(sum[i..]) + new Vector<float>(wave[i..]) * volume).CopyTo(sum[i..]);
        for (; i < wave.Length; i++)
            sum[i] += wave[i] * volume;
    }

    private static short ToSample(double value) => (short)Math.Round(Math.Clamp(value, -1, 1) * short.MaxValue);
}
