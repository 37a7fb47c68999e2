using System.Buffers.Binary;

namespace Nuvra.Client.Net;

/// <summary>The connection to the gateway: accounts, realms, the list of packages, word lists.</summary>
public sealed class GatewayClient : SocketClient
{
    private const string DEFAULT_ENVIRONMENT = "default";
    private const int FINGERPRINT_RANDOM_BYTES = 6;

    private static GatewayClient? m_instance;

    private bool m_suppressDisconnect;

    private GatewayClient() : base(firstRequestId: 0) { }

    public static event Action? OnConnected;
    public static event Action<int, string>? OnConnectError;
    public static event Action<int, string>? OnDisconnected;

    public static GatewayClient instance => m_instance ??= new GatewayClient();

    /// <summary>The environment that the server named; empty before the first connection.</summary>
    public string selectedEnv { get; private set; } = "";

    public string storeUrl { get; private set; } = "";

    protected override bool failsRequestsFirst => true;

    public void ConnectToConfiguredGateway() => Connect(Config.Instance?.GetValue<string>("server", null) ?? "", Game.VERSION, null);

    /// <param name="address">Host, port and path.</param>
    /// <param name="version">Three numbers with dots between them.</param>
    /// <param name="env">A named environment, or none.</param>
    public void Connect(string address, string version, string? env) => Connect(PROTOCOL + address, new Dictionary<string, string>
    {
        ["x-nuvra-env"] = env ?? DEFAULT_ENVIRONMENT,
        ["x-nuvra-version"] = version,
        ["x-nuvra-fingerprint"] = MakeFingerprint(version, isNamed: env is not (null or DEFAULT_ENVIRONMENT)),
        ["x-nuvra-platform"] = "pc",
    });

    public void Disconnect(int code, string reason) => CloseNow(code, reason);

    /// <summary>Keeps quiet about the next end of the connection, because the player moves on to a game server.</summary>
    public void SuppressDisconnect(bool state) => m_suppressDisconnect = state;

    protected override void OnGreeting(ConnectAcceptModel greeting)
    {
        selectedEnv = greeting.tag?.Env ?? "";
        storeUrl = greeting.store ?? "";
    }

    protected override void RaiseConnected() => OnConnected?.Invoke();

    protected override void RaiseConnectError(int code, string message) => OnConnectError?.Invoke(code, message);

    protected override void RaiseDisconnected(int code, string message)
    {
        if (m_suppressDisconnect)
            return;
        App.Log.Warning($"[GatewayClient] Close: {code} - {message} ");
        OnDisconnected?.Invoke(code, message);
    }

    /// <summary>The version's numbers, low byte first, and random bytes, which come first for a named environment.</summary>
    private static string MakeFingerprint(string version, bool isNamed)
    {
        var numbers = version.Split('.');
        Span<byte> token = stackalloc byte[numbers.Length * sizeof(int) + FINGERPRINT_RANDOM_BYTES];
        for (var i = 0; i < numbers.Length; i++)
            BinaryPrimitives.WriteInt32LittleEndian(token[((isNamed ? FINGERPRINT_RANDOM_BYTES : 0) + i * sizeof(int))..], int.Parse(numbers[i]));
        App.stage.Random.Fill(isNamed ? token[..FINGERPRINT_RANDOM_BYTES] : token[^FINGERPRINT_RANDOM_BYTES..]);
        return Convert.ToBase64String(token);
    }
}
