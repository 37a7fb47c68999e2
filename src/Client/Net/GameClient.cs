/*
 * Opens the game connection and carries two kinds of traffic over it: chat as text and uploads as
 * binary frames. Connect packs the login into the address, and the Raise methods pass connection
 * changes on as static events. Incoming chat leaves through OnChat. Uploads share one map from key
 * to waiting callback: SendBinary adds an entry, and an answer, a timeout or a general failure
 * takes it out and calls back with the result.
 */
using System.Text;
using Nuvra.Protocol;

namespace Nuvra.Client.Net;

/// <summary>The connection to the game server of the chosen realm: everything that happens in the world.</summary>
public sealed class GameClient : SocketClient
{
    /// <summary>Why a connection ended.</summary>
    public enum DisconnectType
    {
        ClientRequest = 0,
        Disconnected = 1,
        Banned = 2,
        ConnectElsewhere = 3,
        Inactivity = 4,
        Kicked = 5,
        Error = 6,
    }

    private static GameClient? m_instance;

    /// <summary>An upload without an answer yet.</summary>
    private sealed record BinaryRequestHandlerPair(double startTime, Action<bool> handler);

    /// <summary>
    /// Keyed by the second byte of the frame, so at most 256 uploads can wait at once.
    /// </summary>
    private readonly Dictionary<byte, BinaryRequestHandlerPair> m_binResponseMap = [];
    private byte m_binReqIndex;

    private GameClient() : base(firstRequestId: 1) { }

    public static event Action? OnConnected;
    public static event Action<int, string>? OnConnectError;
    public static event Action<DisconnectType, string>? OnDisconnected;

    /// <summary>A message of the room in which the player stands.</summary>
    public static event Action<ChatMessage>? OnChat;

    public static GameClient instance => m_instance ??= new GameClient();

    protected override bool failsRequestsFirst => false;

    /// <summary>
    /// The path is the Base64 form of "avatarId|authToken|realmName". The locale en_US is sent as
    /// en-US.
    /// </summary>
    public void Connect(string authToken, string avatarId, string address, int port, string realmName) => Connect(
        $"{PROTOCOL}{address}:{port}/{Convert.ToBase64String(Encoding.UTF8.GetBytes($"{avatarId}|{authToken}|{realmName}"))}", new()
        {
            // Names in the world come in this language.
            ["accept-language"] = (Config.Instance?.GetValue<string>("locale", null) ?? "en_US").Replace('_', '-'),
        });

    public void Disconnect() => CloseNow(CloseCode.ClosedByClient, "ClientRequestedClose");

    /// <summary>Sends a message to the others in the room.</summary>
    public void SendChat(ChatMessage message) => Send(new MessageTransport("chat", (object)message));

    /// <summary>Sends a frame, whose second byte is taken for its key, and gives the key; 0 if nothing was sent.</summary>
    public byte SendBinary(byte[]? data, Action<bool>? callback)
    {
        // Byte 1 must exist, since the key overwrites it. With 256 uploads waiting no key is free,
        // and the search in GetNextBinaryIndex would never end.
        if (data is not { Length: > 1 } || !isConnected || m_binResponseMap.Count > byte.MaxValue)
        {
            callback?.Invoke(false);
            return 0;
        }
        // This changes the caller's own array.
        data[1] = GetNextBinaryIndex();
        // Registered before the send, so that an answer finds its entry. Without a callback
        // nothing is kept, and the answer is ignored.
        if (callback != null)
            m_binResponseMap[m_binReqIndex] = new BinaryRequestHandlerPair(now, callback);
        SendBytes(data);
        return m_binReqIndex;
    }

    /// <summary>The next key that no waiting upload has.</summary>
    private byte GetNextBinaryIndex()
    {
        // The byte wraps from 255 to 0. If 0 and 1 are still waiting then, the next key is 2.
        do
            m_binReqIndex++;
        while (m_binResponseMap.ContainsKey(m_binReqIndex));
        return m_binReqIndex;
    }

    protected override void OnOpened() => App.Log.Info("[GameClient] socket opened!");

    protected override void RaiseConnected() => OnConnected?.Invoke();

    protected override void RaiseConnectError(int code, string message) => OnConnectError?.Invoke(code, message);

    protected override void RaiseDisconnected(int code, string message)
    {
        App.Log.Warning($"[GameClient] Close: {code} - {message} ");
        // Listeners get the reason instead of the number, which only the log keeps.
        OnDisconnected?.Invoke(Classify(code), message);
    }

    protected override bool TakeMessage(string type, string text)
    {
        if (type != "chat")
            return false;
        var payload = text.AsModel<MessageTransport>()!.data;
        // Read as the base type, this yields only the kind. The raw text goes along so that
        // ChatClient can read it again with all its fields.
        var message = payload.AsModel<ChatMessage>()!;
        message.raw = payload;
        OnChat?.Invoke(message);
        return true;
    }

    protected override void OnBytes(byte[] bytes)
    {
        // Removing the entry first means that a repeated answer finds nothing. The third byte is
        // the result: 5 in byte 1 and 1 in byte 2 reports success to upload 5, while a frame of
        // two bytes reports failure.
        if (bytes.Length > 1 && m_binResponseMap.Remove(bytes[1], out var pair))
            pair.handler(bytes.Length > 2 && bytes[2] != 0);
    }

    protected override void CheckTimeouts()
    {
        base.CheckTimeouts();
        FailUploads(static pair => now > pair.startTime + TIMEOUT_DURATION);
    }

    protected override void FailRequests()
    {
        base.FailRequests();
        FailUploads(static _ => true);
    }

    private void FailUploads(Func<BinaryRequestHandlerPair, bool> which)
    {
        // The list is complete before the map changes, as the query reads the map lazily.
        var failed = m_binResponseMap.Where(entry => which(entry.Value)).ToList();
        foreach (var entry in failed)
            m_binResponseMap.Remove(entry.Key);
        // Handlers run only after all failed entries are gone, so one that starts a new upload
        // finds their keys free and does not disturb the loop.
        foreach (var entry in failed)
            Guard(() => entry.Value.handler(false));
    }

    /// <summary>
    /// A code without a case of its own counts as Error.
    /// </summary>
    private static DisconnectType Classify(int code) => code switch
    {
        CloseCode.Banned => DisconnectType.Banned,
        CloseCode.ConnectedElsewhere => DisconnectType.ConnectElsewhere,
        CloseCode.Inactive => DisconnectType.Inactivity,
        CloseCode.Kicked => DisconnectType.Kicked,
        CloseCode.ClosedByClient => DisconnectType.ClientRequest,
        _ => DisconnectType.Error,
    };
}
