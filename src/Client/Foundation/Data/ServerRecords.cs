using System.Runtime.Serialization;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>A photo or profile picture.</summary>
public sealed class PhotoModel
{
    public enum PictureType
    {
        Photo = 0,
        Profile = 1,
    }

    [JsonProperty("_id")] public string? guid { get; set; }
    [JsonProperty("avatar")] public string owner { get; set; } = "";
    [JsonProperty("type"), JsonConverter(typeof(StringEnumConverter))] public PictureType pictureType { get; set; }

    /// <summary>Web address; the thumbnail lies at the same with "_thumb" behind it.</summary>
    public string url { get; set; } = "";

    public long dateTime { get; set; }

    /// <summary>The place as it travels; empty once it was read.</summary>
    public string? script { get; set; }

    [JsonIgnore] public DateTime createTime { get; set; } = App.Clock.Now;
    [JsonIgnore] public string location { get; set; } = "";
    [JsonIgnore] public string zoneGroup { get; set; } = "";

    /// <summary>The place as it is sent with a new photo.</summary>
    public string WriteScriptData() => ScriptString.Write(writer =>
    {
        XMLHelper.PutChildObject(writer, "location", location);
        XMLHelper.PutChildObject(writer, "zoneGroup", zoneGroup);
    });

    [OnDeserialized]
    private void ReadScriptData(StreamingContext context)
    {
        createTime = Utils.DateTimeFromEpochMiliseconds(dateTime);
        script = ScriptString.Read(script, $"PhotoModel({guid})", root =>
        {
            location = XMLHelper.GetChildString(root, "location", "")!;
            zoneGroup = XMLHelper.GetChildString(root, "zoneGroup", "")!;
        });
    }
}

public sealed class MailMessageModel
{
    [JsonProperty("_id")] public string? guid { get; set; }

    /// <summary>Avatar guids of sender and recipient.</summary>
    public string? from { get; set; }
    public string? to { get; set; }

    public string? body { get; set; }
    public bool read { get; set; }
    public long dateTime { get; set; }
    [JsonIgnore] public DateTime timeStamp { get; set; } = App.Clock.UtcNow;

    public override string ToString() => $"message guid: {guid}, from: {from} ,to: {to}, body: {body}, read: {read}";

    [OnDeserialized]
    private void ParseTime(StreamingContext context) => timeStamp = Utils.DateTimeFromEpochMiliseconds(dateTime);
}

/// <summary>One of the game servers between which players are spread.</summary>
public sealed class RealmModel
{
    public string? id { get; set; }
    public string? name { get; set; }
    public int maxNumPlayers { get; set; }
    public int numPlayers { get; set; }
    public string? cluster { get; set; }
    public string? ip { get; set; }
    public int port { get; set; }

    /// <summary>The count to show, never above the capacity.</summary>
    [JsonIgnore] public int currentPlayers => Math.Min(numPlayers, maxNumPlayers);
}

/// <summary>How much a room is liked.</summary>
public sealed class LikeStatusModel
{
    public string? owner { get; set; }
    public string? category { get; set; }
    public string? guid { get; set; }
    public int likes { get; set; }

    /// <summary>The player liked it already.</summary>
    public bool liked { get; set; }
}

/// <summary>A word list of the chat filter.</summary>
public sealed class DictionaryModel
{
    public string? id { get; set; }
    public string[]? words { get; set; }
}

/// <summary>One row of a leaderboard.</summary>
public sealed class GameScore
{
    [JsonProperty("avatar")] public string owner { get; set; } = "";
    public int rank { get; set; }
    public int score { get; set; }
    public long time { get; set; }
    [JsonIgnore] public DateTime createTime { get; set; }

    [OnDeserialized]
    private void ParseTime(StreamingContext context) => createTime = Utils.DateTimeFromEpochMiliseconds(time);
}

/// <summary>The player's place on one leaderboard.</summary>
public sealed class LeaderboardStatus
{
    public string? leaderboard { get; set; }
    public int rank { get; set; }
    public int score { get; set; }
}

/// <summary>Whether the player may talk and play.</summary>
public sealed class ModerationModel
{
    public enum EffectType
    {
        None = 0,
        Silenced = 1,
        Banned = 2,
    }

    [JsonConverter(typeof(StringEnumConverter))] public EffectType type { get; set; }
    public long expireTime { get; set; }
    [JsonIgnore] public DateTime expires { get; set; }

    [OnDeserialized]
    private void ParseTime(StreamingContext context) => expires = Utils.DateTimeFromEpochMiliseconds(expireTime);
}
