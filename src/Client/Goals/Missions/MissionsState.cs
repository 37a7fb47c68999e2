using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>The player's missions in two lists: those of the day, and the stories of the world.</summary>
public class MissionsState : MissionsScreenStateBase
{
    public enum State
    {
        Init = 0,
        Daily = 1,
        World = 2,
        Loading = 3,
    }

    /// <summary>Of the toggles that choose the list.</summary>
    private const int LIST_GROUP = 1;

    private const int DEFAULT_REPLACE_COST = 50;
    private const string COINS = "coins";

    private readonly Dictionary<string, MissionScreenItem> m_missionItems = [];
    [Bind("MissionList")] private ScrollView m_itemList = null!;
    [Bind("MissionItemsGrid")] private Grid m_itemsGrid = null!;
    [Bind("MissionNotificationsDaily")] private DaillyMissionNotifications m_dailyNotifications = null!;
    [Bind("MissionNotificationsWorld")] private WorldMissionNotifications m_worldNotifications = null!;
    [Bind("DailyMissionProgress")] private DailyMissionRewardProgerssBar m_dailyMissionReward = null!;
    [Bind] private Label m_dailyMissionsButtonLabelFore = null!;
    [Bind] private Label m_dailyMissionsButtonLabelBack = null!;
    [Bind] private Label m_worldMissionButtonLabelFore = null!;
    [Bind] private Label m_worldMissionButtonLabelBack = null!;
    [Bind] private SceneObject m_nothingToDo = null!;
    [Bind] private Label m_nothingToDoLabel = null!;
    [Bind] private Label m_nextStepLabel = null!;
    [Bind] private Particles m_confetti = null!;
    private State m_state;
    private int m_replaceCost;
    private string? m_cachedMissionToReplace;
    private Template? m_itemTemplate;
    private Template? m_rewardTemplate;

    public override void OnInit() => SetState(State.Init);

    public override void OnShow(string? param) => SetState(State.Loading);

    protected override void OnFrameStep()
    {
        if (m_state == State.Loading && m_itemTemplate != null && m_rewardTemplate != null)
            SetState(Object.GetAll<Toggle>().Exists(static toggle => toggle is { Group: LIST_GROUP, Value: true } && toggle.Object.Name.Contains("daily", StringComparison.OrdinalIgnoreCase)) ? State.Daily : State.World);
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.Init:
                m_dailyMissionReward.Init();
                m_dailyNotifications.Init();
                m_worldNotifications.Init();
                StringManager.SetText(m_dailyMissionsButtonLabelFore, "SCREEN_MISSIONS__DAILY_BUTTON_LABEL");
                StringManager.SetText(m_dailyMissionsButtonLabelBack, "SCREEN_MISSIONS__DAILY_BUTTON_LABEL");
                StringManager.SetText(m_worldMissionButtonLabelFore, "SCREEN_MISSIONS__WORLD_BUTTON_LABEL");
                StringManager.SetText(m_worldMissionButtonLabelBack, "SCREEN_MISSIONS__WORLD_BUTTON_LABEL");
                m_replaceCost = int.TryParse(Config.Instance?.GetValue("mission_swap_price", ""), CultureInfo.InvariantCulture, out var cost) ? cost : DEFAULT_REPLACE_COST;
                foreach (var button in Object.GetAll<Button>(withInactive: true))
                    button.Clicked.Replace(() => Press(button.Object.Name));
                break;
            case State.Loading:
                RequestTemplates();
                m_itemList.ToStart();
                break;
            case State.Daily or State.World:
                m_dailyNotifications.Object.Active = next == State.World;
                m_worldNotifications.Object.Active = next == State.Daily;
                m_dailyNotifications.UpdateNotifications();
                m_worldNotifications.UpdateNotifications();
                FillList();
                m_dailyMissionReward.OnShow();
                break;
        }
    }

    private void RequestTemplates()
    {
        var locale = Game.instance?.GetLocale(toLowerCase: true)?.Trim();
        if (m_itemTemplate == null)
            PackageManager.instance!.GetAsset($"ui_missionsscreen:MissionItem-{locale}", asset => m_itemTemplate = asset as Template, static error => App.Log.Error($"[MissionScreen] Could not load mission item template: {error}"));
        if (m_rewardTemplate == null)
            PackageManager.instance!.GetAsset($"ui_missionsscreen:UIRewardItem-{locale}", asset => m_rewardTemplate = asset as Template, static error => App.Log.Warning($"[MissionState] Could not load reward template: {error}"));
    }

    private void Press(string name)
    {
        switch (name)
        {
            // While the list still loads, the toggles alone say which one it will be.
            case "DailyMissionsButton" when m_state == State.World:
                SetState(State.Daily);
                break;
            case "WorldMissionsButton" when m_state == State.Daily:
                SetState(State.World);
                break;
            case "NextStepButton" when m_state == State.Daily:
                Object.Find("WorldMissionsButton")!.Require<Toggle>().Value = true;
                SetState(State.World);
                break;
            case "NextStepButton":
                MenuManager.Instance!.SetScreen("MapScreen", false);
                break;
        }
    }

    // ---- The list

    private void FillList()
    {
        foreach (var row in m_missionItems.Values)
            row.Object.Destroy();
        m_missionItems.Clear();
        var hasMore = false;
        foreach (var mission in MissionManager.instance?.SortMissions() ?? [])
            if (MakeRow(mission) is { } row)
            {
                row.Object.Active = mission.daily == (m_state == State.Daily);
                hasMore |= row.Object.Active && mission.state.state != MissionStateModel.MissionStatus.Claimed;
            }
        ShowNextStep(!hasMore);
        m_itemsGrid.Arrange();
        m_itemList.ToStart();
    }

    private MissionScreenItem? MakeRow(Mission mission)
    {
        var made = m_itemTemplate!.Make(Stage, m_itemsGrid.Object);
        try
        {
            var row = made.Require<MissionScreenItem>();
            row.Init(m_itemsGrid.Object, mission, m_rewardTemplate);
            row.OnClaimButtonClicked = Claim;
            row.OnReplaceButtonClicked = Replace;
            return m_missionItems[mission.name] = row;
        }
        catch (Exception failure) when (failure is not OutOfMemoryException)
        {
            App.Log.Warning($"[MissionState] Error processing mission: {mission.name} ({failure.Message})");
            made.Destroy();
            return null;
        }
    }

    /// <summary>Whoever has done everything is told where there is more.</summary>
    private void ShowNextStep(bool isNeeded)
    {
        m_nothingToDo.Active = isNeeded;
        var list = m_state == State.Daily ? "DAILY" : "WORLD";
        HebrewInput.SetLabelReversed(StringManager.Format($"SCREEN_MISSIONS__{list}_DONE"), ref m_nothingToDoLabel);
        StringManager.SetText(m_nextStepLabel, $"SCREEN_MISSIONS__{list}_NEXT_STEP");
    }

    // ---- What one can do with a mission

    private void Claim(Mission mission)
    {
        MissionManager.instance!.ClaimMission(mission.name);
        SoundEffectManager.Instance?.Play("Mission claimed");
        m_confetti.Play();
        SetState(m_state);
    }

    private void Replace(Mission mission)
    {
        if (Player.instance?.avatar?.data?.HasCurrency(COINS, m_replaceCost) != true)
        {
            PopupManager.Instance?.Show("OkNotificationPopup", null, "SCREEN_MISSIONS_MISSION_REPLACE_NO_CURRENCY", false);
            return;
        }
        m_cachedMissionToReplace = mission.name;
        PopupManager.Instance?.Show("OkCancelPopup", OnReplaceAnswered, string.Create(CultureInfo.InvariantCulture, $"SCREEN_MISSIONS__MISSION_REPLACE_POPUP_LABEL|{m_replaceCost}"), false);
    }

    private void OnReplaceAnswered(bool canceled, string[]? param)
    {
        if (canceled || m_cachedMissionToReplace is not { } name)
            return;
        // It may have been done, or gone, while the player thought about it.
        if (MissionManager.instance!.ReplaceDaily(name))
            Player.instance!.avatar!.data!.SubtractCurrency(COINS, m_replaceCost);
        SetState(m_state);
    }
}
