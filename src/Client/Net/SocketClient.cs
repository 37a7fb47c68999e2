using Newtonsoft.Json;
using Nuvra.Protocol;

namespace Nuvra.Client.Net;

/// <summary>
/// What the connections to the gateway and to a game server have in common: connecting with a greeting and an end to
/// waiting, requests with their answers, messages that the server sends unasked, and closing.
/// </summary>
public abstract class SocketClient
{
    public const string PROTOCOL = "ws://";
    public const double CONNECT_TIMEOUT_DURATION = 10000;
    public const float TIMEOUT_DURATION = 20;
    public const double CHECK_TIMEOUT_INTERVAL = 1000;
    public const int ERR_DISCONNECTED = -1;
    public const int ERR_TIMEOUT = -2;

    private static readonly EventResponseConverter RESPONSE_CONVERTER = new();

    /// <summary>A request without an answer yet.</summary>
    private sealed record RequestHandlerPair(double startTime, EventRequest request, ResponseHandler handler);

    private readonly Dictionary<int, RequestHandlerPair> m_responseMap = [];
    private readonly Dictionary<string, List<Action<string>>> m_customRouter = [];
    private readonly string m_name;
    private int m_reqIndex;
    private bool m_connecting;
    private ISocket? m_ws;
    private IDisposable? m_connectTimer;
    private IDisposable? m_timeoutTimer;

    protected SocketClient(int firstRequestId)
    {
        m_name = GetType().Name;
        m_reqIndex = firstRequestId;
        MainThreadProxy.Prepare();
    }

    /// <summary>The server has greeted and the connection is open.</summary>
    public bool isConnected => m_ws is { IsOpen: true } && !m_connecting;

    protected static double now => App.Clock.RealTime;

    // ---- Connecting

    protected void Connect(string address, Dictionary<string, string> headers)
    {
        if (m_connecting || m_ws is { IsOpen: true })
            return;
        var socket = App.platform.Sockets.Create(address, headers);
        m_connectTimer = App.platform.Timers.Start(TimeSpan.FromMilliseconds(CONNECT_TIMEOUT_DURATION), repeat: false, () =>
            MainThreadProxy.ExecuteOnMainThread(() => OnConnectTimeout(socket)));
        socket.Opened += OnOpened;
        socket.Closed += OnClosed;
        socket.TextReceived += OnText;
        socket.BytesReceived += OnBytesReceived;
        m_ws = socket;
        m_connecting = true;
        socket.Open();
    }

    protected virtual void OnOpened() { }

    /// <summary>Takes what the server says of itself.</summary>
    protected virtual void OnGreeting(ConnectAcceptModel greeting) { }

    protected abstract void RaiseConnected();

    private void OnConnectTimeout(ISocket socket)
    {
        // The greeting may have come while this waited its turn.
        if (m_connecting && m_ws == socket)
            CloseNow(CloseCode.ConnectTimeout, "Connect timeout");
    }

    private void OnAccepted(string text)
    {
        OnGreeting(text.AsModel<ConnectAcceptModel>()!);
        m_connectTimer?.Dispose();
        m_connectTimer = null;
        m_timeoutTimer = App.platform.Timers.Start(TimeSpan.FromMilliseconds(CHECK_TIMEOUT_INTERVAL), repeat: true, () =>
            MainThreadProxy.ExecuteOnMainThread(CheckTimeouts));
        m_connecting = false;
        RaiseConnected();
    }

    // ---- Closing

    /// <summary>Closes the socket and reports it at once.</summary>
    protected void CloseNow(int code, string reason)
    {
        // One that is still connecting must not open later, when nobody listens to it any more.
        m_ws?.Close(code, reason);
        OnClosed(code, reason);
    }

    protected abstract void RaiseConnectError(int code, string message);

    /// <summary>Tells of the end of a connection that stood.</summary>
    protected abstract void RaiseDisconnected(int code, string message);

    /// <summary>Whether requests hear of the end before the listeners of the connection do.</summary>
    protected abstract bool failsRequestsFirst { get; }

    private void OnClosed(int code, string message)
    {
        if (m_ws != null)
        {
            m_ws.Opened -= OnOpened;
            m_ws.Closed -= OnClosed;
            m_ws.TextReceived -= OnText;
            m_ws.BytesReceived -= OnBytesReceived;
            m_ws = null;
        }
        m_connectTimer?.Dispose();
        m_connectTimer = null;
        m_timeoutTimer?.Dispose();
        m_timeoutTimer = null;

        if (failsRequestsFirst)
            FailRequests();
        if (m_connecting)
        {
            App.Log.Warning($"[{m_name}] ConnectClose: {code} - {message} ");
            m_connecting = false;
            Guard(() => RaiseConnectError(code, message));
        }
        else
            Guard(() => RaiseDisconnected(code, message));
        if (!failsRequestsFirst)
            FailRequests();
    }

    protected virtual void FailRequests() => Answer(TakeRequests(static _ => true), "CLOSED");

    // ---- Requests

    /// <summary>Sends a request; the handler gets the answer, or an error at once while there is no connection.</summary>
    public int SendRequest(EventRequest request, ResponseHandler? handler = null)
    {
        request.reqId = m_reqIndex++;
        if (isConnected)
        {
            if (handler != null)
                m_responseMap[request.reqId] = new RequestHandlerPair(now, request, handler);
            m_ws!.Send(request.AsJSON());
        }
        else
            handler?.Invoke(request, null, ErrorResponse.Make(request.reqId, ERR_DISCONNECTED, "NOT CONNECTED"));
        return request.reqId;
    }

    /// <summary>Ends requests that have waited too long.</summary>
    protected virtual void CheckTimeouts() => Answer(TakeRequests(static pair => now > pair.startTime + TIMEOUT_DURATION), "TIMEOUT");

    private List<RequestHandlerPair> TakeRequests(Func<RequestHandlerPair, bool> which)
    {
        var taken = m_responseMap.Values.Where(which).ToList();
        foreach (var pair in taken)
            m_responseMap.Remove(pair.request.reqId);
        return taken;
    }

    private void Answer(List<RequestHandlerPair> requests, string message)
    {
        foreach (var pair in requests)
            Guard(() => pair.handler(pair.request, null, ErrorResponse.Make(pair.request.reqId, ERR_TIMEOUT, message)));
    }

    private void OnAnswer(Response response, string text)
    {
        if (!m_responseMap.Remove(response.reqId, out var pair))
            return;
        EventResponse? answer = null;
        ErrorResponse? error = null;
        try
        {
            if (response.type == "eventResponse")
                answer = text.AsModel<EventResponse>(RESPONSE_CONVERTER);
            else
                error = text.AsModel<ErrorResponse>();
        }
        catch (JsonException fault)
        {
            error = ErrorResponse.Make(response.reqId, 0, $"The answer cannot be read: {fault.Message}");
        }
        pair.handler(pair.request, answer, error);
    }

    // ---- Other messages

    /// <summary>Sends a record if there is a connection.</summary>
    public void Send(object message)
    {
        if (isConnected)
            m_ws!.Send(message.AsJSON());
    }

    protected void SendBytes(byte[] bytes) => m_ws!.Send(bytes);

    /// <summary>Listens to messages of a type that the server sends unasked.</summary>
    public void On(string type, Action<string> callback)
    {
        if (!m_customRouter.TryGetValue(type, out var callbacks))
            m_customRouter[type] = callbacks = [];
        callbacks.Add(callback);
    }

    public void Off(string type, Action<string> callback)
    {
        if (m_customRouter.TryGetValue(type, out var callbacks) && callbacks.Remove(callback) && callbacks.Count == 0)
            m_customRouter.Remove(type);
    }

    /// <summary>Takes a message of a type that the derived client knows.</summary>
    protected virtual bool TakeMessage(string type, string text) => false;

    protected virtual void OnBytes(byte[] bytes) { }

    private void OnBytesReceived(byte[] bytes) => Guard(() => OnBytes(bytes));

    private void OnText(string text) => Guard(() =>
    {
        var response = text.AsModel<Response>();
        if (response?.type is not { } type)
            throw new JsonSerializationException("The message has no type");
        if (type == "connectAccept" && m_connecting)
            OnAccepted(text);
        else if (type is "eventResponse" or "errorResponse")
            OnAnswer(response, text);
        else if (!TakeMessage(type, text) && m_customRouter.TryGetValue(type, out var callbacks))
            foreach (var callback in callbacks.ToArray())
                callback(text);
    });

    /// <summary>One bad message, or one listener that fails, must cost neither the connection nor the others their answer.</summary>
    protected void Guard(Action action)
    {
        try
        {
            action();
        }
        catch (Exception fault)
        {
            App.Log.Error($"[{m_name}] Error: {fault}");
        }
    }
}
