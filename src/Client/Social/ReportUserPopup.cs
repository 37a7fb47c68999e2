namespace Nuvra.Client.Social;

/// <summary>Tells the grown-ups of another player, whose guid it is shown with.</summary>
public class ReportUserPopup : PopupBase
{
    private List<Toggle> m_toggleButtons = [];
    [Bind] private Button m_submitReportButton = null!;
    private string m_targetGuid = "";

    public static Action? UserSuccessfullyReported { get; set; }

    /// <summary>By its exit, or after the thanks for a report.</summary>
    public static Action? OnPopupClosed { get; set; }

    /// <summary>The reasons stand in the order of their numbers.</summary>
    protected override void OnInit() => m_toggleButtons = Object.GetAll<Toggle>(withInactive: true);

    protected override void OnShow(string? param)
    {
        m_targetGuid = param ?? "";
        foreach (var toggle in m_toggleButtons)
            toggle.Value = false;
        m_submitReportButton.Enabled = false;
    }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        if (Stage.Input.WentDown(Key.Escape))
            Close();
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "Option1" or "Option2" or "Option3" or "Option4":
                m_submitReportButton.Enabled = true;
                break;
            case "ReportExitButton":
                Close();
                break;
            case "SubmitReportButton":
                m_submitReportButton.Enabled = false;
                var reason = Math.Max(0, m_toggleButtons.FindIndex(static toggle => toggle.Value));
                UserReportingAPI.Report(m_targetGuid, (UserReportingAPI.Reason)reason, OnReportResult);
                break;
        }
    }

    private void OnReportResult(bool success)
    {
        if (!success)
        {
            App.Log.Warning($"Failed reporting {m_targetGuid}");
            m_popupManager?.Show("ErrorNotificationPopup", null, "REPORT_USER_POPUP_ERROR_POPUP", false);
            return;
        }
        App.Log.Info($"Succesfully reported {m_targetGuid}");
        m_popupManager?.Show("OkNotificationPopup", (_, _) => Close(), "REPORT_USER_POPUP_SUCCESS_POPUP", false);
        UserSuccessfullyReported?.Invoke();
    }

    /// <summary>Whoever did not wait for the answer has closed it already, and may have opened something else.</summary>
    private void Close()
    {
        OnPopupClosed?.Invoke();
        m_popupManager?.Close(nameof(ReportUserPopup));
    }
}
