namespace Nuvra.Client.Goals;

/// <summary>All missions that the server knows, with their storylines.</summary>
public sealed class MissionDatabase
{
    public enum State
    {
        LoadingData = 0,
        BuildingRelations = 1,
        Ready = 2,
    }

    private const int MAXIMUM_REQUESTS = 3;
    private const string FAILURE = "[MissionDatabase] Could not load data!";

    private readonly Dictionary<string, StorylineModel> m_storylines = [];
    private readonly Dictionary<string, MissionModel> m_storylineMissions = [];
    private readonly Dictionary<string, MissionModel> m_allMissions = [];
    private readonly Dictionary<string, List<MissionModel>> m_storylineToMissions = [];
    private State m_state;
    private int m_requestCounter;

    public MissionDatabase() => LoadData();

    /// <summary>Those of storylines.</summary>
    public IReadOnlyDictionary<string, MissionModel> missions => m_storylineMissions;

    /// <summary>Those of timed events, too.</summary>
    public IReadOnlyDictionary<string, MissionModel> unfilteredMissions => m_allMissions;

    public bool ready => m_state == State.Ready;

    public StorylineModel? GetStoryline(string name) => m_storylines.GetValueOrDefault(name);

    public MissionModel? GetMission(string name) => m_storylineMissions.GetValueOrDefault(name);

    /// <summary>The missions for exactly the avatar's level.</summary>
    public IEnumerable<MissionModel> GetAvailableGlobalsForAvatar(AvatarModel avatar)
    {
        var level = avatar.GetLevelAtZone(AvatarModel.GENERAL_LEVEL);
        return FindMissions(storyline => !storyline.daily && storyline.level != 0 && storyline.level == level);
    }

    /// <summary>The missions of the levels below, from the lowest on.</summary>
    public IEnumerable<MissionModel> GetEarlierGlobalsForAvatar(AvatarModel avatar)
    {
        var level = avatar.GetLevelAtZone(AvatarModel.GENERAL_LEVEL);
        return FindMissions(storyline => !storyline.daily && storyline.level != 0 && storyline.level < level).OrderBy(mission => m_storylines[mission.storyLine!].level);
    }

    /// <summary>The daily missions for the avatar's rank.</summary>
    public MissionModel[] GetAvailableDailies(AvatarModel avatar)
    {
        var rank = PlayerLevelManager.instance?.GetSegement(avatar.GetLevelAtZone(AvatarModel.GENERAL_LEVEL));
        return [.. FindMissions(storyline => storyline.daily && storyline.level == rank)];
    }

    private IEnumerable<MissionModel> FindMissions(Func<StorylineModel, bool> isMeant) =>
        m_storylines.Where(entry => isMeant(entry.Value)).SelectMany(entry => m_storylineToMissions[entry.Key]);

    private void LoadData()
    {
        m_state = State.LoadingData;
        m_requestCounter++;
        MissionAPI.GetMissionData(OnData);
    }

    private void OnData(bool success, MissionModel[]? missions, StorylineModel[]? storylines)
    {
        if (success)
        {
            Fill(missions ?? [], storylines ?? []);
            return;
        }
        App.Log.Warning(FAILURE);
        if (m_requestCounter <= MAXIMUM_REQUESTS)
            LoadData();
        else
            PopupManager.Instance?.ShowDisconnectPopup(FAILURE);
    }

    private void Fill(MissionModel[] missions, StorylineModel[] storylines)
    {
        foreach (var storyline in storylines)
            if (m_storylines.TryAdd(storyline.name ?? "", storyline))
                m_storylineToMissions.Add(storyline.name ?? "", []);
            else
                App.Log.Warning($"[MissionDatabase] Duplicate storyline name encountered - {storyline.name}");
        App.Log.Info($"[MissionDatabase] Loaded {m_storylines.Count} storylines!");
        foreach (var mission in missions)
        {
            if (m_storylines.ContainsKey(mission.storyLine ?? ""))
                m_storylineMissions.TryAdd(mission.name ?? "", mission);
            m_allMissions.TryAdd(mission.name ?? "", mission);
        }
        m_state = State.BuildingRelations;
        foreach (var mission in m_storylineMissions.Values)
            m_storylineToMissions[mission.storyLine!].Add(mission);
        m_state = State.Ready;
    }
}
