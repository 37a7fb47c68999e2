using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// A plucked string by the method of Karplus and Strong: a short burst runs round and round and loses its brightness on the
/// way, as on a harp, a guitar or a bass.
/// </summary>
internal sealed class Pluck : Layer
{
    private const double BrightPitch = 3000;

    private readonly float m_place;
    private readonly float m_shine;
    private readonly float m_soft;

    public Pluck(SoundXml xml) : base(xml)
    {
        m_place = xml.Number("place", 0.2f, 0.02f, 0.5f);
        m_shine = xml.Number("shine", 0.5f, 0.02f, 10);
        m_soft = xml.Number("soft", 6, 0, 24);
        xml.ReportUnknown();
    }

    public override void Play(Mix mix, Stroke stroke, RandomSource random) =>
        mix.Add(Render(stroke, mix.Rate, random), stroke.At, Volume * stroke.Volume, stroke.Pan);

    private ReadOnlySpan<float> Render(Stroke stroke, int rate, RandomSource random)
    {
        var envelope = Envelope(stroke.Held, rate);
        var wave = Silence(envelope.Length);
        var frequency = Pitches.Frequency(stroke.Note);
        var period = rate / frequency;
        // What each round takes away, so that tones near BrightPitch are gone after m_shine seconds on every string.
        var keep = Math.Pow(0.001, 2 / (frequency * m_shine));
        var loss = Math.Min(0.5, (1 - keep) / (1 - Math.Cos(Math.Tau * BrightPitch / rate)));
        var share = (1 - Math.Sqrt(1 - 2 * loss)) / 2;
        var length = (int)(period - share - 0.3);
        var rest = period - share - length;
        var turn = (1 - rest) / (1 + rest);
        var line = Burst(length, period, stroke.Strength, random);
        double before = 0, turnedIn = 0, turned = 0;
        for (int i = 0, place = 0; i < wave.Length; i++)
        {
            double sample = line[place];
            wave[i] = envelope[i] * (float)sample * stroke.Strength;
            var dulled = (1 - share) * sample + share * before;
            before = sample;
            turned = turn * (dulled - turned) + turnedIn;
            turnedIn = dulled;
            line[place] = (float)turned;
            place = place + 1 == length ? 0 : place + 1;
        }
        return wave;
    }

    /// <summary>One round of the string as it is let go. Where it is plucked, partials that rest there are missing.</summary>
    private float[] Burst(int length, double period, float strength, RandomSource random)
    {
        var burst = new float[length];
        var power = 0.0;
        var fall = (m_soft + 6 * (1 - strength)) / 6.02;
        for (var partial = 1; partial < period * 0.45; partial++)
        {
            var volume = Math.Sin(Math.PI * partial * m_place) * Math.Pow(partial, -fall);
            var start = random.Range(0f, 1f);
            power += volume * volume;
            var (angle, step) = (Waves.Angle(start), Waves.Angle(partial / period));
            for (var i = 0; i < burst.Length; i++, angle += step)
                burst[i] += (float)volume * Waves.Sine(angle);
        }
        var level = (float)(1 / Math.Sqrt(power));
        for (var i = 0; i < length; i++)
            burst[i] *= level;
        return burst;
    }
}
