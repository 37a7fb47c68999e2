using Newtonsoft.Json;

namespace Nuvra.Client.Net;

/// <summary>Asks a server for its time, and carries the answer.</summary>
public sealed class NuvraTimeMessage
{
    [JsonProperty] public string type => "time";

    /// <summary>Milliseconds since 1970.</summary>
    [JsonIgnore] public long time { get; private set; }

    [JsonProperty(Required = Required.Always)] internal long t { set => time = value; }
}

/// <summary>
/// The server's clock: its last answer plus the real time since then, in whole seconds. It is 0 before the first answer.
/// </summary>
public class NuvraTime : ManagerBase<NuvraTime>
{
    public enum State
    {
        Uninitialized = 0,
        Ready = 1,
    }

    private const long RESYNC_INTERVAL = 30000;

    /// <summary>A question without a good answer is asked again after so long.</summary>
    private const long ERROR_INTERVAL = 5000;

    /// <summary>What lies further ahead than this was noted while the server's clock was wrong.</summary>
    public static readonly TimeSpan LONGEST_SLIP = TimeSpan.FromMinutes(1);

    private readonly NuvraTimeMessage m_timeRequest = new();
    private long m_syncTimestamp;
    private long m_syncServerTime;
    private long m_requestTimestamp;
    private long m_latest;
    private State m_state;

    public static DateTime nowDateTime => Utils.DateTimeFromEpochMiliseconds(nowMiliseconds);

    /// <summary>The server's time when it was last asked.</summary>
    public static DateTime nowDateTimeServer => Utils.DateTimeFromEpochMiliseconds(instance?.m_syncServerTime ?? 0);

    /// <summary>The same, but never earlier than it was told before: what is left of something must not grow.</summary>
    public static DateTime steadyNow
    {
        get
        {
            if (instance is not { } time)
                return Utils.DateTimeFromEpochMiliseconds(0);
            time.m_latest = Math.Max(time.m_latest, nowMiliseconds);
            return Utils.DateTimeFromEpochMiliseconds(time.m_latest);
        }
    }

    /// <summary>The same in seconds since 1970, as the player's record keeps when something began. Read it without a sign: from 2038 on it needs all bits.</summary>
    public static int steadySeconds => (int)(uint)Math.Round((steadyNow - DateTime.UnixEpoch).TotalSeconds);

    public static long nowMiliseconds =>
        instance is { m_state: State.Ready } time ? time.m_syncServerTime + currentTimestamp - time.m_syncTimestamp : 0;

    public static float nowSeconds => nowMiliseconds / 1000f;

    /// <summary>Real time since the start: whole seconds, in milliseconds.</summary>
    private static long currentTimestamp => (long)App.Clock.RealTime * 1000;

    protected override void OnInit()
    {
        GatewayClient.instance.On("time", OnTime);
        GameClient.instance.On("time", OnTime);
        // Real time may have stood still while the computer slept, and the day may be another.
        GameClient.OnConnected += RequestTime;
        RequestTime();
    }

    protected override void OnDestroyed()
    {
        GatewayClient.instance.Off("time", OnTime);
        GameClient.instance.Off("time", OnTime);
        GameClient.OnConnected -= RequestTime;
        base.OnDestroyed();
    }

    public void RequestTime()
    {
        SocketClient client = GameClient.instance.isConnected ? GameClient.instance : GatewayClient.instance;
        if (!client.isConnected)
            return;
        client.Send(m_timeRequest);
        m_requestTimestamp = currentTimestamp;
    }

    protected override void OnFrameStep()
    {
        // An answer may be lost with its connection. Asking must go on: a client that says nothing at all is sent away.
        var isDue = m_state == State.Uninitialized || currentTimestamp - m_syncTimestamp > RESYNC_INTERVAL;
        if (isDue && currentTimestamp - m_requestTimestamp > ERROR_INTERVAL)
            RequestTime();
    }

    protected override void OnPaused(bool paused)
    {
        if (!paused && m_state == State.Ready)
            RequestTime();
    }

    public void OnTime(string message)
    {
        try
        {
            ProcessServerTime(message.AsModel<NuvraTimeMessage>()!.time);
        }
        catch (JsonException fault)
        {
            App.Log.Warning($"[NuvraTime] Could not get time from time server! (error={fault.Message})");
        }
    }

    public void ProcessServerTime(long msFromEpoch)
    {
        m_syncTimestamp = currentTimestamp;
        m_syncServerTime = msFromEpoch;
        m_state = State.Ready;
        SetReady();
    }
}
