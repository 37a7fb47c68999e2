using System.Xml.Linq;

namespace Nuvra.Activities.Drumline;

/// <summary>Lengths, times and sounds. What grows does so with each sequence that was played right.</summary>
public sealed class DrumlineConfig(XElement root)
{
    public int initialSequenceLength { get; } = XMLHelper.GetChildInt(root, "InitialSequenceLength", 1);

    /// <summary>Notes that each next sequence has more.</summary>
    public ScaledParameter sequenceIncreaseAmount { get; } = new(root.Element("SequenceIncreaseAmount"));

    /// <summary>Seconds for which a note shows, and of the darkness after it.</summary>
    public ScaledParameter displaySequenceDuration { get; } = new(root.Element("DisplaySequenceDuration"));
    public ScaledParameter displaySequenceInterval { get; } = new(root.Element("DisplaySequenceInterval"));

    /// <summary>Seconds for each answer.</summary>
    public ScaledParameter inputTime { get; } = new(root.Element("InputTime"));
    public string musicTrack { get; } = Text(root, "MusicTrack");
    public string soundStart { get; } = Text(root, "SoundStart");
    public string soundIncorrect { get; } = Text(root, "SoundIncorrect");
    public string soundEnd { get; } = Text(root, "SoundEnd");

    /// <summary>By player and colour.</summary>
    public string[][] buttonSounds { get; } =
        [.. "ab".Select(player => Enumerable.Range(1, DrumlineSequence.NUM_COLORS).Select(color => Text(root, $"Button{color}{player}")).ToArray())];

    private static string Text(XElement root, string name) => XMLHelper.GetChildString(root, name) ?? "";
}
