using System.Xml.Linq;

namespace Nuvra.Activities.FourInRow;

public sealed class FourInRowConfig
{
    public enum Sounds
    {
        Music = 0,
        Intro = 1,
        Timeout = 2,
        Drop = 3,
        Match = 4,
        Draw = 5,
        Win = 6,
        Lose = 7,
    }

    public FourInRowConfig(XElement root)
    {
        IntroDuration = XMLHelper.GetAttributeFloat(root, "IntroDuration");
        OutroDuration = XMLHelper.GetAttributeFloat(root, "OutroDuration");
        TurnTimeout = XMLHelper.GetAttributeFloat(root, "TurnTimeout");
        IntroMessage = Text("IntroMessage");
        MyTurnMessage = Text("MyTurnMessage");
        OtherTurnMessage = Text("OtherTurnMessage");
        DrawMessage = Text("DrawMessage");
        WinMessage = Text("WinMessage");
        LoseMessage = Text("LoseMessage");
        SoundTags = Enum.GetValues<Sounds>().ToDictionary(static sound => sound, sound => Text($"SOUND_{sound.ToString().ToLowerInvariant()}"));

        string Text(string name) => XMLHelper.GetAttributeString(root, name, "")!;
    }

    /// <summary>Seconds before the first turn, with the result, and for each turn.</summary>
    public float IntroDuration { get; }
    public float OutroDuration { get; }
    public float TurnTimeout { get; }

    public string IntroMessage { get; }
    public string MyTurnMessage { get; }
    public string OtherTurnMessage { get; }
    public string DrawMessage { get; }
    public string WinMessage { get; }
    public string LoseMessage { get; }

    public Dictionary<Sounds, string> SoundTags { get; }
}
