using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Goals;

/// <summary>One of the pages of the event's screen.</summary>
public abstract class EventScreenPageBase : Component
{
    protected static EventModel? currentEvent => EventManager.instance?.CurrentEvent;

    /// <summary>Once, when the screen is made.</summary>
    public abstract void Init();

    /// <summary>Each time that the page is shown.</summary>
    public abstract void OnShow();

    /// <summary>By the server's clock, as the event's own times. What is past takes no time.</summary>
    protected static TimeSpan TimeUntil(DateTime moment) => moment > NuvraTime.nowDateTime ? moment - NuvraTime.nowDateTime : TimeSpan.Zero;

    protected static void SetNumber(Label label, int number) => label.Text = number.ToString("n0", CultureInfo.InvariantCulture);
}

/// <summary>Counts down to an event that was announced.</summary>
public class PreviewEventPage : EventScreenPageBase
{
    [Bind] private Label m_startingInLabel = null!;
    [Bind] private Label m_daysHeaderLabel = null!;
    [Bind] private Label m_hoursHeaderLabel = null!;
    [Bind] private Label m_minutesHeaderLabel = null!;
    [Bind] private Label m_missionPrizeHeaderLabel = null!;
    [Bind] private Label m_previewEndHeaderLabel = null!;
    [Bind] private Label m_previewEndDaysLabel = null!;
    [Bind] private Label m_eventNameLabel = null!;
    [Bind] private Label m_daysNumberLabel = null!;
    [Bind] private Label m_hoursNumberLabel = null!;
    [Bind] private Label m_minutesNumberLabel = null!;
    [Bind] private Label m_previewEndNumberLabel = null!;
    [Bind] private Label m_prizeLabel = null!;

    public override void Init() { }

    public override void OnShow()
    {
        if (currentEvent is not { } shown)
            return;
        StringManager.SetText(m_startingInLabel, "SCREEN_EVENT_WAITING__COUNTDOWN_HEADER");
        StringManager.SetText(m_daysHeaderLabel, "SCREEN_EVENT_WAITING__DAYS");
        StringManager.SetText(m_previewEndDaysLabel, "SCREEN_EVENT_WAITING__DAYS");
        StringManager.SetText(m_hoursHeaderLabel, "SCREEN_EVENT_WAITING__HOURS");
        StringManager.SetText(m_minutesHeaderLabel, "SCREEN_EVENT_WAITING__MINUTES");
        StringManager.SetText(m_missionPrizeHeaderLabel, "SCREEN_EVENT_WAITING__PRIZE_HEADER");
        StringManager.SetText(m_previewEndHeaderLabel, "SCREEN_EVENT_WAITING__MISSION_END");
        HebrewInput.SetLabel(m_eventNameLabel, shown.name);
        var left = TimeUntil(shown.eventStartDate);
        SetNumber(m_daysNumberLabel, left.Days);
        SetNumber(m_hoursNumberLabel, left.Hours);
        SetNumber(m_minutesNumberLabel, left.Minutes);
        SetNumber(m_previewEndNumberLabel, (shown.eventEndDate - shown.eventStartDate).Days);
        HebrewInput.SetLabel(m_prizeLabel, shown.prizeHeader);
    }
}

/// <summary>The event that runs: the player's score, its missions, and the best players.</summary>
public class ActiveEventPage : EventScreenPageBase
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        LoadData = 2,
        SetScreenData = 3,
        Reposition = 4,
        Idle = 5,
    }

    private const int LEADERS = 10;

    [Bind] private Grid m_missionsGrid = null!;
    [Bind] private Grid m_leadersGrid = null!;
    [Bind] private ScrollView m_leadersContainer = null!;
    [Bind] private ScrollView m_missionsContainer = null!;
    [Bind] private Label m_eventNameLabel = null!;
    [Bind] private Label m_activeEndHeaderLabel = null!;
    [Bind] private Label m_activeEndDaysHeaderLabel = null!;
    [Bind] private Label m_activeEndHoursHeaderLabel = null!;
    [Bind] private Label m_activeEndDaysNumberLabel = null!;
    [Bind] private Label m_activeEndHoursNumberLabel = null!;
    [Bind] private Label m_currentScoreHeaderLabel = null!;
    [Bind] private Label m_currentScoreLabel = null!;
    [Bind] private Label m_prizeButtonLabel = null!;
    [Bind] private Label m_leaderboardsHeaderLabel = null!;
    [Bind] private Label m_missionsHeaderLabel = null!;
    [Bind] private Label m_missionsCountLabel = null!;
    [Bind] private Label m_rulesLabel = null!;
    [Bind("ToSLabel")] private Label m_termsLabel = null!;
    [Bind("Leaderboards")] private EventLeaderboards m_leaderboards = null!;
    private AssetRequest? m_missionItemRequest;
    private Template? m_missionItemTemplate;
    private EventModel? m_currentEvent;
    private IReadOnlyList<EventMission> m_activeMissions = [];
    private State m_state;

    public override void Init()
    {
        m_state = State.Init;
        m_missionItemRequest = PackageManager.instance!.GetAsset("ui_eventscreen:templates/EventMissionItem");
    }

    public override void OnShow()
    {
        m_missionsGrid.Object.DestroyChildren();
        m_currentEvent = currentEvent;
        m_activeMissions = EventManager.instance?.activeMissions ?? [];
        HebrewInput.SetLabel(m_eventNameLabel, m_currentEvent?.name);
        StringManager.SetText(m_activeEndHeaderLabel, "SCREEN_EVENT_ACTIVE__END_HEADER_LABEL");
        StringManager.SetText(m_activeEndDaysHeaderLabel, "SCREEN_EVENT_ACTIVE__END_DAYS_HEADER_LABEL");
        StringManager.SetText(m_activeEndHoursHeaderLabel, "SCREEN_EVENT_WAITING__HOURS");
        StringManager.SetText(m_currentScoreHeaderLabel, "SCREEN_EVENT_ACTIVE__CURRENT_SCORE_LABEL");
        StringManager.SetText(m_prizeButtonLabel, "SCREEN_EVENT_ACTIVE__PRIZE_BUTTON_LABEL");
        StringManager.SetText(m_leaderboardsHeaderLabel, "SCREEN_EVENT_ACTIVE__LEADERBOARD_HEADER_LABEL");
        StringManager.SetText(m_missionsHeaderLabel, "SCREEN_EVENT_ACTIVE__MISSIONS_HEADER_LABEL");
        StringManager.SetText(m_termsLabel, "SCREEN_EVENT_TOS_BUTTON");
        StringManager.SetText(m_rulesLabel, "SCREEN_EVENT_RULES_BUTTON");
        m_leaderboards.GetEventLeaderboard(m_leadersGrid, LEADERS);
        m_state = State.LoadData;
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            // Without the rows' template the first look would find no missions.
            case State.LoadData when m_leaderboards.Ready && m_missionItemRequest is not { isComplete: false }:
                m_state = State.SetScreenData;
                break;
            case State.SetScreenData:
                ShowScores();
                ShowMissions();
                m_state = State.Reposition;
                break;
            case State.Reposition:
                m_missionsGrid.Arrange();
                m_missionsContainer.ToStart();
                m_leadersGrid.Arrange();
                m_leadersContainer.ToStart();
                m_state = State.Idle;
                break;
        }
    }

    private void ShowScores()
    {
        SetNumber(m_currentScoreLabel, (int)MathF.Round(m_activeMissions.Sum(static mission => mission.weightedScore)));
        m_missionsCountLabel.Text = $"{m_activeMissions.Count}/{m_activeMissions.Count(static mission => mission.missionScore > 0)}";
        var left = TimeUntil(m_currentEvent?.eventEndDate ?? default);
        SetNumber(m_activeEndDaysNumberLabel, left.Days);
        SetNumber(m_activeEndHoursNumberLabel, left.Hours);
    }

    private void ShowMissions()
    {
        if (m_missionItemRequest is { isComplete: true })
        {
            m_missionItemTemplate = m_missionItemRequest.result as Template;
            m_missionItemRequest = null;
        }
        for (var i = 0; i < m_activeMissions.Count; i++)
            m_missionItemTemplate?.Make(Stage, m_missionsGrid.Object).Require<EventMissionItem>().Init(m_activeMissions[i], i + 1);
    }
}

/// <summary>Who has won an event that is over.</summary>
public class EventWinnersPage : EventScreenPageBase
{
    private const int LEADERS = 6;

    [Bind] private Label m_eventNameLabel = null!;
    [Bind] private Label m_eventEndHeaderLabel = null!;
    [Bind] private Label m_eventEndDateLabel = null!;
    [Bind("ToSLabel")] private Label m_termsLabel = null!;
    [Bind] private Grid m_leadersGrid = null!;
    [Bind("Leaderboards")] private EventLeaderboards m_leaderboards = null!;

    public override void Init() { }

    public void setTemplate(object? asset) => m_leaderboards.template = asset as Template;

    public override void OnShow()
    {
        StringManager.SetText(m_eventEndHeaderLabel, "SCREEN_EVENT_WINNERS__END_DATE_HEADER");
        StringManager.SetText(m_termsLabel, "SCREEN_EVENT_TOS_BUTTON");
        HebrewInput.SetLabel(m_eventNameLabel, currentEvent?.name);
        m_eventEndDateLabel.Text = currentEvent?.eventEndDate.ToString("dd/MM/yyyy", CultureInfo.InvariantCulture) ?? "";
        m_leaderboards.GetEventLeaderboard(m_leadersGrid, LEADERS);
    }
}

public class EventPrizePage : EventScreenPageBase
{
    [Bind] private Label m_prizeHeaderLabel = null!;
    [Bind] private Label m_prizeLabel = null!;

    public override void Init() { }

    public override void OnShow()
    {
        StringManager.SetText(m_prizeHeaderLabel, "SCREEN_EVENT_PRIZE_POPUP__PRIZE_HEADER_LABEL");
        HebrewInput.SetLabel(m_prizeLabel, currentEvent?.prizeHeader);
    }
}

public class EventRulesPage : EventScreenPageBase
{
    private const char SEPARATOR = '|';

    [Bind] private Grid m_contentGrid = null!;
    [Bind] private Label m_eventRulesHeader = null!;
    [Bind] private SceneObject m_ruleTemplate = null!;

    public override void Init() => m_ruleTemplate.Active = false;

    public override void OnShow()
    {
        StringManager.SetText(m_eventRulesHeader, "SCREEN_EVENT_RULES_HEADER");
        m_contentGrid.Object.DestroyChildren();
        var rules = (currentEvent?.rules ?? "").Split(SEPARATOR);
        for (var i = 1; i <= rules.Length; i++)
        {
            var row = m_ruleTemplate.Copy(m_contentGrid.Object);
            row.Name = $"Event Rule #{i}";
            row.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
            row.Active = true;
            SetNumber(Utils.FindGameObject(row, "RuleNumber")!.Require<Label>(), i);
            HebrewInput.SetLabel(Utils.FindGameObject(row, "RuleText")!.Require<Label>(), rules[i - 1]);
        }
        m_contentGrid.Arrange();
    }
}
