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
