using System.Buffers.Binary;

namespace Nuvra.Engine;

/// <summary>
/// How a sound lies in a package. Short ones keep their samples; of long ones each sample becomes four bits: how far it
/// is from where the samples before it point, in steps whose size follows the sound.
/// </summary>
public static class SoundCodec
{
    private const int HeaderLength = 12;
    private const int PredictorCount = 4;

    /// <summary>Predictor, first step size, first sample. Music begins in full sound: from silence it would crack each time round.</summary>
    private const int BeginningLength = 4;

    /// <summary>Shorter sounds would gain little and lose the edge of their attack.</summary>
    private const float ShortSeconds = 2;

    private static readonly int[] s_steps = MakeSteps();

    /// <summary>Where the step size goes after each distance; large distances ask for larger steps.</summary>
    private static readonly int[] s_stepMoves = [-1, -1, -1, -1, 2, 4, 6, 8];

    public static byte[] Encode(Sound sound)
    {
        var packed = sound.Length > ShortSeconds;
        var frames = sound.Samples.Length / sound.Channels;
        var lane = packed ? PackedLength(frames) : frames * 2;
        var data = new byte[HeaderLength + lane * sound.Channels];
        data[0] = packed ? (byte)1 : (byte)0;
        data[1] = (byte)sound.Channels;
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(4), sound.Rate);
        BinaryPrimitives.WriteInt32LittleEndian(data.AsSpan(8), frames);
        for (var channel = 0; channel < sound.Channels; channel++)
        {
            var target = data.AsSpan(HeaderLength + channel * lane, lane);
            if (packed)
                Pack(sound.Samples, channel, sound.Channels, target);
            else
                for (var i = 0; i < frames; i++)
                    BinaryPrimitives.WriteInt16LittleEndian(target[(i * 2)..], sound.Samples[i * sound.Channels + channel]);
        }
        return data;
    }

    /// <summary>Fails with an <see cref="InvalidDataException"/> where the data is no sound.</summary>
    public static Sound Decode(ReadOnlySpan<byte> data)
    {
        if (data.Length < HeaderLength)
            throw new InvalidDataException($"{data.Length} bytes are no sound");
        var packed = data[0] == 1;
        var channels = data[1];
        var rate = BinaryPrimitives.ReadInt32LittleEndian(data[4..]);
        var frames = BinaryPrimitives.ReadInt32LittleEndian(data[8..]);
        if (data[0] > 1 || channels is not (1 or 2) || rate is < 8000 or > 48000 || frames < 0)
            throw new InvalidDataException($"A sound of form {data[0]} with {channels} channels, {rate} samples a second and {frames} samples cannot be");
        var lane = packed ? PackedLength(frames) : frames * 2L;
        if (data.Length != HeaderLength + lane * channels)
            throw new InvalidDataException($"A sound of {frames} samples has {data.Length} bytes");
        var samples = new short[frames * channels];
        for (var channel = 0; channel < channels; channel++)
        {
            var source = data.Slice(HeaderLength + channel * (int)lane, (int)lane);
            if (packed)
                Unpack(source, samples, channel, channels);
            else
                for (var i = 0; i < frames; i++)
                    samples[i * channels + channel] = BinaryPrimitives.ReadInt16LittleEndian(source[(i * 2)..]);
        }
        return new Sound(samples, channels, rate);
    }

    /// <summary>A beginning, and a byte for two samples.</summary>
    private static int PackedLength(int frames) => BeginningLength + frames / 2 + frames % 2;

    /// <summary>Tries all predictors and keeps what comes nearest to the sound.</summary>
    private static void Pack(short[] samples, int first, int stride, Span<byte> target)
    {
        var step = 0;
        while (s_steps[step] < Math.Abs(samples[first + stride] - samples[first]) && step < s_steps.Length - 1)
            step++;
        var best = double.MaxValue;
        var attempt = new byte[target.Length];
        for (var predictor = 0; predictor < PredictorCount; predictor++)
        {
            Array.Clear(attempt);
            attempt[0] = (byte)predictor;
            attempt[1] = (byte)step;
            BinaryPrimitives.WriteInt16LittleEndian(attempt.AsSpan(2), samples[first]);
            var state = new State(predictor, step, samples[first]);
            var error = 0.0;
            for (int i = first, n = 0; i < samples.Length; i += stride, n++)
            {
                var code = state.CodeFor(samples[i]);
                attempt[BeginningLength + n / 2] |= (byte)(code << n % 2 * 4);
                double off = samples[i] - state.Next(code);
                error += off * off;
            }
            if (error >= best)
                continue;
            best = error;
            attempt.CopyTo(target);
        }
    }

    private static void Unpack(ReadOnlySpan<byte> source, short[] samples, int first, int stride)
    {
        if (source[0] >= PredictorCount || source[1] >= s_steps.Length)
            throw new InvalidDataException($"A sound with predictor {source[0]} and step {source[1]} cannot be");
        var state = new State(source[0], source[1], BinaryPrimitives.ReadInt16LittleEndian(source[2..]));
        for (int i = first, n = 0; i < samples.Length; i += stride, n++)
            samples[i] = state.Next(source[BeginningLength + n / 2] >> n % 2 * 4 & 15);
    }

    private static int[] MakeSteps()
    {
        var steps = new List<int>();
        for (var step = 4; step < 32768; step += Math.Max(1, step / 10))
            steps.Add(step);
        return [.. steps];
    }

    /// <summary>What packing and unpacking both know of the samples so far.</summary>
    private struct State(int predictor, int step, int sample)
    {
        // How much the last sample and the one before it count, in 1/64: from "as the last one" to "straight on".
        private readonly int m_last = predictor switch { 0 => 64, 1 => 92, 2 => 110, _ => 120 };
        private readonly int m_beforeLast = predictor switch { 0 => 0, 1 => -28, 2 => -46, _ => -56 };
        private int m_sample = sample;
        private int m_sampleBefore = sample;
        private int m_step = step;

        private readonly int Guess => Math.Clamp((m_sample * m_last + m_sampleBefore * m_beforeLast) >> 6, short.MinValue, short.MaxValue);

        /// <summary>Three bits of distance, in halves of a step from the middle of each, and one for its direction.</summary>
        public readonly int CodeFor(short sample)
        {
            var away = sample - Guess;
            return Math.Min(Math.Abs(away) * 4 / s_steps[m_step], 7) | (away < 0 ? 8 : 0);
        }

        public short Next(int code)
        {
            var distance = (code & 7) * 2 + 1;
            var away = s_steps[m_step] * distance >> 3;
            var sample = Math.Clamp(Guess + ((code & 8) == 0 ? away : -away), short.MinValue, short.MaxValue);
            m_sampleBefore = m_sample;
            m_sample = sample;
            m_step = Math.Clamp(m_step + s_stepMoves[code & 7], 0, s_steps.Length - 1);
            return (short)sample;
        }
    }
}
