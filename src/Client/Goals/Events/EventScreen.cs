using EventState = Nuvra.Client.Data.EventModel.EventState;

namespace Nuvra.Client.Goals;

/// <summary>The timed event: announced, running, or over. Its prize is told above the page, its rules in place of it.</summary>
public class EventScreen : MenuScreen
{
    private readonly Dictionary<Type, EventScreenPageBase> m_pagesByType = [];
    private List<EventScreenPageBase> m_pages = [];
    [Bind("EventPrizePopup")] private EventPrizePage m_prizePopup = null!;
    [Bind("EventRulesPopup")] private EventRulesPage m_rulesPopup = null!;
    private AssetRequest? m_leaderRequest;

    protected override void OnInit()
    {
        m_pages = Object.GetAll<EventScreenPageBase>(withInactive: true);
        foreach (var page in m_pages)
        {
            page.Init();
            m_pagesByType.Add(page.GetType(), page);
            // All of them begin hidden: each has a figure that would be dressed for nothing.
            foreach (var button in page.Object.GetAll<Button>(withInactive: true))
                RegisterButton(button);
        }
        m_leaderRequest = PackageManager.instance!.GetAsset("ui_eventscreen:templates/LeaderItem");
    }

    protected override void OnShow(string? param, string? guid)
    {
        TakeTemplate();
        EventManager.instance?.NoteLook();
        SetPage(EventManager.instance?.CurrentEvent?.eventState switch
        {
            EventState.Preview => typeof(PreviewEventPage),
            EventState.Active => typeof(ActiveEventPage),
            EventState.Ended => typeof(EventWinnersPage),
            _ => null,
        });
    }

    protected override void OnFrameStep() => TakeTemplate();

    private void TakeTemplate()
    {
        if (m_leaderRequest is not { isComplete: true })
            return;
        ((EventWinnersPage)m_pagesByType[typeof(EventWinnersPage)]).setTemplate(m_leaderRequest.result);
        m_leaderRequest = null;
    }

    public override bool OnEscape()
    {
        if (!m_prizePopup.Object.Active)
            return base.OnEscape();
        m_prizePopup.Object.Active = false;
        return true;
    }

    /// <param name="type">None for an empty screen: there is no event.</param>
    private void SetPage(Type? type)
    {
        foreach (var page in m_pages)
            page.Object.Active = page.GetType() == type;
        if (type != null)
            m_pagesByType[type].OnShow();
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton" or "BackButton":
                m_menuManager!.SetScreen("HUD", true);
                break;
            case "PrizeIconButton":
                m_prizePopup.Object.Active = true;
                m_prizePopup.OnShow();
                break;
            case "EventPrizePopupBackButton":
                m_prizePopup.Object.Active = false;
                break;
            case "RulesButton":
                SetPage(m_rulesPopup.GetType());
                break;
            case "RulesBackButton":
                SetPage(typeof(ActiveEventPage));
                break;
            case "ToSButton":
                var config = Config.Instance;
                WebViewManager.instance?.Show($"{config?.GetValue("web_protocol", "")}://{config?.GetValue("web_homepage", "")}{config?.GetValue("web_navigation_event_tos", "")}");
                break;
        }
    }
}
