namespace Nuvra.Client.Ui;

/// <summary>What popups with a message have in common.</summary>
public abstract class MessagePopup : PopupBase
{
    /// <summary>By how much the panel is higher than its text; 0 for one that keeps its height.</summary>
    [Field] private float m_room;

    [Bind("MessageLabel")] protected Label m_message = null!;

    protected override void OnInit() { }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            Close(canceled: true);
    }

    /// <summary>Shows the text of a key with its arguments, all separated by "|".</summary>
    protected void ShowMessage(string param)
    {
        var parts = param.Split('|');
        HebrewInput.SetLabelReversed(StringManager.Format(parts[0], parts[1..]), ref m_message);
        if (m_room > 0 && Object.Find("Panel")?.Get<SpriteWidget>() is { } panel)
            panel.Size = panel.Size with { Y = m_message.PrintedSize.Y + m_room };
    }

    /// <summary>The popup is gone already when its caller hears of it.</summary>
    protected void Close(bool canceled)
    {
        var callback = m_callback;
        m_popupManager?.Back();
        callback?.Invoke(canceled, null);
    }
}

/// <summary>A message and a button.</summary>
public class OkNotificationPopup : MessagePopup
{
    [Bind] private Label m_OkLabel = null!;

    protected override void OnShow(string? param)
    {
        if (!string.IsNullOrEmpty(param))
            ShowMessage(param);
        StringManager.SetText(m_OkLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
    }

    protected override void OnButtonClicked(string name) => Close(canceled: false);
}

/// <summary>A question with two answers.</summary>
public class OkCancelPopup : MessagePopup
{
    [Bind] private Label m_okLabel = null!;
    [Bind] private Label m_cancelLabel = null!;

    protected override void OnShow(string? param)
    {
        if (string.IsNullOrEmpty(param))
            return;
        ShowMessage(param);
        // Only questions about a price have arguments.
        Object.Find("Coin")?.Active = param.Contains('|');
        StringManager.SetText(m_okLabel, "OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
        StringManager.SetText(m_cancelLabel, "OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_CANCEL_LABEL");
    }

    protected override void OnButtonClicked(string name) => Close(canceled: name == "CancelButton");
}

/// <summary>A popup whose template says it all. Its caller hears of the click while the popup still stands.</summary>
public class GenericPopup : PopupBase
{
    protected override void OnInit() { }

    protected override void OnShow(string? param) { }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            Close(canceled: true);
    }

    protected override void OnButtonClicked(string name) => Close(canceled: name == "CloseButton");

    private void Close(bool canceled) => m_popupManager?.Answer(canceled);
}
