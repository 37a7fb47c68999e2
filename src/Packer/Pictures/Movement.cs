using System.Globalization;
using System.Text.RegularExpressions;

namespace Nuvra.Packer;

/// <summary>
/// Drawings that move: in each of their pictures "{0|12|0}" is another number on the way from 0 to 12 and back, and
/// "{open|joy}" is one word after the other. The way begins and ends gently; a last value like the first makes it a circle.
/// </summary>
internal static partial class Movement
{
    /// <param name="time">0 at the first value, 1 at the last.</param>
    public static string At(double time, string text) => Way().Replace(text, match =>
    {
        var stops = match.Groups[1].Value.Split('|');
        var place = time * (stops.Length - 1);
        var stop = Math.Min((int)place, stops.Length - 2);
        if (!double.TryParse(stops[stop], CultureInfo.InvariantCulture, out var from) || !double.TryParse(stops[stop + 1], CultureInfo.InvariantCulture, out var to))
            return stops[Math.Min((int)(time * stops.Length), stops.Length - 1)];
        var part = place - stop;
        return (from + (to - from) * part * part * (3 - 2 * part)).ToString("0.###", CultureInfo.InvariantCulture);
    });

    [GeneratedRegex(@"\{([^{}]*\|[^{}]*)\}")]
    private static partial Regex Way();
}
