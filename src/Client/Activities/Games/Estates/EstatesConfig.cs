using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Activities.Estates;

/// <summary>Settings of the game that runs, for all of its parts.</summary>
public static class EstatesConfig
{
    public enum Sound
    {
        Intro = 0,
        Roll_Dice = 1,
        Random_Event = 2,
        Moving = 3,
        House = 4,
        Sheriff = 5,
        Pirates = 6,
        Nuvrazilla = 7,
        Starting = 8,
        Winner = 9,
        Music = 10,
    }

    /// <summary>A place that one can buy.</summary>
    /// <param name="Name">Of its cell.</param>
    /// <param name="Cost">Without houses.</param>
    /// <param name="Payouts">Rent with 0 to 3 houses.</param>
    /// <param name="Upgrades">Price of each house.</param>
    public sealed record Zone(string Name, int Cost, int[] Payouts, int[] Upgrades)
    {
        /// <summary>With so many houses.</summary>
        public int GetCost(int houses) => Cost + Upgrades.Take(houses).Sum();
    }

    private static XElement s_settings = null!;

    /// <summary>Seconds before the first turn, with the result, for each decision, for the dice, and from one cell to the next.</summary>
    public static float IntroDuration { get; private set; }
    public static float OutroDuration { get; private set; }
    public static float TurnTimeout { get; private set; }
    public static float RollTime { get; private set; }
    public static float MovingTime { get; private set; }

    public static int TotalBoardCells { get; private set; }
    public static int StartingMoney { get; private set; }

    /// <summary>What start, cards and pirates give or take.</summary>
    public static int CardCoinsAmount { get; private set; }
    public static int SheriffLoseTurns { get; private set; }

    public static string MyTurnMessage1 => Text("MyTurnMessage1");
    public static string MyTurnMessage2 => Text("MyTurnMessage2");
    public static string OtherTurnMessage => Text("OtherTurnMessage");
    public static string MyDoubleMessage => Text("MyDoubleMessage");
    public static string OtherDoubleMessage => Text("OtherDoubleMessage");
    public static string DoubleMessage => Text("DoubleMessage");
    public static string WinMessage => Text("WinMessage");
    public static string LoseMessage => Text("LoseMessage");
    public static string OkButtonLabel => Text("OkButtonLabel");
    public static string YesButtonLabel => Text("YesButtonLabel");
    public static string NoButtonLabel => Text("NoButtonLabel");

    /// <summary>By kind of popup: for the player on turn, and for the other one.</summary>
    public static string[] CardTexts { get; private set; } = null!;
    public static string[] OtherCardTexts { get; private set; } = null!;

    public static Dictionary<Sound, string> Sounds { get; private set; } = null!;
    public static Zone[] Zones { get; private set; } = null!;

    public static void Setup(XDocument document)
    {
        s_settings = document.Root!.Element("Settings")!;
        IntroDuration = XMLHelper.GetAttributeFloat(s_settings, "IntroDuration");
        OutroDuration = XMLHelper.GetAttributeFloat(s_settings, "OutroDuration");
        TurnTimeout = XMLHelper.GetAttributeFloat(s_settings, "TurnTimeout");
        RollTime = XMLHelper.GetAttributeFloat(s_settings, "RollTime");
        MovingTime = XMLHelper.GetAttributeFloat(s_settings, "MovingTime");
        TotalBoardCells = XMLHelper.GetAttributeInt(s_settings, "TotalBoardCells");
        StartingMoney = XMLHelper.GetAttributeInt(s_settings, "StartingMoney");
        CardCoinsAmount = XMLHelper.GetAttributeInt(s_settings, "CardCoinsAmount");
        SheriffLoseTurns = XMLHelper.GetAttributeInt(s_settings, "SheriffLoseTurns");
        var kinds = Enum.GetValues<EstatesPopup.PopupType>();
        CardTexts = Array.ConvertAll(kinds, static kind => Text($"CardText{(int)kind}"));
        OtherCardTexts = Array.ConvertAll(kinds, static kind => Text($"OtherCardText{(int)kind}"));
        Sounds = Enum.GetValues<Sound>().ToDictionary(static sound => sound, static sound => Text($"SOUND_{sound}"));
        Zones = [.. document.Root.Element("Zones")!.Elements().Select(static zone => new Zone(
            XMLHelper.GetAttributeString(zone, "Name", "")!, XMLHelper.GetAttributeInt(zone, "Cost"), ReadNumbers(zone, "Payout"), ReadNumbers(zone, "Upgrade")))];
    }

    /// <summary>An empty one where there is none of that name.</summary>
    public static Zone GetZone(string name) => Array.Find(Zones, zone => zone.Name == name) ?? new Zone("", 0, [0, 0, 0, 0], [0, 0, 0]);

    /// <summary>What stands on a special cell.</summary>
    public static string GetCellLabel(EstatesCell.CellType type) => Text($"{type}Label");

    public static void Play(Sound sound) => ActivityBase.PlaySound(Sounds[sound]);

    private static string Text(string name) => XMLHelper.GetAttributeString(s_settings, name, "")!;

    private static int[] ReadNumbers(XElement zone, string name) => Array.ConvertAll(zone.Attribute(name)!.Value.Split(','), static number => int.Parse(number, CultureInfo.InvariantCulture));
}
