namespace Nuvra.Client.Avatar;

/// <summary>Tells a player that a text cannot be sent, tells the server of it, and does what follows from that.</summary>
public class LanguageFilterErrorPopup : PopupBase
{
    private const string INAPPROPRIATE = "ERROR_NOTIFICATION_POPUP__INAPPROPRIATE_MESSAGE_LABEL";
    private const string FORBIDDEN = "ERROR_NOTIFICATION_POPUP__FORBIDDEN_MESSAGE_LABEL";
    private const int MAXIMUM_REPEATS = 3;

    private Label? m_messageLabel;
    private Label? m_okLabel;
    private SceneObject? m_okButton;
    private SceneObject? m_loadingRotator;
    private ModerationAPI.ViolationType m_reportedViolation;
    private string m_reportedSentence = "";
    private string m_reportedWord = "";
    private string m_reportedSource = "";
    private int m_reportAttempts;

    /// <summary>What the popup is shown with.</summary>
    public static string GetParam(LanguageFilter.Result result, string text, string? badWord, string source) =>
        $"{(result == LanguageFilter.Result.Forbidden ? FORBIDDEN : INAPPROPRIATE)}|{text}|{badWord}|{source}";

    protected override void OnInit()
    {
        Binding.BindComponent(this, ref m_messageLabel, "MessageLabel");
        Binding.BindComponent(this, ref m_okLabel, "OkLabel");
        Binding.BindGameObject(this, ref m_okButton, "OkButton");
        Binding.BindGameObject(this, ref m_loadingRotator, "LoadingRotator");
    }

    protected override void OnShow(string? param)
    {
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_OK_LABEL");
        var parts = (param ?? "").Split('|');
        HebrewInput.SetLabelReversed(StringManager.Format(parts[0]), ref m_messageLabel!);
        // The sentence may hold a "|" of its own.
        if (parts is not [INAPPROPRIATE or FORBIDDEN, .. var sentence, var word, var source])
        {
            ResumeInteraction();
            return;
        }
        m_okButton!.Active = false;
        m_loadingRotator!.Active = true;
        (m_reportedSentence, m_reportedWord, m_reportedSource) = (string.Join('|', sentence), word, source);
        m_reportedViolation = parts[0] == FORBIDDEN ? ModerationAPI.ViolationType.Forbidden : ModerationAPI.ViolationType.Inappropriate;
        m_reportAttempts = 0;
        Report();
    }

    protected override void OnHide() { }

    protected override void OnUpdate() { }

    protected override void OnButtonClicked(string name)
    {
        var callback = m_callback;
        m_popupManager?.Back();
        callback?.Invoke(false, null);
    }

    private void Report() => ModerationAPI.ReportViolation(m_reportedViolation, m_reportedSentence, m_reportedWord, m_reportedSource, OnViolationReported);

    private void OnViolationReported(bool success, ModerationModel? moderation)
    {
        if (Destroyed || !Object.Active)
            return;
        if (!success)
        {
            if (m_reportAttempts++ < MAXIMUM_REPEATS)
                Stage.Post(Report);
            else
                ResumeInteraction();
            return;
        }
        Player.instance!.moderation = moderation;
        if (moderation!.type != ModerationModel.EffectType.Banned)
        {
            ResumeInteraction();
            return;
        }
        m_popupManager?.Back();
        Game.instance?.ForceDisconnect(Game.DisconnectState.Normal);
        Player.instance.ShowBanPopup();
    }

    private void ResumeInteraction()
    {
        m_loadingRotator!.Active = false;
        m_okButton!.Active = true;
    }
}
