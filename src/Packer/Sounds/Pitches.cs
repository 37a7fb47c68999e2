namespace Nuvra.Packer;

/// <summary>Notes and chords by their names. Notes are numbered in semitones; A4 is 69 and sounds at 440 Hz.</summary>
internal static class Pitches
{
    private static readonly Dictionary<string, int[]> s_chords = new()
    {
        [""] = [0, 4, 7], ["m"] = [0, 3, 7], ["7"] = [0, 4, 7, 10], ["maj7"] = [0, 4, 7, 11], ["m7"] = [0, 3, 7, 10],
        ["6"] = [0, 4, 7, 9], ["m6"] = [0, 3, 7, 9], ["sus4"] = [0, 5, 7], ["add9"] = [0, 4, 7, 14], ["dim"] = [0, 3, 6],
    };

    public static double Frequency(double note) => 440 * Math.Pow(2, (note - 69) / 12);

    /// <summary>A note such as "C5", "F#4" or "Bb3", or a frequency in Hz.</summary>
    public static bool TryNote(ReadOnlySpan<char> text, out double note)
    {
        note = 0;
        if (SoundXml.TryNumber(text, out var frequency))
        {
            note = 69 + 12 * Math.Log2(frequency / 440);
            return frequency is >= 20 and <= 15000;
        }
        if (!TryRoot(text, out var root, out var rest) || rest.Length != 1 || !char.IsAsciiDigit(rest[0]))
            return false;
        note = root + 12 * (rest[0] - '0' + 1);
        return true;
    }

    /// <summary>A chord such as "C", "Am" or "G7": its root from 0 (C) to 11 and its tones in semitones above that.</summary>
    public static bool TryChord(ReadOnlySpan<char> text, out Chord chord)
    {
        chord = default;
        if (!TryRoot(text, out var root, out var rest) || !s_chords.TryGetValue(rest.ToString(), out var tones))
            return false;
        chord = new Chord((root + 12) % 12, tones);
        return true;
    }

    private static bool TryRoot(ReadOnlySpan<char> text, out int root, out ReadOnlySpan<char> rest)
    {
        root = text.Length == 0 ? -1 : "C D EF G A B".IndexOf(text[0]);
        rest = text;
        if (root < 0 || text[0] == ' ')
            return false;
        rest = text[1..];
        if (rest.Length > 0 && rest[0] is '#' or 'b')
        {
            root += rest[0] == '#' ? 1 : -1;
            rest = rest[1..];
        }
        return true;
    }
}

/// <summary>A chord without a place: <see cref="Above"/> gives it one.</summary>
internal readonly record struct Chord(int Root, int[] Tones)
{
    /// <summary>The lowest note of a pitch class that is not below a limit.</summary>
    public static double Above(double limit, int pitchClass) => limit + (pitchClass - limit % 12 + 24) % 12;

    /// <summary>The first, third, fifth, seventh tone of the chord and the same an octave higher, from its root above a limit.</summary>
    public double Tone(int number, double limit)
    {
        var step = number % 7 / 2;
        // Chords of three tones give their root's octave for the seventh.
        var tone = step < Tones.Length ? Tones[step] : 12;
        return Above(limit, Root) + tone + (number > 7 ? 12 : 0);
    }
}
