using Newtonsoft.Json;

namespace Nuvra.Client.Avatar;

/// <summary>Remembers a record as it was last saved and tells which of its sections changed since.</summary>
public sealed class AvatarDeltaSnapshot
{
    private Dictionary<string, string> m_lastState = [];

    /// <summary>Takes the record as saved.</summary>
    public void Initialize(AvatarModel avatar) => m_lastState = CreateSnapshot(avatar);

    /// <summary>Gives the changed sections by name, each as JSON text, and takes the record as saved.</summary>
    public Dictionary<string, string> UpdateAndGetDelta(AvatarModel avatar)
    {
        var now = CreateSnapshot(avatar);
        var delta = new Dictionary<string, string>();
        foreach (var (section, text) in now)
            if (m_lastState.GetValueOrDefault(section) != text)
                delta.Add(section, text);
        m_lastState = now;
        return delta;
    }

    /// <summary>Takes sections as not saved after all. What changed again meanwhile went out later.</summary>
    public void TakeBack(Dictionary<string, string> delta)
    {
        foreach (var (section, text) in delta)
            if (m_lastState.GetValueOrDefault(section) == text)
                m_lastState.Remove(section);
    }

    public static Dictionary<string, string> CreateSnapshot(AvatarModel avatar) => new()
    {
        ["zone"] = Write(avatar.zone),
        ["loginTime"] = Write(avatar.loginTimestamp),
        ["rooms"] = Write(avatar.rooms),
        ["friends"] = Write(avatar.friends),
        ["currencies"] = Write(avatar.currencies),
        ["inventory.room"] = Write(avatar.inventory.room),
        ["inventory.wearable"] = Write(avatar.inventory.wearable),
        ["inventory.emoticons"] = Write(avatar.inventory.emoticons),
        ["inventory.emoticonbar"] = Write(avatar.inventory.emoticonbar),
        ["levels"] = Write(avatar.levels),
        ["trackedEvents"] = Write(avatar.trackedEvents),
        ["dailyRiddle"] = Write(avatar.dailyRiddle),
        ["eventMissions"] = Write(avatar.eventMissions),
        ["missions"] = Write(avatar.missions),
        ["achievementState"] = Write(avatar.achievementState),
        ["completedAchievements"] = Write(avatar.completedAchievements),
    };

    private static string Write(object? section) => JsonConvert.SerializeObject(section);
}
