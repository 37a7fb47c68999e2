using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Estates;

/// <summary>What a landing leads to, and the buttons with which the player on turn answers.</summary>
public class EstatesPopup : Component
{
    /// <summary>The first ten are cards.</summary>
    public enum PopupType
    {
        GetCoins = 0,
        LoseCoins = 1,
        ExtraTurn = 2,
        OtherCoins = 3,
        GetZone = 4,
        LoseZone = 5,
        OtherZone = 6,
        UpgradeZone = 7,
        GoToStart = 8,
        LoseTurn = 9,
        StartCell = 10,
        SheriffCell = 11,
        PiratesCell = 12,
        NuvrazillaCell = 13,
        BuyZone = 14,
        BuyHouse = 15,
        BuyOwnedZone = 16,
        UpgradesMaxed = 17,
        GetZoneNoZones = 18,
        LoseZoneNoZones = 19,
        OtherZoneNoZones = 20,
        UpgradeZoneNoZones = 21,
        NoCoins = 22,
    }

    /// <summary>Where the text stands above a picture.</summary>
    private static readonly Vector3 s_overPicture = new(0, 200, 0);

    [Bind("Texture")] private SpriteWidget m_texture = null!;
    [Bind("PopupLabel")] private Label m_label = null!;
    [Bind("YesButton")] private Button m_yesButton = null!;
    [Bind("NoButton")] private Button m_noButton = null!;
    [Bind("OkButton")] private Button m_okButton = null!;

    /// <summary>The other player thinks.</summary>
    [Bind("Waiting")] private SceneObject m_waiting = null!;
    private EstatesCell m_cell = null!;

    public event Action? OnPopupClosed;
    public event Action<EstatesCell>? OnYesButton;

    public void Init()
    {
        Prepare(m_yesButton, EstatesConfig.YesButtonLabel, () => OnYesButton?.Invoke(m_cell));
        Prepare(m_noButton, EstatesConfig.NoButtonLabel, HidePopupLocal);
        Prepare(m_okButton, EstatesConfig.OkButtonLabel, HidePopupLocal);
        HidePopupRemote();

        static void Prepare(Button button, string caption, Action click)
        {
            button.Object.GetAll<Label>()[0].Text = HebrewInput.HebrewFix(caption);
            button.Clicked.Replace(click);
        }
    }

    /// <param name="type">Its picture has the same name; some have none.</param>
    /// <param name="cell">Where the player on turn stands.</param>
    /// <param name="isMyTurn">Who only watches has no buttons.</param>
    /// <param name="coins">Those of the player on turn.</param>
    public void ShowPopup(PopupType type, EstatesCell cell, bool isMyTurn, int coins)
    {
        m_cell = cell;
        m_texture.Name = type.ToString();
        m_texture.Object.Active = m_texture.Atlas!.Find(m_texture.Name) != null;
        m_label.Object.LocalPosition = m_texture.Object.Active ? s_overPicture : default;
        HebrewInput.SetLabel(m_label, isMyTurn ? GetText(type, cell, coins) : Format(EstatesConfig.OtherCardTexts[(int)type], EstatesConfig.CardCoinsAmount));
        var isQuestion = type is PopupType.BuyZone or PopupType.BuyHouse or PopupType.BuyOwnedZone;
        m_yesButton.Object.Active = m_noButton.Object.Active = isMyTurn && isQuestion;
        m_okButton.Object.Active = isMyTurn && !isQuestion;
        m_waiting.Active = !isMyTurn;
        Object.Active = true;
        Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    private static string GetText(PopupType type, EstatesCell cell, int coins)
    {
        var text = EstatesConfig.CardTexts[(int)type];
        return type switch
        {
            <= PopupType.NuvrazillaCell => Format(text, EstatesConfig.CardCoinsAmount),
            PopupType.BuyZone => Format(text, coins, cell.zone.Cost, cell.GetCurrentPayout()),
            PopupType.BuyHouse => Format(text, coins, cell.GetNextUpgradeCost(), cell.GetNextUpgradePayout()),
            PopupType.BuyOwnedZone => Format(text, coins, 2 * cell.GetCurrentCost(), cell.GetCurrentPayout()),
            _ => text,
        };
    }

    private static string Format(string text, params object[] numbers) => string.Format(CultureInfo.InvariantCulture, text, numbers);

    public void HidePopupLocal()
    {
        HidePopupRemote();
        OnPopupClosed?.Invoke();
    }

    public void HidePopupRemote() => Object.Active = false;
}
