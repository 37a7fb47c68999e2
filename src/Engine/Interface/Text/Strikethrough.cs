using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What stands between "[s]" and "[/s]" has a line through it.</summary>
internal static class Strikethrough
{
    /// <summary>
    /// Stands for both marks while a text is broken into lines. It has no width, and one sign for beginning and end means
    /// the same when Hebrew is turned round.
    /// </summary>
    private const char Mark = '\uE000';

    public static string Read(string text) => text.Replace("[s]", "\uE000", StringComparison.Ordinal).Replace("[/s]", "\uE000", StringComparison.Ordinal);

    /// <summary>Adds the strokes of a line: as thick as a hyphen, and as high.</summary>
    /// <param name="hyphen">The picture whose middle is drawn out.</param>
    /// <param name="pen">Where the line begins.</param>
    /// <param name="struck">The line before ended within a stroke.</param>
    /// <returns>Whether this one does.</returns>
    public static bool AddStrokes(TextMesh mesh, Glyph hyphen, string line, Font font, float points, Vector2 pen, float outline, uint color, bool struck, Rect? crop)
    {
        var ends = struck ^ line.AsSpan().Count(Mark) % 2 == 1;
        // Of a line that is read from the right, the end is drawn first.
        var on = RightToLeft.IsMostlyHebrew(line) ? ends : struck;
        var middle = (hyphen.UvLeft + hyphen.UvRight) / 2;
        for (var start = 0; start <= line.Length;)
        {
            var end = line.IndexOf(Mark, start);
            if (end < 0)
                end = line.Length;
            var width = font.Measure(line.AsSpan(start, end - start));
            if (on && width > 0)
                mesh.Add(hyphen with { Place = new Rect(-outline, hyphen.Place.Y, width + 2 * outline, hyphen.Place.Height), UvLeft = middle, UvRight = middle }, pen, points, color, crop);
            pen.X += width * points;
            on = !on;
            start = end + 1;
        }
        return ends;
    }
}
