using Newtonsoft.Json;

namespace Nuvra.Client.Net;

/// <summary>Asks a server for its time, and carries the answer.</summary>
public sealed class NuvraTimeMessage
{
    [JsonProperty] public string type => "time";

    /// <summary>Milliseconds since 1970.</summary>
    [JsonIgnore] public long time { get; private set; }

    [JsonProperty] internal long t { set => time = value; }
}

/// <summary>
/// The server's clock: its last answer plus the real time since then, in whole seconds. It is 0 before the first answer.
/// </summary>
public class NuvraTime : ManagerBase
{
    public enum State
    {
        Uninitialized = 0,
        Ready = 1,
    }

    private const long RESYNC_INTERVAL = 30000;
    private const long ERROR_INTERVAL = 5000;

    private readonly NuvraTimeMessage m_timeRequest = new();
    private long m_syncTimestamp;
    private long m_syncServerTime;
    private long m_currentTimestamp;
    /// <summary>When the last attempt failed, or before the first answer was made.</summary>
    private long m_retryTimestamp;
    private long m_milisecondsFromEpocNow;
    private bool m_timeRequested;
    private long m_interval;
    private State m_state;

    public static NuvraTime? instance { get; private set; }

    public static DateTime nowDateTime => Utils.DateTimeFromEpochMiliseconds(nowMiliseconds);

    /// <summary>The server's time when it was last asked.</summary>
    public static DateTime nowDateTimeServer => Utils.DateTimeFromEpochMiliseconds(instance?.m_syncServerTime ?? 0);

    public static long nowMiliseconds => instance?.m_milisecondsFromEpocNow ?? 0;

    public static float nowSeconds => nowMiliseconds / 1000f;

    protected override void CreateGlobalInstance() => instance = this;

    protected override void OnInit()
    {
        GatewayClient.instance.On("time", OnTime);
        GameClient.instance.On("time", OnTime);
        m_interval = RESYNC_INTERVAL;
        m_state = State.Uninitialized;
        RequestTime();
    }

    protected override void OnDestroyed()
    {
        GatewayClient.instance.Off("time", OnTime);
        GameClient.instance.Off("time", OnTime);
        if (instance == this)
            instance = null;
    }

    public void RequestTime()
    {
        SocketClient client = GameClient.instance.isConnected ? GameClient.instance : GatewayClient.instance;
        m_timeRequested = client.isConnected;
        if (m_timeRequested)
            client.Send(m_timeRequest);
        else
            m_interval = ERROR_INTERVAL;
    }

    protected override void OnFrameStep()
    {
        m_currentTimestamp = (long)App.Clock.RealTime * 1000;
        if (m_state == State.Ready)
        {
            m_milisecondsFromEpocNow = m_syncServerTime + m_currentTimestamp - m_syncTimestamp;
            if (!m_timeRequested && m_currentTimestamp - Math.Max(m_syncTimestamp, m_retryTimestamp) > m_interval)
                RequestTime();
        }
        else if (m_currentTimestamp - m_retryTimestamp > ERROR_INTERVAL)
        {
            // The start waits for the first answer, so a lost question is asked again.
            m_retryTimestamp = m_currentTimestamp;
            RequestTime();
        }
    }

    protected override void OnPaused(bool paused)
    {
        if (!paused && m_state == State.Ready)
            RequestTime();
    }

    public void OnTime(string message)
    {
        m_timeRequested = false;
        try
        {
            ProcessServerTime(message.AsModel<NuvraTimeMessage>()!.time);
            m_interval = RESYNC_INTERVAL;
        }
        catch (JsonException fault)
        {
            App.Log.Warning($"[NuvraTime] Could not get time from time server! (error={fault.Message})");
            m_retryTimestamp = m_currentTimestamp;
            m_interval = ERROR_INTERVAL;
        }
    }

    public void ProcessServerTime(long msFromEpoch)
    {
        m_syncTimestamp = m_currentTimestamp;
        m_syncServerTime = msFromEpoch;
        m_timeRequested = false;
        if (m_state == State.Ready)
            return;
        m_state = State.Ready;
        SetReady();
    }
}
