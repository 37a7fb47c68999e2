using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>The way to one client: a socket, or in tests a link in the same process. None of this waits.</summary>
public interface IClientLink
{
    /// <summary>Sends a text that is already encoded; the same bytes may go to many clients.</summary>
    void Send(ReadOnlyMemory<byte> text);

    void SendBinary(byte[] bytes);

    void Close(int code, string reason);
}

/// <summary>A client that is connected.</summary>
public sealed class Connection(IClientLink link, DateTimeOffset now)
{
    private readonly TokenBucket m_messages = new(most: 400, perSecond: 80);
    private readonly TokenBucket m_bytes = new(most: 32 << 20, perSecond: 512 * 1024);

    /// <summary>When the client last sent something, or came.</summary>
    internal DateTimeOffset LastMessage { get; private set; } = now;

    /// <summary>Messages that wait for the answer to an earlier one.</summary>
    internal Queue<Action> Waiting { get; } = new();

    internal bool Busy { get; set; }

    public bool Closed { get; internal set; }

    /// <summary>Connected to the gateway, not to a realm.</summary>
    public bool IsGateway { get; internal init; }

    /// <summary>What the client's device called itself at the gateway, where it asks before each login; nobody else knows it.</summary>
    internal string Device { get; set; } = "";

    internal ClientAddress Address { get; init; } = ClientAddress.Of(null);

    /// <summary>
    /// The world as this client calls it, such as "http://192.168.1.20:5000". Whatever it is to fetch is given out under the
    /// same address: another one may not lead here from where the client is.
    /// </summary>
    public required string BaseUrl { get; init; }

    /// <summary>The account that logged in here; on a realm always there.</summary>
    internal Account? Account { get; set; }

    /// <summary>Avatar guid on a realm.</summary>
    public string Avatar => Account!.Avatar;

    /// <summary>Where the player is. At the gateway, where a place is reserved.</summary>
    internal Realm? Realm { get; set; }

    /// <summary>The player reads Hebrew, not English.</summary>
    internal bool IsHebrew { get; init; }

    /// <summary>What the player says, shows and puts on in a room.</summary>
    internal TokenBucket RoomActions { get; } = new(most: 40, perSecond: 10);

    /// <summary>The room in which the player is.</summary>
    internal Room? Room { get; set; }

    /// <summary>Later for whoever came into its room later.</summary>
    internal long Arrival { get; set; }

    /// <summary>What the others in the room know of the avatar, by the kind of the message, and how many had come when they heard it.</summary>
    internal Dictionary<string, (string News, long Arrivals)> Told { get; } = [];

    /// <summary>The game for two in which the player is, or for which it waits.</summary>
    internal Session? Session { get; set; }

    /// <summary>A room into which the player may go when <see cref="NextJoin"/> has come.</summary>
    internal string? WaitingRoom { get; set; }
    internal DateTimeOffset NextJoin { get; set; }

    /// <summary>What the avatar last told of itself, if nobody heard it yet.</summary>
    internal JsonObject? WaitingSync { get; set; }
    internal DateTimeOffset NextSync { get; set; }

    public void Send(JsonNode message) => link.Send(JsonSerializer.SerializeToUtf8Bytes(message, Json.Options));

    public void Send(ReadOnlyMemory<byte> text) => link.Send(text);

    public void SendBinary(byte[] bytes) => link.SendBinary(bytes);

    internal void CloseLink(int code, string reason) => link.Close(code, reason);

    /// <summary>False for a client that sends more than any player can.</summary>
    internal bool MayReceive(DateTimeOffset now, int length)
    {
        LastMessage = now;
        return m_messages.Take(now) && m_bytes.Take(now, length);
    }

    /// <summary>Takes the last message as not sent: it was not the player's own doing.</summary>
    internal void Forgive() => m_messages.GiveBack();
}
