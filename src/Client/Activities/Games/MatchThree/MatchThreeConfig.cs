using System.Xml.Linq;

namespace Nuvra.Activities.MatchThree;

/// <summary>The numbers that designers change. Sounds and music are named as in the client's lists; an empty name is silent.</summary>
public sealed class MatchThreeConfig(XElement root)
{
    /// <summary>Seconds of a play.</summary>
    public float gameTime { get; } = XMLHelper.GetChildFloat(root, "GameTime");
    public float scorePerItem { get; } = XMLHelper.GetChildFloat(root, "ScorePerItem");
    public float multiplierPerCombo { get; } = XMLHelper.GetChildFloat(root, "MultiplierPerCombo");

    /// <summary>Every so many steps in a row are cheered; 0 for none.</summary>
    public int combosForOSF { get; } = XMLHelper.GetChildInt(root, "CombosForOSF");

    /// <summary>Seconds left when the clock begins to warn.</summary>
    public float criticalTime { get; } = XMLHelper.GetChildFloat(root, "CriticalTime");

    /// <summary>What each combo is worth once more when time is up.</summary>
    public IReadOnlyDictionary<MatchThreeMatch.Type, float> ComboScores { get; } = new Dictionary<MatchThreeMatch.Type, float>
    {
        [MatchThreeMatch.Type.COMBO_ROW_4] = XMLHelper.GetChildFloat(root, "ComboScoreFourHorizontal"),
        [MatchThreeMatch.Type.COMBO_COL_4] = XMLHelper.GetChildFloat(root, "ComboScoreFourVertical"),
        [MatchThreeMatch.Type.COMBO_CROSS] = XMLHelper.GetChildFloat(root, "ComboScoreCross"),
        [MatchThreeMatch.Type.COMBO_SAME_COLOR] = XMLHelper.GetChildFloat(root, "ComboScoreFive"),
    };

    public string musicTrack { get; } = ReadText(root, "MusicTrack");
    public string soundMatch { get; } = ReadText(root, "SoundMatch");
    public string soundInvalid { get; } = ReadText(root, "SoundInvalid");
    public string soundCombo { get; } = ReadText(root, "SoundCombo");
    public string soundComboCross { get; } = ReadText(root, "SoundComboCross");
    public string soundComboColor { get; } = ReadText(root, "SoundComboColor");
    public string soundIntroBlocks { get; } = ReadText(root, "SoundIntroBlocks");
    public string soundIntroCountdown { get; } = ReadText(root, "SoundIntroCountdown");
    public string soundTimeCritical { get; } = ReadText(root, "SoundTimeCritical");
    public string[] soundOSF { get; } = [ReadText(root, "OSF1"), ReadText(root, "OSF2"), ReadText(root, "OSF3"), ReadText(root, "OSF4")];

    private static string ReadText(XElement root, string name) => XMLHelper.GetChildString(root, name, "")!;
}
