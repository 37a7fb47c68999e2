namespace Nuvra.Packer;

/// <summary>
/// Measures loudness: hears what a small speaker lets through, deep tones less and bright ones a little more, and feels
/// it over a tenth of a second, as an ear does.
/// </summary>
internal static class LoudnessMeter
{
    /// <summary>The loudest moment and the average of both channels together, as roots of mean squares.</summary>
    public static (double Peak, double Average) Measure(ReadOnlySpan<float> left, ReadOnlySpan<float> right, int rate)
    {
        var bassShare = 1 - Math.Exp(-Math.Tau * 180 / rate);
        var trebleShare = 1 - Math.Exp(-Math.Tau * 1500 / rate);
        var windowShare = 1 - Math.Exp(-10.0 / rate);
        double bass = 0, bassOfRest = 0, treble = 0, power = 0, highestPower = 0, sum = 0;
        for (var i = 0; i < left.Length; i++)
        {
            double sample = (left[i] + right[i]) * 0.5f;
            bass += (sample - bass) * bassShare;
            var rest = sample - bass;
            bassOfRest += (rest - bassOfRest) * bassShare;
            rest -= bassOfRest;
            treble += (rest - treble) * trebleShare;
            var heard = rest + 0.5 * (rest - treble);
            power += (heard * heard - power) * windowShare;
            sum += heard * heard;
            highestPower = Math.Max(highestPower, power);
        }
        return (Math.Sqrt(highestPower), Math.Sqrt(sum / Math.Max(1, left.Length)));
    }
}
