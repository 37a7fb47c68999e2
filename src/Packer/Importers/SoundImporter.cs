using System.Text;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Plays sounds and music that are described in text, and keeps what was heard.</summary>
internal sealed class SoundImporter : IImporter
{
    public const string MusicEnding = ".music.xml";

    /// <summary>
    /// Of each short sound in its loudest moment: what leaves room for the sharpest of them. Devices spread a single channel
    /// over both sides, so of this only 60 % are heard beside music.
    /// </summary>
    private const double SoundLoudness = 0.168;

    /// <summary>Of music on average: it stays behind everything else.</summary>
    private const double MusicLoudness = 0.05;

    private const double ShortestMusic = 60;

    public IReadOnlyList<string> Endings { get; } = [".sound.xml", MusicEnding];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        SoundFault Report(string path) => (line, column, text) => package.Fault(path, line, column, text);
        var band = file.Path.EndsWith(MusicEnding, StringComparison.Ordinal) ? ReadBand(package.FindShared("band.xml"), package, Report) : null;
        var sound = Play(Encoding.UTF8.GetString(package.Read(file.Path)), Report(file.Path), band);
        if (sound != null)
            package.Add(file.AssetName, sound);
    }

    /// <summary>The instruments that all music may use.</summary>
    private static Dictionary<string, Instrument> ReadBand(string path, IPackageBuilder package, Func<string, SoundFault> report)
    {
        var band = new Dictionary<string, Instrument>();
        if (ContentText.Parse(path, ContentText.Read(path, package), package) is { } root)
            foreach (var element in root.Elements("instrument"))
                band[(string?)element.Attribute("name") ?? ""] = new Instrument(element, false, report(path));
        return band;
    }

    /// <summary>The sound that a text describes; null where it has faults.</summary>
    /// <param name="band">Instruments that music may use besides its own.</param>
    internal static Sound? Play(string text, SoundFault report, IReadOnlyDictionary<string, Instrument>? band = null)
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
            play = ReadMusic(xml, Fault, band);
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
        // What is heard a hundred times an hour has to be softer than what is heard once.
        var loudness = SoundLoudness * Share(xml.Number("level", 0, -24, 0));
        xml.ReportUnknown();
        var layers = new Instrument(xml.Element, true, fault);
        return () =>
        {
            // Room for the longest fade; the silence behind it is cut off.
            var mix = new Mix(layers.Length + (room > 0 ? roomSeconds : 0) + 2, round: false);
            layers.Play(mix, new Stroke(0, 0, 0, 1, 1, 0), new RandomSource(1));
            mix.AddRoom(room, roomSeconds);
            return (mix.FinishShort(loudness, out var peak), peak);
        };
    }

    private static Func<(Sound, double)> ReadMusic(SoundXml xml, SoundFault fault, IReadOnlyDictionary<string, Instrument>? band)
    {
        var tune = new Tune(xml.Element, fault, band);
        if (tune.Seconds is > 0 and < ShortestMusic)
            xml.Fault($"This music lasts {tune.Seconds:0} s; what comes round sooner than after {ShortestMusic:0} s soon tires the ear");
        return () => (tune.Play().FinishMusic(MusicLoudness * Share(tune.Level), out var peak), peak);
    }

    private static double Share(float decibels) => Math.Pow(10, decibels / 20);
}
