using MissionStatus = Nuvra.Client.Data.MissionStateModel.MissionStatus;

namespace Nuvra.Client.Goals;

/// <summary>Starts missions, counts their goals, adds their things to zones, and pays for them. What runs is kept in the avatar's record.</summary>
public partial class MissionManager() : MissionManagerBase<MissionManager, Mission>(GLOBAL_ID, nameof(MissionManager))
{
    public enum State
    {
        Uninitialized = 0,
        LoadingDatabase = 1,
        WaitingAvatar = 2,
        LoadingCurrentMissions = 3,
        SetupDailies = 4,
        Ready = 5,
    }

    public const string GLOBAL_ID = "global";

    private readonly List<Mission> m_movingOn = [];
    private MissionDatabase? m_database;
    private State m_state;

    public static event Action<Mission>? OnMissionStarted;

    /// <summary>With the goal that came one step further.</summary>
    public static event Action<Mission, string>? OnMissionProgress;

    public static event Action<Mission, string>? OnMissionGoalComplete;
    public static event Action<Mission>? OnMissionComplete;

    /// <summary>With the one that was swapped for another.</summary>
    public static event Action<Mission>? OnMissionReplaced;

    /// <summary>With what was really given.</summary>
    public static event Action<Mission, RewardModel[]>? OnMissionClaimed;

    /// <summary>It left the avatar's record.</summary>
    public static event Action<Mission>? OnMissionRemoved;

    /// <summary>Every mission that the server knows, by name.</summary>
    public IReadOnlyDictionary<string, MissionModel> allMissions => m_database?.unfilteredMissions ?? new Dictionary<string, MissionModel>();

    // ---- Life

    protected override void OnInit()
    {
        ForgetMissions();
        m_dailies.Clear();
        InitDailyTimers();
        SetState(State.LoadingDatabase);
    }

    /// <summary>Ends the session's missions; the next login loads everything anew.</summary>
    public void Teardown()
    {
        if (m_state == State.Uninitialized)
            return;
        ForgetMissions();
        m_dailies.Clear();
        m_database = null;
        SetState(State.Uninitialized);
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.Uninitialized:
                m_initialized = false;
                break;
            case State.LoadingDatabase:
                m_database = new MissionDatabase();
                m_dailyRewardsRequest = PackageManager.instance!.GetAsset(DataPaths.Find("daily_mission_rewards"));
                break;
            case State.LoadingCurrentMissions:
                LoadCurrentMissions(avatar!);
                break;
            case State.SetupDailies:
                ClearExpiredDailies();
                FillDailyBuckets();
                break;
            case State.Ready:
                CheckDailyMissionCompletionStatus();
                SetReady();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingDatabase when m_database is { ready: true } && m_dailyRewardsRequest is { isComplete: true } request:
                ParseDailyRewards(request.result as TextAsset);
                SetState(State.WaitingAvatar);
                break;
            case State.WaitingAvatar when avatar != null:
                SetState(State.LoadingCurrentMissions);
                break;
            case State.LoadingCurrentMissions:
                SetState(State.SetupDailies);
                break;
            case State.SetupDailies:
                SetState(State.Ready);
                break;
            case State.Ready:
                if (NuvraTime.nowMiliseconds > m_nextDailyReset)
                    ResetDailies();
                EndExpiredMissions();
                break;
        }
    }

    /// <summary>Goes on with what the avatar's record tells.</summary>
    private void LoadCurrentMissions(AvatarModel record)
    {
        var dailyCount = 0;
        foreach (var entry in record.missions)
        {
            var isDaily = m_database!.GetMission(entry.guid ?? "") is { } model && m_database.GetStoryline(model.storyLine!)!.daily;
            if (isDaily && ++dailyCount > m_dailyCount || !StartMission(entry.guid ?? "", entry, false))
                record.missions = [.. record.missions.Where(other => other != entry)];
        }
        for (var i = m_activeMissions.Count - 1; i >= 0; i--)
            if (m_activeMissions[i] is { daily: false, state.state: MissionStatus.Claimed } claimed)
                HandleWorldMissionClaimed(claimed);
    }

    // ---- Starting

    /// <summary>Starts a story, unless it runs.</summary>
    public void StartStoryline(string name)
    {
        if (m_state != State.Ready)
            App.Log.Warning($"[MissionManager] Could not start storyline {name}, manager not initialized!");
        else if (avatar?.GetTrackedEvent("ftue") == 1 && !name.Contains("ftue", StringComparison.OrdinalIgnoreCase))
            App.Log.Warning($"[MissionManager] Could not start storyline {name}, player still in FTUE!");
        else if (m_activeMissions.Exists(mission => mission.data.storyLine == name))
            return;
        else if (m_database!.GetStoryline(name) is { } storyline)
            StartMission(storyline.firstMission ?? "", null, false);
        else
            App.Log.Warning($"[MissionManager] Could not start storyline {name}, stroyline was not found");
    }

    /// <param name="name">Of the mission.</param>
    /// <param name="currentState">From the avatar's record; none for one that begins now.</param>
    /// <param name="replaced">It comes in place of another.</param>
    public bool StartMission(string name, MissionStateModel? currentState, bool replaced)
    {
        if (isMissionStarted(name))
        {
            App.Log.Warning($"[MissionManager] Could not start mission {name} because it is already started!");
            return false;
        }
        if (m_database?.GetMission(name) is not { } data || avatar is not { } record)
        {
            App.Log.Warning($"[MissionManager] Could not start mission {name} because it does not exist!");
            return false;
        }
        var state = currentState;
        if (state == null)
        {
            state = RunningMission.NewState(data, replaced);
            record.missions = Utils.ArrayAdd(record.missions, state);
            Player.instance!.Save();
        }
        var mission = new Mission(data, state, m_database.GetStoryline(data.storyLine!)!);
        m_activeMissions.Add(mission);
        if (mission.daily)
            m_dailies.Add(mission);
        if (!mission.active)
            return true;
        AddToScene(mission);
        foreach (var reward in data.rewards)
            reward.Init();
        OnMissionStarted?.Invoke(mission);
        Report("mission_started", mission);
        if (currentState == null && !data.hideStartMessage && !mission.daily)
            PopupManager.Instance?.Show("MissionStartedPopup", null, name, false);
        return true;
    }

    /// <summary>Starts what there is for the avatar's level. What a level had that was skipped waits until no other level's task is open.</summary>
    public void LoadRankedGlobalMissions()
    {
        if (m_state != State.Ready || avatar is not { } record)
            return;
        foreach (var mission in m_database!.GetAvailableGlobalsForAvatar(record))
            // Whoever has gone on to the next one has done with it.
            if (!isMissionStarted(mission.name ?? "") && !isMissionStarted(mission.nextMission ?? ""))
                StartMission(mission.name ?? "", null, false);
        if (!m_activeMissions.Exists(static mission => mission is { daily: false, storyline.level: > 0 } && mission.state.state != MissionStatus.Claimed)
            && m_database.GetEarlierGlobalsForAvatar(record).FirstOrDefault(mission => !isMissionStarted(mission.name ?? "")) is { } skipped)
            StartMission(skipped.name ?? "", null, false);
    }

    public bool isMissionStarted(string name) => FindActiveMission(name) != null;

    /// <summary>What a popup tells of: a mission that runs, or that has just made room for the next one.</summary>
    public MissionModel? FindMissionData(string name) => FindActiveMission(name)?.data ?? allMissions.GetValueOrDefault(name);

    /// <summary>Puts what can be claimed first, then what is to do.</summary>
    public IReadOnlyList<Mission> SortMissions()
    {
        Mission[] sorted = [.. m_activeMissions.OrderBy(static mission => mission.state.state switch { MissionStatus.Complete => 0, MissionStatus.Active => 1, _ => 2 })];
        m_activeMissions.Clear();
        m_activeMissions.AddRange(sorted);
        return sorted;
    }

    // ---- Counting goals

    /// <summary>One step on the way to a goal.</summary>
    /// <param name="missionId">The mission's name.</param>
    /// <param name="goalId">The goal's.</param>
    /// <param name="originatingSource">The listener, which goes once the goal is reached.</param>
    public void UpdateMissionProgress(string missionId, string goalId, SceneObject originatingSource)
    {
        if (FindGoal(missionId, goalId) is not (var mission, var goal, var wanted) || !mission.active || goal.progress >= wanted.target)
            return;
        goal.progress++;
        OnMissionProgress?.Invoke(mission, goalId);
        if (goal.progress >= wanted.target)
            CompleteGoal(mission, goalId, originatingSource);
        Player.instance!.Save();
    }

    private void CompleteGoal(Mission mission, string goalId, SceneObject listener)
    {
        RemoveGoal(mission, goalId, listener);
        OnMissionGoalComplete?.Invoke(mission, goalId);
        if (mission.IsMissionComplete())
            CompleteMission(mission);
    }

    private void CompleteMission(Mission mission)
    {
        RemoveMissionListeners(mission);
        Report("mission_complete", mission);
        if (!mission.data.hideEndMessage && !mission.daily)
            PopupManager.Instance?.Show("MissionEndedPopup", null, mission.name, false);
        if (mission.daily || mission.data.rewards.Length > 0 && !mission.data.autoClaimMission)
            mission.state.state = MissionStatus.Complete;
        else
        {
            TellClaimed(mission, Pay(mission));
            HandleWorldMissionClaimed(mission);
        }
        if (OnMissionComplete != null)
        {
            NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.ClaimDailys);
            OnMissionComplete(mission);
        }
        CheckDailyMissionCompletionStatus();
    }

    // ---- Ending

    /// <summary>Pays for a complete mission.</summary>
    public void ClaimMission(string missionName)
    {
        if (m_state != State.Ready)
            return;
        if (FindActiveMission(missionName) is not { } mission)
            App.Log.Warning($"[MissionManager] Could not claim mission {missionName} because it was not found!");
        else if (mission.state.state != MissionStatus.Complete)
            App.Log.Warning($"[MissionManager] Could not claim mission {missionName} because it is not complete! (state={mission.state.state})");
        else
        {
            var rewards = Pay(mission);
            Report("mission_claimed", mission);
            TellClaimed(mission, rewards);
            if (mission.daily)
            {
                ClearExpiredDailies();
                FillDailyBuckets();
            }
            else
                HandleWorldMissionClaimed(mission);
            Player.instance!.Save();
        }
    }

    private static RewardModel[] Pay(Mission mission)
    {
        mission.state.state = MissionStatus.Claimed;
        return Player.instance!.GiveRewards(mission.data.rewards) ?? [];
    }

    private static void TellClaimed(Mission mission, RewardModel[] rewards)
    {
        if (OnMissionClaimed == null)
            return;
        NotificationsManager.Instance?.CancelScheduledNotification(NotificationsManager.NotificationID.ClaimDailys);
        OnMissionClaimed(mission, rewards);
    }

    /// <summary>Goes on to the storyline's next mission. The last one stays, so that its story does not begin again.</summary>
    private void HandleWorldMissionClaimed(Mission mission)
    {
        if (m_database?.GetMission(mission.data.nextMission ?? "") is not { name: { } next })
            return;
        RemoveMission(mission);
        RemoveMissionState(mission);
        StartMission(next, null, false);
    }

    private void RemoveMission(Mission mission)
    {
        m_activeMissions.Remove(mission);
        m_dailies.Remove(mission);
    }

    private static void RemoveMissionState(Mission mission)
    {
        if (avatar is not { } record || Array.IndexOf(record.missions, mission.state) is not (>= 0 and var index))
            return;
        record.missions = Utils.ArrayRemove(record.missions, index);
        Player.instance!.Save();
        OnMissionRemoved?.Invoke(mission);
    }

    /// <summary>A timed mission that runs out is rewarded, one with a last day is not.</summary>
    private void EndExpiredMissions()
    {
        for (var i = 0; i < m_activeMissions.Count; i++)
        {
            var mission = m_activeMissions[i];
            if (mission.state.state == MissionStatus.Claimed || !mission.IsExpired())
                continue;
            if (mission.expires)
            {
                mission.state.state = MissionStatus.Claimed;
                m_movingOn.Add(mission);
            }
            else if (!mission.daily && mission.active)
                mission.state.state = MissionStatus.Complete;
            else
                continue;
            RemoveMissionListeners(mission);
            Player.instance!.Save();
        }
        foreach (var mission in m_movingOn)
            HandleWorldMissionClaimed(mission);
        m_movingOn.Clear();
    }

    private static void Report(string name, Mission mission) => AnalyticsManager.Instance?.ReportEvent(name, new()
    {
        ["missionName"] = mission.name, ["missionCategory"] = mission.data.category.ToString(), ["isMissionDaily"] = mission.daily.ToString(),
        ["storyline"] = mission.storyline.name ?? "", ["missionZoneGroup"] = mission.zoneGroup.Length > 0 ? mission.zoneGroup : "empty",
    });
}
