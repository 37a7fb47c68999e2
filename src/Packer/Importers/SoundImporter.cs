using System.Text;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Plays sounds and music that are described in text, and keeps what was heard.</summary>
internal sealed class SoundImporter : IImporter
{
    /// <summary>Of each short sound in its loudest moment: what leaves room for the sharpest of them.</summary>
    private const double SoundLoudness = 0.1;

    /// <summary>Of music on average: it stays behind everything else.</summary>
    private const double MusicLoudness = 0.05;

    private const double ShortestMusic = 60;

    public IReadOnlyList<string> Endings { get; } = [".sound.xml", ".music.xml"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var sound = Play(Encoding.UTF8.GetString(package.Read(file.Path)), (line, column, text) => package.Fault(file.Path, line, column, text));
        if (sound != null)
            package.Add(file.AssetName, sound);
    }

    /// <summary>The sound that a text describes; null where it has faults.</summary>
    internal static Sound? Play(string text, SoundFault report)
    {
        var sane = true;
        void Fault(int line, int column, string what)
        {
            sane = false;
            report(line, column, what);
        }

        XElement root;
        try
        {
            root = Xml.Parse(text.TrimStart('\uFEFF')).Root!;
        }
        catch (XmlException fault)
        {
            Fault(fault.LineNumber, fault.LinePosition, fault.Message);
            return null;
        }
        Func<(Sound, double Peak)>? play = null;
        var xml = new SoundXml(root, Fault);
        if (root.Name == "sound")
            play = ReadSound(xml, Fault);
        else if (root.Name == "music")
            play = ReadMusic(xml, Fault);
        else
            xml.Fault($"<{root.Name}> is no sound: <sound> or <music> is expected");
        if (!sane || play == null)
            return null;
        var (sound, peak) = play();
        if (peak > 1)
            xml.Fault($"This has peaks {20 * Math.Log10(peak):0.0} dB too high when it is as loud as the others: give it more body or softer attacks");
        return sane ? sound : null;
    }

    private static Func<(Sound, double)> ReadSound(SoundXml xml, SoundFault fault)
    {
        var room = xml.Number("room", 0, 0, 1);
        var roomSeconds = xml.Number("roomSeconds", 0.6f, 0.1f, 5);
        xml.ReportUnknown();
        var layers = new Instrument(xml.Element, true, fault);
        return () =>
        {
            // Room for the longest fade; the silence behind it is cut off.
            var mix = new Mix(layers.Length + (room > 0 ? roomSeconds : 0) + 2, round: false);
            layers.Play(mix, new Stroke(0, 0, 0, 1, 1, 0), new RandomSource(1));
            mix.AddRoom(room, roomSeconds);
            return (mix.FinishShort(SoundLoudness, out var peak), peak);
        };
    }

    private static Func<(Sound, double)> ReadMusic(SoundXml xml, SoundFault fault)
    {
        var tune = new Tune(xml.Element, fault);
        if (tune.Seconds is > 0 and < ShortestMusic)
            xml.Fault($"This music lasts {tune.Seconds:0} s; what comes round sooner than after {ShortestMusic:0} s soon tires the ear");
        return () => (tune.Play().FinishMusic(MusicLoudness, out var peak), peak);
    }
}
