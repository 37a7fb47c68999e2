using MissionStatus = Nuvra.Client.Data.MissionStateModel.MissionStatus;
using ScoringType = Nuvra.Client.Data.EventMissionMetaDataModel.ScoringType;

namespace Nuvra.Client.Goals;

/// <summary>
/// Runs the missions of the timed event that is on. They count like others, and tell the server each time that a goal is
/// reached: it keeps the event's scores.
/// </summary>
public class EventManager() : MissionManagerBase<EventManager, EventMission>(GENERAL_ID, "EventMissionManager")
{
    public enum State
    {
        Uninitialized = 0,
        LoadingDatabase = 1,
        WaitingAvatar = 2,
        LoadingEventsMissions = 3,
        Ready = 4,
        StartingEvent = 5,
        LoadingAvatarProgress = 6,
    }

    public const string GENERAL_ID = "general";

    /// <summary>In the player's record: the day on which the event began whose page was last looked at, counted from 1970.</summary>
    private const string KNOWN_EVENT = "known_event";

    private EventMissionDatabase? m_database;
    private EventModel? m_currentEvent;

    /// <summary>What the server knows of this event.</summary>
    private CompletedEventMissionModel[]? m_avatarProgress;
    private State m_state;

    /// <summary>With the goal that came one step further.</summary>
    public static event Action<EventMission, string>? OnEventMissionProgress;

    public static event Action<EventMission, string>? OnEventMissionGoalComplete;
    public static event Action<EventMission>? OnEventMissionComplete;

    /// <summary>It left the avatar's record.</summary>
    public static event Action<EventMission>? OnMissionRemoved;

    /// <summary>The one that is on; or else one that comes, or is over. None if there is no event at all.</summary>
    public EventModel? CurrentEvent => m_currentEvent;

    private int firstDay => (int)((m_currentEvent?.eventStartDate ?? default) - DateTime.UnixEpoch).TotalDays;

    private bool isRunning => m_currentEvent is { eventState: EventModel.EventState.Active };

    // ---- Life

    protected override void OnInit()
    {
        ForgetMissions();
        m_avatarProgress = null;
        SetState(State.LoadingDatabase);
    }

    /// <summary>Ends the session's missions; the next login loads everything anew.</summary>
    public void Teardown()
    {
        if (m_state == State.Uninitialized)
            return;
        ForgetMissions();
        m_database = null;
        m_currentEvent = null;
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
                m_database = new EventMissionDatabase();
                break;
            case State.LoadingEventsMissions:
                LoadEventMissions(avatar!);
                break;
            case State.LoadingAvatarProgress:
                LoadScores(avatar!);
                break;
            case State.StartingEvent:
                StartEvent();
                break;
            case State.Ready:
                SetReady();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingDatabase:
                m_database!.Step(App.Clock.RealDelta);
                if (m_database.state != EventMissionDatabase.State.Ready)
                    return;
                m_currentEvent = m_database.CurrentEvent;
                SetState(isRunning ? State.WaitingAvatar : State.Ready);
                break;
            case State.WaitingAvatar when avatar != null:
                SetState(State.LoadingEventsMissions);
                break;
            case State.LoadingEventsMissions:
                SetState(State.LoadingAvatarProgress);
                break;
            case State.LoadingAvatarProgress when m_avatarProgress != null:
                SetState(State.StartingEvent);
                break;
            case State.StartingEvent:
                SetState(State.Ready);
                break;
            // Whoever plays on when it begins or ends need not log in again. By then the server says so, too.
            case State.Ready when m_currentEvent is { eventState: not EventModel.EventState.Ended } known && Game.instance is { idle: true }
                    && NuvraTime.nowDateTime > (isRunning ? known.eventEndDate : known.eventStartDate) + NuvraTime.LONGEST_SLIP:
                OnInit();
                break;
        }
    }

    /// <summary>Goes on with what the avatar's record tells of this event. What it tells of others stays there.</summary>
    private void LoadEventMissions(AvatarModel record)
    {
        foreach (var entry in record.eventMissions)
            if (m_currentEvent!.GetMissionMeta(entry.guid ?? "") != null)
                StartMission(entry.guid!, entry, false);
        for (var i = m_activeMissions.Count - 1; i >= 0; i--)
            if (m_activeMissions[i].state.state == MissionStatus.Claimed)
                MoveOn(m_activeMissions[i]);
    }

    private void LoadScores(AvatarModel record)
    {
        m_avatarProgress = Array.FindAll(record.events, entry => entry.eventId == m_currentEvent!.guid);
        foreach (var entry in m_avatarProgress)
            if (m_activeMissions.Find(mission => IsSame(mission.name, entry.missionName)) is { } mission)
                mission.missionScore = entry.score;
    }

    private void StartEvent()
    {
        foreach (var meta in m_currentEvent!.missions ?? [])
            if (!IsDone(meta))
                StartMission(meta.name ?? "", null, false);
    }

    /// <summary>Whether the server has heard of all its goals: one that made room for the next has no state any more.</summary>
    private bool IsDone(EventMissionMetaDataModel meta) =>
        meta.scoringType == ScoringType.OneTime && FindActiveMission(meta.name ?? "") == null && m_database!.GetMission(meta.name ?? "") is { } mission
        && Array.Exists(m_avatarProgress!, entry => IsSame(meta.name ?? "", entry.missionName) && entry.timesCompleted >= mission.goals.Length);

    private static bool IsSame(string name, string? other) => string.Equals(name.Trim(), other?.Trim(), StringComparison.OrdinalIgnoreCase);

    /// <summary>The player looks at the event's page.</summary>
    public void NoteLook()
    {
        if (m_currentEvent == null || avatar is not { } record || record.GetTrackedEvent(KNOWN_EVENT) == firstDay)
            return;
        record.SetTrackedEvent(KNOWN_EVENT, firstDay);
        Player.instance!.Save();
    }

    // ---- Missions

    /// <param name="missionName">Of this event.</param>
    /// <param name="currentState">From the avatar's record; none for one that begins now.</param>
    /// <param name="replaced">It comes in place of another.</param>
    public void StartMission(string missionName, MissionStateModel? currentState, bool replaced)
    {
        if (!isRunning || FindActiveMission(missionName) != null || avatar is not { } record)
            return;
        if (m_database?.GetMission(missionName) is not { } data)
        {
            App.Log.Warning($"[EventMissionManager] Could not start mission {missionName} because it does not exist!");
            return;
        }
        var state = currentState;
        if (state == null)
        {
            state = RunningMission.NewState(data, replaced);
            record.eventMissions = Utils.ArrayAdd(record.eventMissions, state);
            Player.instance!.Save();
        }
        var mission = new EventMission(data, state, m_currentEvent!);
        m_activeMissions.Add(mission);
        if (!mission.active)
            return;
        AddToScene(mission);
        if (currentState == null && !data.hideStartMessage)
            PopupManager.Instance?.Show("MissionStartedPopup", null, missionName, false);
    }

    /// <summary>One step on the way to a goal.</summary>
    /// <param name="missionId">The mission's name.</param>
    /// <param name="goalId">The goal's.</param>
    /// <param name="originatingSource">The listener, which goes once a goal is reached for good.</param>
    public void UpdateMissionProgress(string missionId, string goalId, SceneObject originatingSource)
    {
        if (!isRunning || FindGoal(missionId, goalId) is not (var mission, var goal, var wanted))
            return;
        if (mission.meta is { attempts: > 0 } meta && meta.playerAttempts >= meta.attempts)
            App.Log.Warning($"[EventManager] Event mission attempts reached limit ({meta.attempts})");
        else
        {
            if (goal.progress < wanted.target)
                Advance(mission, goal, wanted, originatingSource);
            Player.instance!.Save();
        }
    }

    private void Advance(EventMission mission, GoalModel goal, GoalTargetModel wanted, SceneObject listener)
    {
        goal.progress++;
        if (mission.meta is { attempts: > 0 } meta)
            App.Log.Info($"[EventManager] Event mission {meta.name} attempt {++meta.playerAttempts} of {meta.attempts}");
        OnEventMissionProgress?.Invoke(mission, wanted.guid);
        if (goal.progress < wanted.target)
            return;
        ReportScore(mission);
        if (mission.meta is { scoringType: ScoringType.OneTime })
            CompleteGoal(mission, wanted.guid, listener);
        else
            // It begins anew, as often as one likes.
            foreach (var other in mission.state.goals)
                other.progress = 0;
    }

    private static void ReportScore(EventMission mission)
    {
        if (mission.meta is not { } meta)
            return;
        var score = (int)MathF.Round(meta.scoringType == ScoringType.BestActivityScore
            ? Math.Max(mission.missionScore, ActivityManager.instance?.lastActivityHighScore ?? -1) : meta.value);
        EventAPI.ReportMissionProgress(mission.eventModel.guid ?? "", mission.name, score, null);
        mission.missionScore = meta.scoringType == ScoringType.Cumulative ? mission.missionScore + score : score;
    }

    private void CompleteGoal(EventMission mission, string goalId, SceneObject listener)
    {
        RemoveGoal(mission, goalId, listener);
        OnEventMissionGoalComplete?.Invoke(mission, goalId);
        if (mission.IsMissionComplete())
            CompleteMission(mission);
    }

    /// <summary>Nobody needs to claim it.</summary>
    private void CompleteMission(EventMission mission)
    {
        RemoveMissionListeners(mission);
        AnalyticsManager.Instance?.ReportEvent("event_mission_complete", new()
        {
            ["missionName"] = mission.name, ["storyline"] = (string.IsNullOrEmpty(mission.eventModel.name) ? mission.eventModel.guid : mission.eventModel.name) ?? "", ["missionScore"] = mission.missionScore,
        });
        // One photo, or one letter, may have been meant for something else: who has never heard of the event would wonder.
        var isThanked = !mission.data.hideEndMessage && (mission.data.goals.Length > 1 || avatar?.GetTrackedEvent(KNOWN_EVENT) == firstDay);
        if (isThanked)
            PopupManager.Instance?.Show("MissionEndedPopup", null, mission.name, false);
        Player.instance!.GiveRewards(mission.data.rewards);
        if (!isThanked)
            MissionPopup.ShowRewards();
        MoveOn(mission);
        mission.state.state = MissionStatus.Complete;
        OnEventMissionComplete?.Invoke(mission);
    }

    /// <summary>To the mission that follows, if there is one. Otherwise it stays in the list.</summary>
    private void MoveOn(EventMission mission)
    {
        if (m_database?.GetMission(mission.data.nextMission ?? "") is not { name: { } next })
            return;
        m_activeMissions.Remove(mission);
        if (avatar is { } record && Array.IndexOf(record.eventMissions, mission.state) is >= 0 and var index)
        {
            record.eventMissions = Utils.ArrayRemove(record.eventMissions, index);
            Player.instance!.Save();
            OnMissionRemoved?.Invoke(mission);
        }
        StartMission(next, null, false);
    }
}
