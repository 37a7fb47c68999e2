namespace Nuvra.Client.Ui;

/// <summary>What the tour has to say at some point.</summary>
public class TutorialPopup : GenericPopup
{
    private Label? m_okLabel;

    protected override void OnInit() => Binding.BindComponent(this, ref m_okLabel, "OkLabel");

    protected override void OnShow(string? param) => StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_BEGIN_LABEL");
}

/// <summary>Congratulates the player on the end of the tour.</summary>
public class TutorialCompletePopup : GenericPopup
{
    private Label? m_okLabel;
    private Label? m_wellDoneLabel;
    private Label? m_titleLabel;
    private Label? m_bodyLabel;
    private Label? m_badgeNameLabel;

    protected override void OnInit()
    {
        Binding.BindComponent(this, ref m_okLabel, "OkLabel");
        Binding.BindComponent(this, ref m_wellDoneLabel, "WellDoneLabel");
        Binding.BindComponent(this, ref m_titleLabel, "TitleLabel");
        Binding.BindComponent(this, ref m_bodyLabel, "BodyLabel");
        Binding.BindComponent(this, ref m_badgeNameLabel, "BadgeNameLabel");
    }

    protected override void OnShow(string? param)
    {
        StringManager.SetText(m_okLabel, "OK_NOTIFICATION_POPUP__MESSAGE_ONWARDS_LABEL");
        StringManager.SetText(m_wellDoneLabel, "LEVEL_UP_POPUP_WELLDONE");
        StringManager.SetText(m_titleLabel, "TUTORIAL_OVER_TITLE");
        StringManager.SetText(m_badgeNameLabel, "BADGE_GUEST");
        HebrewInput.SetLabelReversed(StringManager.Format("TUTORIAL_OVER_MESSAGE"), ref m_bodyLabel!);
    }
}
