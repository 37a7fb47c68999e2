/*
 * Loads the list of achievements, restores the player's progress and pays out claims. Loading
 * walks through the states one step a frame: request the list, parse it, read the record, become
 * active. An achievement moves from m_achievements (locked) to m_active (begun, or complete and
 * unclaimed) to m_claimed, and stands in one of the three at a time. Once active, OnLateStep lets
 * the goals count and saves what changed, while Claim moves a complete achievement on and begins
 * those that waited for it.
 */
using System.Xml;
using Newtonsoft.Json;
using NotificationID = Nuvra.Client.Startup.NotificationsManager.NotificationID;

namespace Nuvra.Client.Goals;

/// <summary>Counts what players achieve, and pays for it. What is reached and claimed is kept in the avatar's record.</summary>
public class AchievementManager : ManagerBase<AchievementManager>
{
    /// <summary>
    /// SetState does the work of a state as it is entered; OnFrameStep only decides when to go on
    /// to the next.
    /// </summary>
    public enum State
    {
        Inactive = 0,
        LoadConfig = 1,
        ParseConfig = 2,
        LoadState = 3,
        Active = 4,
    }

    public static readonly IReadOnlyDictionary<Achievement.Category, Color> CATEGORY_COLORS = new Dictionary<Achievement.Category, Color>
    {
        [Achievement.Category.General] = Color.FromBytes(190, 106, 255),
        [Achievement.Category.Social] = Color.FromBytes(126, 196, 48),
        [Achievement.Category.Activity] = Color.FromBytes(5, 141, 227),
        [Achievement.Category.Shopping] = Color.FromBytes(188, 54, 1),
        [Achievement.Category.Rooms] = Color.FromBytes(215, 33, 33),
        [Achievement.Category.Emoticons] = Color.FromBytes(218, 66, 144),
    };

    public static readonly Color COMPLETED_HEADER_COLOR = Color.FromBytes(255, 244, 51);
    public static readonly Color COMPLETED_BODY_COLOR = Color.FromBytes(255, 208, 28);

    /// <summary>Not begun: others must be claimed first.</summary>
    private readonly List<Achievement> m_achievements = [];

    /// <summary>Complete ones, too, until they are claimed.</summary>
    private readonly List<Achievement> m_active = [];
    private readonly List<Achievement> m_claimed = [];
    private AssetRequest? m_assetRequest;
    private State m_state;

    /// <summary>
    /// These events are static and Clear does not empty them, so a listener stays until it
    /// unsubscribes. This one is raised for achievements that UpdateActiveAchievements begins, not
    /// for those restored from the record.
    /// </summary>
    public static event Action<Achievement>? OnAchievementStarted;
    public static event Action<Achievement>? OnAchievementProgress;
    public static event Action<Achievement>? OnAchievementComplete;
    public static event Action<Achievement>? OnAchievementClaimed;

    /// <summary>Whoever shows the achievements has to show them anew.</summary>
    public bool isDirty { get; private set; }

    public IReadOnlyList<Achievement> ActiveAchievements => m_active;
    public IReadOnlyList<Achievement> ClaimedAchievements => m_claimed;

    private static AvatarModel? avatar => Player.instance?.avatar?.data;

    public void Undirtify() => isDirty = false;

    // ---- Life

    protected override void OnInit()
    {
        Clear();
        // Rows made earlier show Achievement objects that are no longer in the lists, so the tab
        // must make them anew.
        isDirty = true;
        SetState(State.LoadConfig);
    }

    protected override void OnDestroyed()
    {
        Clear();
        base.OnDestroyed();
    }

    /// <summary>Ends the session's achievements; the next login loads everything anew.</summary>
    public void Teardown()
    {
        Clear();
        m_initialized = false;
        m_assetRequest = null;
        SetState(State.Inactive);
    }

    private void Clear()
    {
        // Goals subscribe to static events. Without Stop, those of an ended session would stay
        // alive and go on counting. Stopping one that never started does no harm, since removing
        // an absent handler does nothing.
        foreach (var achievement in m_active)
            achievement.Stop();
        m_achievements.Clear();
        m_active.Clear();
        m_claimed.Clear();
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.LoadConfig:
                // One locale has the package without a suffix; the others add their own in lower
                // case, so en_US asks for achivements_en_us. The spelling is part of the package's
                // name.
                var package = Game.instance?.GetLocale() == "he_IL" ? "achivements" : $"achivements_{Game.instance?.GetLocale(toLowerCase: true)}";
                App.Log.Info($"[AchivementsManager] Requesting config from: {package}:achivements-config");
                m_assetRequest = PackageManager.instance!.GetAsset($"{package}:achivements-config");
                break;
            case State.ParseConfig:
                App.Log.Info("[AchivementsManager] Parsing config...");
                ParseConfig();
                break;
            case State.LoadState:
                App.Log.Info("[AchivementsManager] Lading player state...");
                LoadState();
                break;
            case State.Active:
                App.Log.Info("[AchivementsManager] Completing init...");
                UpdateActiveAchievements();
                SetReady();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            // Only this step has to wait. The work of ParseConfig and LoadState was done on entry,
            // so they move on in the next frame; Inactive and Active stay as they are.
            case State.LoadConfig when m_assetRequest!.isComplete:
                SetState(State.ParseConfig);
                break;
            case State.ParseConfig:
                SetState(State.LoadState);
                break;
            case State.LoadState:
                SetState(State.Active);
                break;
        }
    }

    /// <summary>Without a list there is nothing to achieve, and nothing is saved: the record keeps what it has.</summary>
    private void ParseConfig()
    {
        if (m_assetRequest!.result is not TextAsset text)
            return;
        try
        {
            // Read finishes before anything is added, so a list that fails to parse leaves
            // m_achievements empty rather than half filled. Loading still goes on to Active.
            m_achievements.AddRange(Read(text));
        }
        catch (Exception fault) when (fault is JsonException or XmlException)
        {
            App.Log.Error($"[AchivementsManager] Could not read the achievements ({fault.Message})");
        }
        foreach (var reward in m_achievements.SelectMany(static achievement => achievement.rewards))
            reward.Init();
    }

    /// <summary>Reads a list of achievements. It may stand within an XML element: there the packer puts the texts of each language into it.</summary>
    public static Achievement[] Read(TextAsset text)
    {
        var list = text.Text.TrimStart().StartsWith('<') ? XMLHelper.LoadFromTextAsset(text)!.Root!.Value : text.Text;
        var achievements = list.AsModel<Achievement[]>(new AchivementConditionConverter()) ?? [];
        // Each state is stamped with where it belongs: the third goal of an achievement gets index
        // 2. Achievement.SetState finds the goal again by id and index, and the state converter
        // picks the class by type, so a state saved without these could not be restored.
        foreach (var achievement in achievements)
            for (var i = 0; i < achievement.goals.Length; i++)
                (achievement.goals[i].state.id, achievement.goals[i].state.type, achievement.goals[i].state.index) = (achievement.id, achievement.goals[i].TYPE, i);
        return achievements;
    }

    // ---- The player's record

    private void LoadState()
    {
        if (avatar is not { } record)
            return;
        // Claimed ones leave m_achievements first. FindLocked then no longer finds them, so a
        // leftover count or a repeated id cannot bring them back as active.
        foreach (var id in record.completedAchievements)
            if (FindLocked(id) is { } achievement)
            {
                achievement.claimed = true;
                m_claimed.Add(achievement);
                m_achievements.Remove(achievement);
            }
        // Achievements are gathered here and moved only afterwards. With two goals there are two
        // entries of the same id; moving the achievement at the first would make FindLocked miss
        // the second, and that goal would lose its count.
        var found = new List<Achievement>();
        foreach (var entry in record.achievementState ?? [])
            if (entry != null && FindLocked(entry.id) is { } achievement)
            {
                achievement.SetState(entry);
                if (!found.Contains(achievement))
                    found.Add(achievement);
            }
        foreach (var achievement in found)
        {
            m_active.Add(achievement);
            m_achievements.Remove(achievement);
            // Start comes after the counts are restored, because some goals compare them with what
            // the player already owns. Complete ones need no listening and just wait for Claim.
            if (!achievement.IsComplete())
                achievement.Start();
        }
    }

    private Achievement? FindLocked(string? id) => m_achievements.FindLast(achievement => achievement.id == id);

    /// <summary>During a game the record is not sent; the next save carries it.</summary>
    private void SaveState()
    {
        if (avatar is not { } record)
            return;
        // Both lists are written whole from m_active and m_claimed, so an achievement must be
        // moved between them before this is called.
        record.achievementState = [.. m_active.SelectMany(static achievement => achievement.GetState())];
        record.completedAchievements = [.. m_claimed.Select(static achievement => achievement.id)];
        if (ActivityManager.instance is { inActivity: false })
            Player.instance!.Save();
    }

    // ---- Counting and claiming

    /// <summary>Begins those for which nothing else is missing.</summary>
    private void UpdateActiveAchievements()
    {
        // Runs backwards because entries are removed on the way. One pass is enough: only claimed
        // achievements open others, and none is claimed here. If B needs A and C needs B, claiming
        // A begins B alone.
        for (var i = m_achievements.Count - 1; i >= 0; i--)
        {
            var achievement = m_achievements[i];
            if (!achievement.PrerequisitesMet(m_claimed))
                continue;
            m_achievements.RemoveAt(i);
            m_active.Add(achievement);
            achievement.Start();
            // At login this runs before SetReady, so what begins then is not reported as newly
            // unlocked.
            if (initialized)
                Report("achievement_Unlocked", achievement);
            OnAchievementStarted?.Invoke(achievement);
        }
    }

    protected override void OnLateStep()
    {
        if (m_state != State.Active)
            return;
        // Runs backwards so that a handler may claim the current achievement: its removal shifts
        // only those already visited, and newly begun ones are added behind them.
        for (var i = m_active.Count - 1; i >= 0; i--)
        {
            var achievement = m_active[i];
            // Complete ones remain in m_active until claimed. Skipping them keeps Complete from
            // running again every frame.
            if (achievement.IsComplete())
                continue;
            var changed = achievement.Update();
            if (achievement.IsComplete())
                Complete(achievement);
            else if (changed)
            {
                isDirty = true;
                SaveState();
                OnAchievementProgress?.Invoke(achievement);
            }
        }
    }

    private void Complete(Achievement achievement)
    {
        achievement.Stop();
        SaveState();
        // The reminder stays scheduled until Claim finds nothing left to claim.
        NotificationsManager.Instance?.ScheduleNotification(NotificationID.AchievementUnclaimed);
        Report("achievement_Completed", achievement);
        if (OnAchievementComplete == null)
            return;
        isDirty = true;
        OnAchievementComplete(achievement);
    }

    /// <summary>Pays for a complete achievement.</summary>
    public void Claim(string achievementId)
    {
        // An unknown id, an unfinished achievement or one already claimed ends here. Since a
        // claimed one has left m_active, a second call for it pays nothing.
        if (m_active.Find(known => known.id == achievementId) is not { } achievement || !achievement.IsComplete())
            return;
        // One that was complete from the start still listens.
        achievement.Stop();
        achievement.claimed = true;
        m_active.Remove(achievement);
        m_claimed.Add(achievement);
        Player.instance!.GiveRewards(achievement.rewards);
        SaveState();
        if (GetUnclaimedAchievements().Count == 0)
            NotificationsManager.Instance?.CancelScheduledNotification(NotificationID.AchievementUnclaimed);
        Report("achievement_Claimed", achievement);
        OnAchievementClaimed?.Invoke(achievement);
        // Comes after the move to m_claimed, which is what the prerequisites are checked against.
        UpdateActiveAchievements();
    }

    private static void Report(string name, Achievement achievement) =>
        AnalyticsManager.Instance?.ReportEvent(name, new() { ["achievement_id"] = achievement.id, ["category_id"] = achievement.category.ToString() });

    // ---- For screens

    /// <summary>Complete ones first, claimed ones last.</summary>
    public Achievement[] GetAchievementList()
    {
        // The sort is stable, so [A unfinished, B complete, C complete] becomes [B, C, A]. It is
        // copied to an array before m_active is cleared and refilled, so the call reorders the
        // manager's own list.
        Achievement[] sorted = [.. m_active.OrderByDescending(static achievement => achievement.IsComplete())];
        m_active.Clear();
        m_active.AddRange(sorted);
        return [.. m_active, .. m_claimed];
    }

    public List<Achievement> GetUnclaimedAchievements() => m_active.FindAll(static achievement => achievement.IsComplete());
}
