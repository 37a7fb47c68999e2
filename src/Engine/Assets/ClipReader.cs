using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>Takes a fault in a text that was read from XML: the element, and what is wrong with it.</summary>
public delegate void XmlFault(XElement element, string text);

/// <summary>
/// Reads clips as they stand in content: &lt;clip name length wrap&gt; with &lt;track target field curve keys="time:value …"&gt; and
/// &lt;event at call argument&gt;.
/// </summary>
public static class ClipReader
{
    private static readonly string[] s_clipAttributes = ["name", "length", "wrap"];
    private static readonly string[] s_trackAttributes = ["target", "field", "curve", "keys"];
    private static readonly string[] s_eventAttributes = ["at", "call", "argument"];

    public static ClipSet Read(XElement element, XmlFault report)
    {
        var clips = new List<Clip>();
        foreach (var node in element.Elements())
        {
            var name = Text(node, "name");
            if (node.Name != "clip" || name.Length == 0)
                report(node, "A <clip> with a name is expected here");
            else if (clips.Exists(clip => clip.Name == name))
                report(node, $"There are two clips called '{name}'");
            else
                clips.Add(ReadClip(node, name, report));
        }
        return new ClipSet(clips);
    }

    private static Clip ReadClip(XElement node, string name, XmlFault report)
    {
        CheckAttributes(node, s_clipAttributes, report);
        var length = Number(node, "length", report);
        if (length <= 0)
        {
            report(node, $"The clip '{name}' needs a length in seconds");
            length = 1;
        }
        var wrap = Text(node, "wrap");
        if (wrap is not ("" or "loop" or "once"))
            report(node, $"'{wrap}' is not loop or once");
        var tracks = new List<ClipTrack>();
        var events = new List<ClipEvent>();
        foreach (var part in node.Elements())
            if (part.Name == "track")
            {
                if (ReadTrack(part, report) is { Keys.Length: > 0 } track)
                    tracks.Add(track);
            }
            else if (part.Name == "event")
            {
                CheckAttributes(part, s_eventAttributes, report);
                events.Add(new ClipEvent(Number(part, "at", report), Text(part, "call"), Text(part, "argument")));
            }
            else
                report(part, $"A clip holds <track> and <event>, not <{part.Name}>");
        return new Clip(name, length, wrap == "loop", tracks, events);
    }

    private static ClipTrack ReadTrack(XElement node, XmlFault report)
    {
        CheckAttributes(node, s_trackAttributes, report);
        var field = Text(node, "field");
        if (field.Length == 0)
            report(node, "A track needs a field, such as pos.x");
        if (!Enum.TryParse<KeyCurve>(node.Attribute("curve")?.Value ?? nameof(KeyCurve.Smooth), ignoreCase: true, out var curve))
            report(node, $"'{Text(node, "curve")}' is not smooth, linear or step");
        var keys = new List<ClipKey>();
        foreach (var text in ValueText.Split(Text(node, "keys")))
            if (text.Split(':') is [var time, var value] && TryRead(time, out var at) && TryRead(value, out var number))
            {
                if (keys.Count > 0 && keys[^1].Time >= at)
                    report(node, $"The key {text} does not come after the one before it");
                keys.Add(new ClipKey(at, number));
            }
            else
                report(node, $"'{text}' is no key; write time:value");
        if (keys.Count == 0)
            report(node, "A track needs keys");
        return new ClipTrack(Text(node, "target"), field, curve, [.. keys]);
    }

    private static void CheckAttributes(XElement node, string[] known, XmlFault report)
    {
        foreach (var attribute in node.Attributes())
            if (!known.Contains(attribute.Name.LocalName))
                report(node, $"<{node.Name}> has no {attribute.Name}");
    }

    private static string Text(XElement node, string name) => node.Attribute(name)?.Value ?? "";

    private static float Number(XElement node, string name, XmlFault report)
    {
        if (TryRead(Text(node, name), out var number))
            return number;
        report(node, $"'{Text(node, name)}' is no number for {name}");
        return 0;
    }

    private static bool TryRead(string text, out float number) => float.TryParse(text, CultureInfo.InvariantCulture, out number) && float.IsFinite(number);
}

/// <summary>Where an element stands in its file.</summary>
public static class XmlPlaces
{
    public static (int Line, int Column) Place(this XElement element) =>
        element is IXmlLineInfo info && info.HasLineInfo() ? (info.LineNumber, info.LinePosition) : (1, 1);
}
