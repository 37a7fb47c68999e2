using System.Numerics;

namespace Nuvra.Client.Goals;

/// <summary>Counts the figures that stand in a place.</summary>
public class ConditionVolumeOccupied : ConditionBase
{
    public enum Operator
    {
        Greater = 0,
        GreaterEqual = 1,
        Equal = 2,
        LessEqual = 3,
        Less = 4,
        NotEqual = 5,
    }

    private readonly List<Collider> m_found = [];
    private PlayerAvatar.EntityType m_entityType;
    private int m_entityCount;
    private Vector3 m_position;
    private float m_radius;
    private Operator m_operator;

    public override string nodeName => "VolumeOccupied";

    protected override List<string> PackData() =>
    [
        StringSerializer.PackEnum(m_entityType), StringSerializer.PackValue(m_entityCount), StringSerializer.PackVector3(m_position), StringSerializer.PackValue(m_radius),
        StringSerializer.PackEnum(m_operator),
    ];

    protected override void UnpackData(string[] fields)
    {
        m_entityType = StringSerializer.UnpackEnum(Field(fields, 0), PlayerAvatar.EntityType.Local);
        m_entityCount = StringSerializer.UnpackInt(Field(fields, 1), 0);
        m_position = StringSerializer.UnpackVector3(Field(fields, 2), Vector3.Zero);
        m_radius = StringSerializer.UnpackFloat(Field(fields, 3), 0);
        m_operator = StringSerializer.UnpackEnum(Field(fields, 4), Operator.Greater);
    }

    public override bool IsMatched()
    {
        var count = Count();
        return m_operator switch
        {
            Operator.Greater => count > m_entityCount,
            Operator.GreaterEqual => count >= m_entityCount,
            Operator.LessEqual => count <= m_entityCount,
            Operator.Less => count < m_entityCount,
            Operator.NotEqual => count != m_entityCount,
            _ => count == m_entityCount,
        };
    }

    private int Count()
    {
        m_found.Clear();
        Stage.Physics.FindInSphere(m_position, m_radius, Layers.Mask(Layers.Avatar), m_found);
        var count = 0;
        foreach (var collider in m_found)
            if (m_entityType switch
            {
                PlayerAvatar.EntityType.Local => collider.Object.Tag == PlayerAvatar.LOCAL_PLAYER_TAG,
                PlayerAvatar.EntityType.Remote => collider.Object.Tag == PlayerAvatar.REMOTE_PLAYER_TAG,
                _ => m_entityType == PlayerAvatar.EntityType.Any,
            })
                count++;
        return count;
    }
}

public class ConditionDebugKey : ConditionBase
{
    private const Key NO_KEY = (Key)(-1);

    private Key m_key = NO_KEY;

    public override string nodeName => "DebugKey";

    protected override List<string> PackData() => [StringSerializer.PackEnum(m_key)];

    protected override void UnpackData(string[] fields) => m_key = StringSerializer.UnpackEnum(Field(fields, 0), NO_KEY);

    public override bool IsMatched() => Stage.Input.WentDown(m_key);
}

public class ConditionInPlayerRoom : ConditionBase
{
    public override string nodeName => "ConditionInPlayerRoom";

    public override bool IsMatched() => ZoneManager.instance is { isPlayerRoom: true } && PlayerRoomManager.instance is { isEditable: true };
}

public class ConditionInFriendRoom : ConditionBase
{
    public override string nodeName => "ConditionInFriendRoom";

    public override bool IsMatched() => ZoneManager.instance is { isPlayerRoom: true } && PlayerRoomManager.instance is { isEditable: false };
}

public class ConditionIsDuringFtue : ConditionBase
{
    private bool m_trueIfPlayerInFtue;

    public override string nodeName => "ConditionIsDuringFtue";

    protected override List<string> PackData() => [StringSerializer.PackValue(m_trueIfPlayerInFtue)];

    protected override void UnpackData(string[] fields) => m_trueIfPlayerInFtue = StringSerializer.UnpackBool(Field(fields, 0), false);

    public override bool IsMatched() => Player.instance?.avatar?.data is { } own && own.GetTrackedEvent("ftue") == 1 == m_trueIfPlayerInFtue;
}

/// <summary>Compares a number with one that the script names.</summary>
public abstract class ComparingCondition : ConditionBase
{
    public enum Operand
    {
        LessThan = 0,
        LessOrEqual = 1,
        Equals = 2,
        GreaterOrEqual = 3,
        GreaterThan = 4,
    }

    /// <returns>Nothing for an operand that does not exist.</returns>
    protected static bool? Compare(float found, Operand operand, float wanted) => operand switch
    {
        Operand.LessThan => found < wanted,
        Operand.LessOrEqual => found <= wanted,
        Operand.Equals => found == wanted,
        Operand.GreaterOrEqual => found >= wanted,
        Operand.GreaterThan => found > wanted,
        _ => null,
    };
}

public class ConditionCompareRank : ComparingCondition
{
    private string m_levelId = "";
    private Operand m_operand;
    private int m_rankToCompare;

    public override string nodeName => "ConditionCompareRank";

    protected override List<string> PackData() => [m_levelId, StringSerializer.PackEnum(m_operand), StringSerializer.PackValue(m_rankToCompare)];

    protected override void UnpackData(string[] fields)
    {
        m_levelId = Field(fields, 0);
        m_operand = StringSerializer.UnpackEnum(Field(fields, 1), Operand.LessThan);
        m_rankToCompare = StringSerializer.UnpackInt(Field(fields, 2), 0);
    }

    public override bool IsMatched() => Player.instance?.avatar?.data is { } own && Compare(own.GetLevelAtZone(m_levelId), m_operand, m_rankToCompare) == true;
}

/// <summary>
/// The result of the last mini-game, which the first condition that takes it uses up. Of several rounds in a row the best one
/// counts: the last may have been left as soon as it began. It waits until the player is back: what follows would be told
/// before a loading screen.
/// </summary>
public class ConditionActivityScore : ConditionBase
{
    private string m_activityId = "";
    private int m_score;

    public override string nodeName => "ActivityScore";

    protected override List<string> PackData() => [m_activityId, StringSerializer.PackValue(m_score)];

    protected override void UnpackData(string[] fields) => (m_activityId, m_score) = (Field(fields, 0), StringSerializer.UnpackInt(Field(fields, 1), 0));

    public override bool IsMatched()
    {
        if (Game.instance is { idle: false } || ActivityManager.instance is not { } games || m_activityId.Length > 0 && m_activityId != games.m_lastActivityId
            || !games.m_lastActivityCache.TryGetValue(ActivityManager.CacheDataType.Score, out var score) || Math.Max(score, games.lastActivityHighScore) < m_score)
            return false;
        games.ClearLastActivity(ActivityManager.CacheDataType.Score);
        return true;
    }
}

/// <summary>Something that a mini-game has reported. Each report is judged once.</summary>
public class ConditionActivityEvent : ComparingCondition
{
    private string m_activityEventId = "";
    private float m_targetValue;
    private Operand m_operand;

    public override string nodeName => "ActivityEvent";

    protected override List<string> PackData() => [m_activityEventId, StringSerializer.PackValue(m_targetValue), StringSerializer.PackEnum(m_operand)];

    protected override void UnpackData(string[] fields)
    {
        (m_activityEventId, m_targetValue) = (Field(fields, 0), StringSerializer.UnpackFloat(Field(fields, 1), 0));
        m_operand = StringSerializer.UnpackEnum(Field(fields, 2), Operand.LessThan);
    }

    public override bool IsMatched()
    {
        if (ActivityManager.instance?.m_eventsManager.GetEvent(m_activityEventId) is not { IsTriggered: true } report)
            return false;
        report.IsTriggered = false;
        return Compare(report.Value, m_operand, m_targetValue) ?? report.Value >= m_targetValue;
    }
}

/// <summary>The record keeps only the day of the month.</summary>
public class ConditionDidNotAnswerDailyRiddle : ConditionBase
{
    public override string nodeName => "DidNotAnswerDailyRiddle";

    public override bool IsMatched() => Player.instance?.avatar?.data is { } own && own.GetTrackedEvent("daily_riddle") != App.Clock.Now.Day;
}

/// <summary>Asks for all friends now and then, and goes by the last count that was finished.</summary>
public class ConditionFriendsOnlineReached : ConditionBase
{
    private const float POLL_INTERVAL = 5;

    private readonly Dictionary<string, AvatarModel> m_friendsList = [];
    private int m_friendsOnlineTarget;
    private float m_intervalTimer;
    private int m_friendsOnline;
    private int m_requestsSent;
    private int m_requestsReceived;

    public override string nodeName => "FriendsOnlineReached";

    protected override List<string> PackData() => [StringSerializer.PackValue(m_friendsOnlineTarget)];

    protected override void UnpackData(string[] fields) => m_friendsOnlineTarget = StringSerializer.UnpackInt(Field(fields, 0), 0);

    public override bool IsMatched()
    {
        m_intervalTimer += Clock.PhysicsStep;
        if (m_intervalTimer >= POLL_INTERVAL && m_requestsReceived == m_requestsSent)
            Poll();
        return m_friendsOnline >= m_friendsOnlineTarget;
    }

    private void Poll()
    {
        m_intervalTimer = 0;
        m_requestsSent = m_requestsReceived = 0;
        m_friendsList.Clear();
        var friends = Player.instance?.avatar?.data?.GetFriends() ?? [];
        if (friends.Length == 0)
            m_friendsOnline = 0;
        // All first: an answer may come at once.
        m_requestsSent = friends.Length;
        foreach (var friend in friends)
            AvatarAPI.GetAvatar(friend, OnFriend);
    }

    private void OnFriend(bool success, AvatarModel? friend)
    {
        if (success && friend is { guid: { } guid })
            m_friendsList.TryAdd(guid, friend);
        if (++m_requestsReceived == m_requestsSent)
            m_friendsOnline = m_friendsList.Values.Count(static known => known.online);
    }
}

/// <summary>
/// Holds once for whoever has been in the place for so many minutes. Counted from the login, the time would mostly be over
/// on the way there, and what follows be told before a loading screen.
/// </summary>
public class ConditionSessionTimeReached : ConditionBase
{
    private int m_sessionTimeToReach;
    private double m_sessionStart;
    private bool m_isMatched;
    private bool m_isOver;

    public override string nodeName => "SessionTimeReached";

    protected override void OnEnabled() => m_sessionStart = App.Clock.RealTime;

    protected override List<string> PackData() => [StringSerializer.PackValue(m_sessionTimeToReach)];

    protected override void UnpackData(string[] fields) => m_sessionTimeToReach = StringSerializer.UnpackInt(Field(fields, 0), 0);

    public override bool IsMatched()
    {
        if (!m_isOver && App.Clock.RealTime - m_sessionStart >= m_sessionTimeToReach * 60)
            m_isMatched = m_isOver = true;
        return m_isMatched;
    }

    public override void OnLateUpdate() => m_isMatched = false;
}
