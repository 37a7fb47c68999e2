using static StbTrueTypeSharp.StbTrueType;

namespace Nuvra.Engine;

// Sizes of letters. All lengths here are shares of the font size, so a text breaks into the same lines in every window.
public sealed partial class Font
{
    /// <summary>Hebrew has no capitals and looks small beside Latin letters, so its letters are made larger.</summary>
    private const float HebrewScale = 1.08f;

    private readonly float[] m_advances = new float[0x600];
    private stbtt_fontinfo? m_info;

    private stbtt_fontinfo Info
    {
        get
        {
            if (m_info == null)
            {
                m_info = CreateFont(File, 0) ?? throw new InvalidDataException($"Font '{Name}' is no TrueType file");
                Array.Fill(m_advances, float.NaN);
            }
            return m_info;
        }
    }

    /// <summary>Says whether a letter can be shown; one that can't is a blank without width.</summary>
    public bool Has(char letter) => stbtt_FindGlyphIndex(Info, Substitute(letter)) != 0;

    /// <summary>How far a letter moves the next one on.</summary>
    public float Advance(char letter)
    {
        var info = Info;
        if (letter >= m_advances.Length)
            return ReadAdvance(info, letter);
        var advance = m_advances[letter];
        if (float.IsNaN(advance))
            m_advances[letter] = advance = ReadAdvance(info, letter);
        return advance;
    }

    public float Measure(ReadOnlySpan<char> line)
    {
        var width = 0f;
        foreach (var letter in line)
            width += Advance(letter);
        return width;
    }

    private static unsafe float ReadAdvance(stbtt_fontinfo info, char letter)
    {
        var index = stbtt_FindGlyphIndex(info, Substitute(letter));
        if (index == 0)
            return 0;
        int advance, bearing;
        stbtt_GetGlyphHMetrics(info, index, &advance, &bearing);
        return advance * ScaleFor(info, letter, 1);
    }

    /// <summary>Makes the picture of a letter, a byte for each pixel; null where there is nothing to see.</summary>
    /// <param name="size">Font size in pixels.</param>
    /// <param name="outline">How many pixels the letter grows on all sides.</param>
    internal unsafe GlyphPicture? MakePicture(char letter, float size, float outline)
    {
        var info = Info;
        var index = stbtt_FindGlyphIndex(info, Substitute(letter));
        if (index == 0)
            return null;
        var scale = ScaleFor(info, letter, size);
        int left, top, right, bottom;
        stbtt_GetGlyphBitmapBox(info, index, scale, scale, &left, &top, &right, &bottom);
        if (right <= left || bottom <= top)
            return null;

        // An empty pixel all round lets the edges fade out softly.
        var margin = 1 + (int)MathF.Ceiling(outline);
        var width = right - left + 2 * margin;
        var height = bottom - top + 2 * margin;
        var pixels = new byte[width * height];
        fixed (byte* first = pixels)
            stbtt_MakeGlyphBitmap(info, first + margin * width + margin, right - left, bottom - top, width, scale, scale, index);
        if (outline > 0)
            pixels = GlyphPicture.Grow(pixels, width, height, outline);
        return new GlyphPicture(pixels, width, height, left - margin, top - margin);
    }

    private static float ScaleFor(stbtt_fontinfo info, char letter, float size) =>
        stbtt_ScaleForMappingEmToPixels(info, size) * (RightToLeft.IsHebrew(letter) ? HebrewScale : 1);

    /// <summary>Our fonts lack the Hebrew signs for abbreviations; everybody writes quotation marks for them.</summary>
    private static char Substitute(char letter) => letter switch
    {
        '\u05F3' => '\'',
        '\u05F4' => '"',
        _ => letter,
    };
}
