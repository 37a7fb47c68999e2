/*
 * Holds one entry of the achievement list: its settings as read from JSON, its goals, and whether
 * its reward was claimed. The goals do the counting; this class starts and stops them, adds up
 * their numbers and carries their states to and from the player's record. The manager calls Update
 * once a frame while the achievement is active and not complete.
 */
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Goals;

/// <summary>Something that each avatar can achieve once.</summary>
public sealed class Achievement
{
    /// <summary>
    /// The names are used as well as the numbers: JSON gives the name, the tab finds its toggle by
    /// it, and rows sort by the number.
    /// </summary>
    public enum Category
    {
        General = 0,
        Social = 1,
        Activity = 3,
        Shopping = 5,
        Rooms = 7,
        Emoticons = 11,
    }

    public string id { get; set; } = "";
    public string displayName { get; set; } = "";
    public string description { get; set; } = "";

    /// <summary>Those that must be claimed before this one begins.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public string[] previous { get; set; } = [];
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public RewardModel[] rewards { get; set; } = [];

    /// <summary>All of them must be reached.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public AchievementCondition[] goals { get; set; } = [];
    [JsonConverter(typeof(StringEnumConverter))] public Category category { get; set; }
    [JsonIgnore] public bool claimed { get; set; }

    public void Start()
    {
        foreach (var goal in goals)
            goal.Start();
    }

    public void Stop()
    {
        foreach (var goal in goals)
            goal.Stop();
    }

    /// <summary>Whether a goal has counted.</summary>
    public bool Update()
    {
        var changed = false;
        // There is no early exit, because each goal must take in its frame and have its dirty flag
        // cleared.
        foreach (var goal in goals)
        {
            goal.Update();
            changed |= goal.dirty;
            goal.dirty = false;
        }
        return changed;
    }

    public bool IsComplete()
    {
        foreach (var goal in goals)
            if (!goal.IsComplete())
                return false;
        return true;
    }

    public AchievementState[] GetState() => Array.ConvertAll(goals, static goal => goal.state);

    /// <summary>Goes on from a saved count. One of another kind is from an older list, and the goal begins anew.</summary>
    public void SetState(AchievementState record)
    {
        // The goal takes over the record's own object and counts on in it.
        if (record.id == id && record.index >= 0 && record.index < goals.Length && goals[record.index].state.GetType() == record.GetType())
            goals[record.index].state = record;
    }

    public int GetProgress() => goals.Sum(static goal => goal.Current());

    public int GetMaxProgress() => goals.Sum(static goal => goal.Goal());

    /// <summary>
    /// Goals at 2 of 5 and 1 of 1 give 3 / 6 = 0.5; without goals the result is 1.
    /// </summary>
    public float NormalizedProgress() => GetMaxProgress() is not 0 and var most ? (float)GetProgress() / most : 1;

    public bool PrerequisitesMet(IReadOnlyCollection<Achievement> claimedOnes) => Array.TrueForAll(previous, wanted => claimedOnes.Any(achievement => achievement.id == wanted));
}
