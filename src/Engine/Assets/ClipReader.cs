using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>Takes a fault in a text that was read from XML: the element, and what is wrong with it.</summary>
public delegate void XmlFault(XElement element, string text);

/// <summary>
/// Reads clips as they stand in content: &lt;clip name length wrap rounds&gt; with &lt;track target field curve keys="time:value …"&gt; and
/// &lt;event at call argument&gt;. Movements of a body are easier to write pose by pose: &lt;pose at="0.2" Arm_L="0 0 40"
/// Hips.pos="0 0.4 0"/&gt; names objects with their turns, or with .pos and .scale. Between two poses that name it, an object
/// goes gently from one to the other. Of faces and the like one is seen at a time: &lt;show keys="0:Smile 2.9:Blink 3:Smile"/&gt;
/// shows the mesh of the object that it names, and hides all others that clips of the same set show.
/// </summary>
public static class ClipReader
{
    private static readonly string[] s_clipAttributes = ["name", "length", "wrap", "rounds"];
    private static readonly string[] s_trackAttributes = ["target", "field", "curve", "keys"];
    private static readonly string[] s_showAttributes = ["keys"];
    private static readonly string[] s_eventAttributes = ["at", "call", "argument"];

    public static ClipSet Read(XElement element, XmlFault report)
    {
        var clips = new List<Clip>();
        var shown = element.Descendants("show").SelectMany(static node => KeysOf(node)).Select(static key => key.Value).Distinct().ToArray();
        foreach (var node in element.Elements())
        {
            var name = Text(node, "name");
            if (node.Name != "clip" || name.Length == 0)
                report(node, "A <clip> with a name is expected here");
            else if (clips.Exists(clip => clip.Name == name))
                report(node, $"There are two clips called '{name}'");
            else
                clips.Add(ReadClip(node, name, shown, report));
        }
        return new ClipSet(clips);
    }

    private static Clip ReadClip(XElement node, string name, string[] shown, XmlFault report)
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
        var poses = new Dictionary<(string Target, string Field), List<ClipKey>>();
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
            else if (part.Name == "pose")
                ReadPose(part, poses, report);
            else if (part.Name == "show")
                tracks.AddRange(ReadShow(part, shown, report));
            else
                report(part, $"A clip holds <track>, <pose>, <show> and <event>, not <{part.Name}>");
        foreach (var ((target, field), keys) in poses)
            tracks.Add(new ClipTrack(target, field, KeyCurve.Smooth, [.. keys]));
        foreach (var twice in tracks.GroupBy(static track => (track.Target, track.Field)).Where(static group => group.Count() > 1))
            report(node, $"The clip '{name}' moves {twice.Key.Field} of '{twice.Key.Target}' twice");
        if (node.Attribute("rounds") is not { } rounds)
            return new Clip(name, length, wrap == "loop", tracks, events);
        if (!int.TryParse(rounds.Value, CultureInfo.InvariantCulture, out var times) || times is < 1 or > 100 || wrap != "")
            report(node, "rounds is how often a clip is done before it ends, and so no loop");
        times = Math.Clamp(times, 1, 100);
        return new Clip(name, length * times, false,
            [.. tracks.Select(track => track with { Keys = Repeat(track.Keys, static key => key.Time, (key, by) => key with { Time = key.Time + by }) })],
            Repeat(events, static entry => entry.Time, static (entry, by) => entry with { Time = entry.Time + by }));

        // Where one round ends the next one begins, so the first key of a round gives way to the last one of the round before.
        T[] Repeat<T>(IReadOnlyList<T> entries, Func<T, float> timeOf, Func<T, float, T> move) =>
            [.. Enumerable.Range(0, times).SelectMany(round => entries.Where(entry => round == 0 || timeOf(entry) > 0 || timeOf(entries[^1]) < length).Select(entry => move(entry, round * length)))];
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

    private static IEnumerable<(string Time, string Value)> KeysOf(XElement node) =>
        ValueText.Split(Text(node, "keys")).Select(static text => text.Split(':')).Select(static parts => (parts[0], parts[^1]));

    /// <summary>A switch for each thing that may show.</summary>
    private static IEnumerable<ClipTrack> ReadShow(XElement node, string[] shown, XmlFault report)
    {
        CheckAttributes(node, s_showAttributes, report);
        var keys = new List<(float Time, string Name)>();
        foreach (var (time, name) in KeysOf(node))
            if (TryRead(time, out var at) && name != time && (keys.Count == 0 ? at == 0 : at > keys[^1].Time))
                keys.Add((at, name));
            else
                report(node, $"'{time}:{name}' is no key; write time:name, from 0 on and in order");
        return keys.Count == 0 ? [] : shown.Select(thing =>
            new ClipTrack(thing, "mesh.enabled", KeyCurve.Step, [.. keys.Select(key => new ClipKey(key.Time, key.Name == thing ? 1 : 0))]));
    }

    private static void ReadPose(XElement node, Dictionary<(string Target, string Field), List<ClipKey>> poses, XmlFault report)
    {
        var at = Number(node, "at", report);
        foreach (var attribute in node.Attributes().Where(static attribute => attribute.Name != "at"))
        {
            var parts = attribute.Name.LocalName.Split('.');
            var kind = parts.Length == 1 ? "rot" : parts[1];
            if (parts.Length > 2 || kind is not ("pos" or "rot" or "scale"))
            {
                report(node, $"'{attribute.Name}' is not the name of an object, alone or with .pos or .scale");
                continue;
            }
            try
            {
                var value = ValueText.ReadVector(attribute.Value);
                for (var axis = 0; axis < 3; axis++)
                {
                    var key = (parts[0], $"{kind}.{"xyz"[axis]}");
                    if (!poses.TryGetValue(key, out var keys))
                        poses[key] = keys = [];
                    if (axis == 0 && keys.Count > 0 && keys[^1].Time >= at)
                        report(node, $"This pose of '{parts[0]}' does not come after the one before it");
                    keys.Add(new ClipKey(at, value[axis]));
                }
            }
            catch (FormatException fault)
            {
                report(node, fault.Message);
            }
        }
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
