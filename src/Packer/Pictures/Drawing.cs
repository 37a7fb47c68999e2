using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Engine;
using SkiaSharp;
using Svg.Skia;
using Svg.Skia.TypefaceProviders;

namespace Nuvra.Packer;

/// <summary>
/// A picture described in SVG. The library that draws it leaves out what it does not understand without a word, so
/// everything that could go missing is looked at first.
/// </summary>
internal sealed partial class Drawing
{
    private const int LargestSide = 4096;

    private static readonly HashSet<string> s_elements =
    [
        "svg", "g", "defs", "use", "symbol", "path", "rect", "circle", "ellipse", "line", "polyline", "polygon", "text", "tspan",
        "linearGradient", "radialGradient", "stop", "pattern", "clipPath", "mask", "filter", "feGaussianBlur", "feOffset", "feFlood", "feComposite", "feMerge", "feMergeNode", "feColorMatrix",
    ];

    private static readonly HashSet<string> s_numbers =
    [
        "x", "y", "width", "height", "rx", "ry", "r", "cx", "cy", "x1", "y1", "x2", "y2", "fx", "fy", "dx", "dy", "offset", "points", "viewBox", "stdDeviation",
        "opacity", "fill-opacity", "stroke-opacity", "stop-opacity", "stroke-width", "stroke-dashoffset", "font-size", "letter-spacing",
    ];

    private readonly string m_svg;
    private readonly Fonts m_fonts = new();

    private Drawing(XElement root, Action<XElement, string> report, IPackageBuilder package)
    {
        var ids = root.DescendantsAndSelf().Select(static element => (string?)element.Attribute("id")).ToHashSet();
        foreach (var element in root.DescendantsAndSelf())
        {
            if (!s_elements.Contains(element.Name.LocalName))
                report(element, $"<{element.Name.LocalName}> cannot be drawn");
            foreach (var attribute in element.Attributes().Where(attribute => !IsClear(attribute, ids)))
                report(element, $"{attribute.Name.LocalName}=\"{attribute.Value}\" is not understood");
            if (element.Name.LocalName is "text" or "tspan" && element.Nodes().OfType<XText>().Any())
                FindFont(element, report, package);
        }
        m_svg = root.ToString(SaveOptions.DisableFormatting);
    }

    /// <summary>Gives no drawing where something is wrong; that is reported then.</summary>
    /// <param name="path">The file that it comes from.</param>
    public static Drawing? Read(XElement root, string path, IPackageBuilder package)
    {
        var isSound = true;
        var drawing = new Drawing(root, Report, package);
        return isSound ? drawing : null;

        void Report(XElement element, string text)
        {
            isSound = false;
            var (line, column) = element.Place();
            package.Fault(path, line, column, text);
        }
    }

    /// <summary>Draws it as large as its width and height say.</summary>
    public Picture Draw()
    {
        using var drawing = new SKSvg();
        drawing.Settings.TypefaceProviders = [m_fonts];
        drawing.Load(new MemoryStream(Encoding.UTF8.GetBytes(m_svg)));
        var bounds = drawing.Picture?.CullRect ?? default;
        var (width, height) = ((int)MathF.Ceiling(bounds.Width), (int)MathF.Ceiling(bounds.Height));
        if (width is < 1 or > LargestSide || height is < 1 or > LargestSide)
            throw new InvalidDataException($"The picture is {width} × {height}; each side can have 1 to {LargestSide}");
        var picture = new Picture(width, height);
        unsafe
        {
            fixed (byte* pixels = picture.Pixels)
            {
                using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)pixels);
                surface.Canvas.Translate(-bounds.Left, -bounds.Top);
                surface.Canvas.DrawPicture(drawing.Picture);
            }
        }
        return picture;
    }

    private static bool IsClear(XAttribute attribute, HashSet<string?> ids)
    {
        var (name, value) = (attribute.Name.LocalName, attribute.Value);
        if (name == "href")
            return value.StartsWith('#') && ids.Contains(value[1..]);
        if (Link().Match(value) is { Success: true } link)
            return ids.Contains(link.Groups[1].Value);
        return name switch
        {
            "fill" or "stroke" or "stop-color" or "flood-color" => value is "none" or "currentColor" || Color().IsMatch(value),
            "d" => IsPath(value),
            _ => !s_numbers.Contains(name) || ValueText.Split(value).All(static number => double.TryParse(number.TrimEnd('%'), CultureInfo.InvariantCulture, out _)),
        };
    }

    private static bool IsPath(string value)
    {
        using var path = SKPath.ParseSvgPathData(value);
        return path != null;
    }

    /// <summary>Letters would vanish without their font, and one that the font lacks would be a gap.</summary>
    private void FindFont(XElement text, Action<XElement, string> report, IPackageBuilder package)
    {
        var name = text.AncestorsAndSelf().Select(static element => (string?)element.Attribute("font-family")).FirstOrDefault(static name => name != null);
        var file = name == null ? "" : package.FindFont(name);
        if (!File.Exists(file))
        {
            report(text, "Text needs a font-family that is a font's file, such as OpenSans-Bold.ttf");
            return;
        }
        m_fonts.Files[name!] = file;
        using var face = SKTypeface.FromFile(file);
        using var font = face.ToFont();
        foreach (var letter in string.Concat(text.Nodes().OfType<XText>().Select(static part => part.Value)).EnumerateRunes())
            if (!Rune.IsWhiteSpace(letter) && !font.ContainsGlyph(letter.Value))
                report(text, $"{name} has no letter '{letter}'");
    }

    [GeneratedRegex(@"url\(#([^)]*)\)")]
    private static partial Regex Link();

    [GeneratedRegex("^#([0-9A-Fa-f]{3}|[0-9A-Fa-f]{6})$")]
    private static partial Regex Color();

    /// <summary>Gives the library the fonts that the drawing names, and never one of this computer's.</summary>
    private sealed class Fonts : ITypefaceProvider
    {
        public Dictionary<string, string> Files { get; } = [];

        public SKTypeface? FromFamilyName(string name, SKFontStyleWeight weight, SKFontStyleWidth width, SKFontStyleSlant slant) =>
            Files.TryGetValue(name, out var file) ? SKTypeface.FromFile(file) : null;
    }
}
