using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>One note to play.</summary>
/// <param name="At">In seconds.</param>
/// <param name="Held">Seconds that it is held before it fades.</param>
/// <param name="Strength">From 0 to 1; softer notes are also duller.</param>
/// <param name="Volume">How loud the line is in the whole.</param>
/// <param name="Pan">From -1 (left) to 1 (right).</param>
internal readonly record struct Stroke(double At, double Note, double Held, float Strength, float Volume, float Pan);

/// <summary>
/// One layer of a sound or an instrument: a tone or a noise with its own rise and fall. Times are in seconds.
/// </summary>
internal abstract class Layer
{
    /// <summary>Pitches and volumes that move are worked out anew after so many samples.</summary>
    protected const int Stride = 16;

    private readonly float m_attack;
    private readonly float m_decay;
    private readonly float m_release;
    private readonly float m_slide;
    private readonly float m_slideTime;
    private float[] m_envelope = [];
    private float[] m_wave = [];

    protected Layer(SoundXml xml)
    {
        Volume = xml.Number("volume", 1, 0, 4);
        At = xml.Number("at", 0, 0, 10);
        Length = xml.Number("length", 0, 0.001f, 10);
        m_attack = xml.Number("attack", 0.002f, 0.0005f, 5);
        m_decay = xml.Number("decay", 0, 0.005f, 20);
        m_release = xml.Number("release", 0.01f, 0.002f, 5);
        m_slide = xml.Number("slide", 0, -60, 60);
        m_slideTime = xml.Number("slideTime", Length > 0 ? Length : 0.1f, 0.001f, 10);
        Every = xml.Number("every", 0.1f, 0.002f, 2);
        var text = xml.Text("pitch");
        foreach (var part in text.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (Pitches.TryNote(part, out var note))
                Notes.Add(note);
            else
                xml.Fault("pitch", $"'{part}' is no pitch: a note such as C5, F#4 or Bb3 or a frequency from 20 to 15000 is expected");
    }

    /// <summary>Its own notes, one after another; in an instrument, a layer without any takes the melody's.</summary>
    public List<double> Notes { get; } = [];

    /// <summary>From one of its notes to the next.</summary>
    public float Every { get; }

    public float Volume { get; }
    public float At { get; }

    /// <summary>How long it is held before it fades; 0 in an instrument: as long as the note.</summary>
    public float Length { get; }

    /// <summary>Adds one note to a mix.</summary>
    public abstract void Play(Mix mix, Stroke stroke, RandomSource random);

    /// <summary>
    /// The loudness of a note over its whole time: a soft rise, an even fall in decibels, a soft end. Most notes are as long
    /// as the one before and have the same.
    /// </summary>
    protected float[] Envelope(double held, int rate)
    {
        var length = Length > 0 ? Length : held;
        var count = (int)((length + m_release) * rate);
        if (m_envelope.Length == count)
            return m_envelope;
        var envelope = m_envelope = new float[count];
        var fall = m_decay > 0 ? Math.Pow(0.001, 1 / (m_decay * rate)) : 1;
        var fallen = 1.0;
        for (var i = 0; i < envelope.Length; i++)
        {
            var time = (double)i / rate;
            var value = fallen;
            fallen *= fall;
            if (time < m_attack)
                value *= Rise(time / m_attack);
            if (time > length)
                value *= Rise(1 - (time - length) / m_release);
            envelope[i] = (float)value;
        }
        return envelope;
    }

    /// <summary>Where a note is written; the next one takes the same place.</summary>
    protected Span<float> Silence(int length)
    {
        if (m_wave.Length < length)
            m_wave = new float[length];
        var wave = m_wave.AsSpan(0, length);
        wave.Clear();
        return wave;
    }

    /// <summary>The time in which a note falls to nearly nothing.</summary>
    protected double FallTime(double held) => m_decay > 0 ? m_decay : Length > 0 ? Length : held;

    protected bool IsSliding => m_slide != 0;

    /// <summary>Semitones that the pitch has slid after some time.</summary>
    protected double Slid(double time) => m_slide * Math.Min(1, time / m_slideTime);

    /// <summary>From 0 to 1, with a soft start and end.</summary>
    private static double Rise(double part) => 0.5 + 0.5 * Waves.Sine(0.75 + part / 2);
}

/// <summary>A tone made of pure waves: the spectrum decides whether it is a flute, a bar of wood or a string.</summary>
internal sealed class Tone : Layer
{
    private const int MostPartials = 40;

    /// <summary>Samples in one turn of a tone: enough for the highest partial to stay smooth.</summary>
    private const int TurnLength = 2048;

    /// <summary>A player lets a note stand before it begins to swing.</summary>
    private const double VibratoRise = 0.35;

    private readonly List<Partial> m_partials = [];
    private readonly float m_vibrato;
    private readonly float m_vibratoRate;
    private readonly float m_spread;
    private readonly bool m_isSung;

    public Tone(SoundXml xml) : base(xml)
    {
        m_vibrato = xml.Number("vibrato", 0, 0, 12);
        m_vibratoRate = xml.Number("vibratoRate", 5.5f, 0.1f, 60);
        m_spread = xml.Number("spread", 0, 0, 100);
        m_isSung = Length == 0 && Notes.Count == 0;
        var tail = xml.Number("tail", 0, 3, 40);
        foreach (var text in xml.Text("partials", "1").Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = text.Split(':');
            float volume = 1, share = 1;
            if (SoundXml.TryNumber(parts[0], out var ratio) && ratio > 0 && parts.Length <= 3
                && (parts.Length < 2 || SoundXml.TryNumber(parts[1], out volume)) && (parts.Length < 3 || SoundXml.TryNumber(parts[2], out share) && share is > 0 and <= 1))
                m_partials.Add(new Partial(ratio, volume, share));
            else
                xml.Fault("partials", $"'{text}' is no partial: ratio:volume:length is expected, such as 4:0.3:0.5");
        }
        // What is written by hand ends far below what an instrument reaches; the rest falls evenly.
        if (tail > 0 && m_partials.Count > 0)
            for (var (last, ratio) = (m_partials[^1], m_partials[^1].Ratio + 1); ratio <= MostPartials; ratio++)
                m_partials.Add(new Partial(ratio, last.Volume * (float)Math.Pow(10, -tail / 20 * Math.Log2(ratio / last.Ratio)), last.Share));
        xml.ReportUnknown();
    }

    public override void Play(Mix mix, Stroke stroke, RandomSource random)
    {
        // Two voices a little apart in pitch and place sound like several players.
        var away = m_spread / 200;
        if (away == 0)
        {
            mix.Add(Render(stroke, mix.Rate, random), stroke.At, Volume * stroke.Volume, stroke.Pan);
            return;
        }
        var flat = stroke with { Note = stroke.Note - away };
        var sharp = stroke with { Note = stroke.Note + away };
        mix.Add(Render(flat, mix.Rate, random), stroke.At, Volume * stroke.Volume * 0.7f, Math.Max(-1, stroke.Pan - 0.6f));
        mix.Add(Render(sharp, mix.Rate, random), stroke.At, Volume * stroke.Volume * 0.7f, Math.Min(1, stroke.Pan + 0.6f));
    }

    private ReadOnlySpan<float> Render(Stroke stroke, int rate, RandomSource random)
    {
        var envelope = Envelope(stroke.Held, rate);
        var wave = Silence(envelope.Length);
        // In a chord, waves that all begin together would add up to a peak.
        var start = m_spread > 0 ? random.Range(0f, 1f) : 0;
        var steps = Steps(stroke.Note, wave.Length, rate);
        var highest = steps.Max();
        // Together these are one wave that comes round again and again.
        var shape = new float[TurnLength + 1];
        foreach (var partial in m_partials)
        {
            if (partial.Ratio * highest > 0.45)
                continue;
            // No two notes of an instrument are quite alike.
            var volume = partial.Volume * stroke.Strength * (partial.Ratio > 1 ? stroke.Strength * (Notes.Count == 0 ? random.Range(0.8f, 1.2f) : 1) : 1);
            if (partial.IsRound)
            {
                Waves.AddSine(shape, (int)partial.Ratio, start, volume);
                continue;
            }
            // The whole tone's fall is in the envelope already; this is what a partial falls faster.
            var fall = Math.Pow(0.001, (1 / partial.Share - 1) / (FallTime(stroke.Held) * rate));
            var fallen = (double)volume;
            var angle = Waves.Angle(start);
            for (var i = 0; i < steps.Length; i++)
            {
                var step = Waves.Angle(steps[i] * partial.Ratio);
                foreach (ref var sample in Part(wave, i))
                {
                    sample += (float)fallen * Waves.Sine(angle);
                    fallen *= fall;
                    angle += step;
                }
            }
        }
        var round = 0ul;
        for (var i = 0; i < steps.Length; i++)
        {
            var step = Waves.Angle(steps[i]);
            var part = Part(wave, i);
            var loudness = envelope.AsSpan(i * Stride, part.Length);
            for (var k = 0; k < part.Length; k++)
            {
                part[k] = (part[k] + Waves.Read(shape, round)) * loudness[k];
                round += step;
            }
        }
        return wave;

        static Span<float> Part(Span<float> wave, int i) => wave.Slice(i * Stride, Math.Min(Stride, wave.Length - i * Stride));
    }

    /// <summary>Turns of the lowest wave from one sample to the next, for each stride.</summary>
    private double[] Steps(double note, int length, int rate)
    {
        var steps = new double[(length + Stride - 1) / Stride];
        if (m_vibrato == 0 && !IsSliding)
        {
            steps.AsSpan().Fill(Pitches.Frequency(note) / rate);
            return steps;
        }
        for (var i = 0; i < steps.Length; i++)
        {
            var time = (double)i * Stride / rate;
            var swing = m_isSung ? m_vibrato * Math.Min(1, time / VibratoRise) : m_vibrato;
            steps[i] = Pitches.Frequency(note + Slid(time) + swing * Waves.Sine(time * m_vibratoRate)) / rate;
        }
        return steps;
    }

    /// <param name="Ratio">Its frequency over the tone's.</param>
    /// <param name="Share">Its length over the tone's: high partials die away sooner.</param>
    private readonly record struct Partial(float Ratio, float Volume, float Share)
    {
        /// <summary>Whether it is the same each time the tone comes round.</summary>
        public bool IsRound => Share == 1 && Ratio <= MostPartials && float.IsInteger(Ratio);
    }
}

/// <summary>Noise around a pitch: breath, sand, water, a shaker.</summary>
internal sealed class Noise : Layer
{
    private readonly float m_octaves;

    public Noise(SoundXml xml) : base(xml)
    {
        m_octaves = xml.Number("width", 1, 0.05f, 8);
        if (Notes.Count == 0)
            xml.Fault("pitch", "A noise needs a pitch: the middle of what is heard of it");
        xml.ReportUnknown();
    }

    public override void Play(Mix mix, Stroke stroke, RandomSource random) =>
        mix.Add(Render(stroke, mix.Rate, random), stroke.At, Volume * stroke.Volume, stroke.Pan);

    private ReadOnlySpan<float> Render(Stroke stroke, int rate, RandomSource random)
    {
        var envelope = Envelope(stroke.Held, rate);
        var wave = Silence(envelope.Length);
        var damping = 2 * Math.Sinh(Math.Log(2) / 2 * m_octaves);
        var first = new BandFilter();
        var second = new BandFilter();
        var gain = 0.0;
        for (var i = 0; i < wave.Length; i++)
        {
            if (i == 0 || IsSliding && i % Stride == 0)
            {
                var frequency = Math.Min(Pitches.Frequency(stroke.Note + Slid((double)i / rate)), rate * 0.45);
                first.Tune(frequency / rate, damping);
                second.Tune(frequency / rate, damping);
                // A narrow band of noise holds little; this makes all widths about as loud.
                gain = stroke.Strength * 0.7 / Math.Sqrt(Math.Min(1, 2 * damping * frequency / rate));
            }
            wave[i] = envelope[i] * (float)(gain * second.Next(first.Next(random.Range(-1f, 1f))));
        }
        return wave;
    }
}
