using TabType = Nuvra.Client.Goals.MissionsScreenStateBase.StateType;

namespace Nuvra.Client.Goals;

/// <summary>A page of the missions screen.</summary>
public abstract class MissionsScreenStateBase : Component
{
    public enum StateType
    {
        None = 0,
        Missions = 1,
        Achievements = 2,
    }

    [Field] private StateType m_stateType;

    public StateType stateType => m_stateType;

    /// <summary>Once, with the screen.</summary>
    public abstract void OnInit();

    /// <summary>Each time the page is turned to.</summary>
    public abstract void OnShow(string? param);
}

/// <summary>What there is to do, and what has been achieved: a page for each, behind a toggle of its own.</summary>
public class MissionsScreen : MenuScreen
{
    /// <summary>Of the toggles that choose the page.</summary>
    private const int TAB_GROUP = 2;

    private readonly Dictionary<TabType, MissionsScreenStateBase> m_screenStates = [];
    [Bind("MissionsStateNotifications")] private AllMissionNotifications m_missionNotifications = null!;
    [Bind("AchievementsStateNotifications")] private AchievementNotifications m_achievementNotifications = null!;
    [Bind] private Label m_missionsStateButtonLabel = null!;
    [Bind] private Label m_achievementsStateButtonLabel = null!;
    [Bind] private Label m_backMissionsStateButtonLabel = null!;
    [Bind] private Label m_backAchievementsStateButtonLabel = null!;

    protected override void OnInit()
    {
        m_achievementNotifications.Init();
        m_missionNotifications.Init();
        foreach (var tab in Object.GetAll<MissionsScreenStateBase>(withInactive: true))
        {
            tab.OnInit();
            m_screenStates[tab.stateType] = tab;
        }
        ShowTab(TabType.None);
    }

    /// <param name="param">"Missions" or "Achievements".</param>
    /// <param name="guid">Not used.</param>
    protected override void OnShow(string? param, string? guid)
    {
        var tab = param == nameof(TabType.Achievements) ? TabType.Achievements : TabType.Missions;
        // The screen opens where it was left, whatever was asked for.
        foreach (var toggle in Object.GetAll<Toggle>(withInactive: true))
            if (toggle is { Group: TAB_GROUP, Value: true })
                tab = IsForMissions(toggle) ? tab : TabType.Achievements;
        StringManager.SetText(m_missionsStateButtonLabel, "SCREEN_MISSIONS_AND_ACHIEVEMENTS__MISSIONS_STATE_LABEL");
        StringManager.SetText(m_backMissionsStateButtonLabel, "SCREEN_MISSIONS_AND_ACHIEVEMENTS__MISSIONS_STATE_LABEL");
        StringManager.SetText(m_achievementsStateButtonLabel, "SCREEN_MISSIONS_AND_ACHIEVEMENTS__ACHIEVEMENTS_STATE_LABEL");
        StringManager.SetText(m_backAchievementsStateButtonLabel, "SCREEN_MISSIONS_AND_ACHIEVEMENTS__ACHIEVEMENTS_STATE_LABEL");
        ShowTab(tab);
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton":
                m_menuManager!.Back();
                break;
            case "MissionsStateButton":
                ShowTab(TabType.Missions);
                break;
            case "AchievementsStateButton":
                ShowTab(TabType.Achievements);
                break;
        }
    }

    private void ShowTab(TabType shown)
    {
        foreach (var (type, tab) in m_screenStates)
            tab.Object.Active = type == shown;
        m_missionNotifications.Object.Active = shown != TabType.Missions;
        m_achievementNotifications.Object.Active = shown != TabType.Achievements;
        if (shown == TabType.None)
            return;
        foreach (var toggle in Object.GetAll<Toggle>(withInactive: true))
            if (toggle.Group == TAB_GROUP)
                toggle.Value = IsForMissions(toggle) == (shown == TabType.Missions);
        m_screenStates.GetValueOrDefault(shown)?.OnShow(null);
        if (shown == TabType.Missions)
            m_achievementNotifications.UpdateNotifications();
        else
            m_missionNotifications.UpdateNotifications();
    }

    private static bool IsForMissions(Toggle toggle) => toggle.Object.Name.Contains("missions", StringComparison.OrdinalIgnoreCase);
}
