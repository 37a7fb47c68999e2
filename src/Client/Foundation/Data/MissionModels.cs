/*
 * Holds the records for missions, storylines and the player's progress as Newtonsoft.Json reads
 * and writes them. Part of a mission travels inside one string, script: a callback unpacks it into
 * the JsonIgnore properties once the JSON is read, and another packs them again before the JSON is
 * written. The goals in that string are XML nodes, which GoalTargetModel reads and writes. A
 * mission's state keeps its start time both as a number and as a DateTime, with callbacks of its
 * own to convert them. Change the unpacked properties, because the packed forms are rebuilt from
 * them at each serialization.
 */
using System.Runtime.Serialization;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>A task with goals, rewards and what it adds to zones while it runs.</summary>
public sealed class MissionModel
{
    public enum Category
    {
        None, Tutorial, Friendship, Touring, Shopping, Coins, Event, Avatar, Room, Duvimar, Games,
        Custom1, Custom2, Custom3, Custom4, Custom5, Custom6, Custom7, Custom8, Custom9, Custom10, Custom11, Custom12,
    }

    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public string? displayName { get; set; }
    public string? description { get; set; }

    /// <summary>Name of the mission that follows; empty at the storyline's end.</summary>
    public string? nextMission { get; set; }

    public string? storyLine { get; set; }
    /// <summary>
    /// Rewards travel as JSON beside the script. Reading them that way does not call
    /// RewardModel.Init, as its FromXML does, so a reward stays in the Loading state until Init is
    /// called.
    /// </summary>
    public RewardModel[] rewards { get; set; } = [];

    /// <summary>All that follows, as it travels; empty once it was read.</summary>
    public string? script { get; set; }

    /// <summary>
    /// The JsonIgnore properties from here on live in script. A new one needs a line in
    /// UnpackScript and one in PackScript under the same element name, or its value is lost on the
    /// way.
    /// </summary>
    [JsonIgnore] public GoalTargetModel[] goals { get; set; } = [];
    [JsonIgnore] public ZoneLayoutLayer[] layers { get; set; } = [];
    [JsonIgnore] public string longDescription { get; set; } = "";
    [JsonIgnore] public Category category { get; set; }
    [JsonIgnore] public bool expires { get; set; }
    [JsonIgnore] public DateTime expiration { get; set; } = DateTime.UnixEpoch;
    [JsonIgnore] public bool timed { get; set; }

    /// <summary>Time allowed for a timed mission.</summary>
    [JsonIgnore] public TimeSpan duration { get; set; }

    [JsonIgnore] public bool autoClaimMission { get; set; }
    [JsonIgnore] public bool hideStartMessage { get; set; }
    [JsonIgnore] public bool hideEndMessage { get; set; }
    [JsonIgnore] public string startMessageText { get; set; } = "";
    [JsonIgnore] public string endMessageText { get; set; } = "";

    /// <summary>
    /// Runs after the JSON properties are set, so script and name are both there. ScriptString.Read
    /// turns the brackets into tags, adds a root and hands that over; it returns "" on success. If
    /// a section throws, the properties set before it keep their new values, the later ones keep
    /// their defaults, and script keeps its whole text.
    /// </summary>
    [OnDeserialized]
    private void UnpackScript(StreamingContext context) => script = ScriptString.Read(script, $"MissionModel({name})", root =>
    {
        // Without this element the array stays empty, as initialized; the same goes for the
        // layers.
        if (root.Element("goals") is { } goalNodes)
            goals = DataCollection.GetCollection<GoalTargetModel>(goalNodes);
        if (root.Element("layers") is { } layerNodes)
            layers = DataCollection.GetCollection<ZoneLayoutLayer>(layerNodes);
        longDescription = XMLHelper.GetChildString(root, "longDesc", "")!;
        category = XMLHelper.GetChildEnum(root, "category", Category.None);
        expires = XMLHelper.GetChildBool(root, "expires");
        expiration = Utils.DateTimeFromEpochMiliseconds(XMLHelper.GetChildLong(root, "expiration"));
        timed = XMLHelper.GetChildBool(root, "timed");
        // Whole milliseconds: 90000 gives one minute and a half.
        duration = TimeSpan.FromMilliseconds(XMLHelper.GetChildInt(root, "duration"));
        startMessageText = XMLHelper.GetChildString(root, "startMessageText", "")!;
        endMessageText = XMLHelper.GetChildString(root, "endMessageText", "")!;
        hideStartMessage = XMLHelper.GetChildBool(root, "hideStart");
        hideEndMessage = XMLHelper.GetChildBool(root, "hideEnd");
        autoClaimMission = XMLHelper.GetChildBool(root, "autoClaim");
    });

    /// <summary>
    /// Runs before the properties are written, so the JSON carries the new script, whatever stood
    /// there before. Sections are found by name on reading, so their order here is free, but each
    /// name must match UnpackScript, such as "hideStart" for hideStartMessage.
    /// </summary>
    [OnSerializing]
    private void PackScript(StreamingContext context) => script = ScriptString.Write(writer =>
    {
        DataCollection.PutCollection(writer, "goals", "goal", goals);
        DataCollection.PutCollection(writer, "layers", "layer", layers);
        XMLHelper.PutChildObject(writer, "longDesc", longDescription);
        XMLHelper.PutChildEnum(writer, "category", category);
        XMLHelper.PutChildObject(writer, "expires", expires);
        XMLHelper.PutChildObject(writer, "expiration", Utils.MilisecondsEpochFromDateTime(expiration));
        XMLHelper.PutChildObject(writer, "timed", timed);
        XMLHelper.PutChildObject(writer, "duration", duration.TotalMilliseconds);
        XMLHelper.PutChildObject(writer, "hideStart", hideStartMessage);
        XMLHelper.PutChildObject(writer, "hideEnd", hideEndMessage);
        XMLHelper.PutChildObject(writer, "startMessageText", startMessageText);
        XMLHelper.PutChildObject(writer, "endMessageText", endMessageText);
        XMLHelper.PutChildObject(writer, "autoClaim", autoClaimMission);
    });
}

/// <summary>What a mission asks for: so many events of a name.</summary>
public sealed class GoalTargetModel : DataModel
{
    public string guid { get; set; } = "";
    public int target { get; set; }
    public string progressEvent { get; set; } = "";

    public override string defaultNodeName => "goaltarget";

    /// <summary>
    /// The event's element is called "progEvent", not progressEvent; WriteXML must use the same
    /// short name.
    /// </summary>
    public override void FromXML(XElement node)
    {
        guid = XMLHelper.GetChildString(node, "guid", "")!;
        target = XMLHelper.GetChildInt(node, "target");
        progressEvent = XMLHelper.GetChildString(node, "progEvent", "")!;
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildObject(writer, "guid", guid);
        XMLHelper.PutChildObject(writer, "target", target);
        XMLHelper.PutChildObject(writer, "progEvent", progressEvent);
    }
}

/// <summary>
/// A plain JSON record without a script or callbacks; guid alone has another name there, "_id".
/// </summary>
public sealed class StorylineModel
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public string? displayName { get; set; }
    public string? firstMission { get; set; }

    /// <summary>A pool of daily missions.</summary>
    public bool daily { get; set; }

    /// <summary>The player's level from which it is there.</summary>
    public int level { get; set; }

    public string? zoneGroup { get; set; }
}

/// <summary>How far the player is with a mission.</summary>
public sealed class MissionStateModel
{
    public enum MissionStatus
    {
        Active = 0,
        Complete = 1,
        Claimed = 2,
    }

    public string? guid { get; set; }
    /// <summary>
    /// Travels as the name, such as "Complete", so renaming a member changes the JSON.
    /// </summary>
    [JsonConverter(typeof(StringEnumConverter))] public MissionStatus state { get; set; }

    /// <summary>The player swapped this daily mission for another.</summary>
    public bool replaced { get; set; }

    public GoalModel[] goals { get; set; } = [];
    public float score { get; set; }
    /// <summary>
    /// Start time as it travels. Set startTime instead, because EncodeTimes overwrites this number
    /// from it before each write.
    /// </summary>
    [JsonProperty("startTime")] public long startTimestamp { get; set; }
    [JsonIgnore] public DateTime startTime { get; set; }

    [OnDeserialized]
    private void ParseTime(StreamingContext context) => startTime = Utils.DateTimeFromEpochMiliseconds(startTimestamp);

    [OnSerializing]
    private void EncodeTimes(StreamingContext context) => startTimestamp = Utils.MilisecondsEpochFromDateTime(startTime);
}

/// <summary>
/// Holds the count reached. The count needed is GoalTargetModel.target, which travels in the
/// mission's script.
/// </summary>
public sealed class GoalModel
{
    public string? guid { get; set; }
    public int progress { get; set; }
}
