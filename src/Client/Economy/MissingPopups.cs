using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>The player wants something that costs more coins than there are.</summary>
public class MissingCurrencyPopup : MessagePopup
{
    [Bind] private Label m_headerLabel = null!;
    [Bind] private Label m_okLabel = null!;

    protected override void OnShow(string? param)
    {
        StringManager.SetText(m_headerLabel, "MISSING_CURRENCY_POPUP__HEADER");
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
        // The picture tells where coins come from.
        m_message.Text = "";
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}

/// <summary>The player wants something that takes a higher level in a city. Shown with a text's key and that level.</summary>
public class MissingLocalLevelPopup : MessagePopup
{
    [Bind] private Label m_okLabel = null!;

    protected override void OnShow(string? param)
    {
        if (param == null)
            return;
        ShowMessage(param);
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}

/// <summary>The same for a general level, whose badge is shown. That badge's picture comes as the third part.</summary>
public class MissingGlobalLevelPopup : MissingLocalLevelPopup
{
    [Bind] private SpriteWidget m_badgeSprite = null!;
    [Bind("RequiredLevel")] private Label m_requiredLevel = null!;
    [Bind] private Label m_badgeNameLabel = null!;

    protected override void OnShow(string? param)
    {
        base.OnShow(param);
        if (param?.Split('|') is not [_, var level, var badge, ..])
            return;
        m_badgeSprite.Name = badge;
        m_requiredLevel.Text = level;
        m_badgeNameLabel.Text = float.TryParse(level, CultureInfo.InvariantCulture, out var number)
            ? StringManager.Instance?.GetString(PlayerLevelManager.instance?.GetBadgeName((int)number)) ?? "" : "";
    }
}
