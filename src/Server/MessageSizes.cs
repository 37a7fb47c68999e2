namespace Nuvra.Server;

/// <summary>How much a client may send in one message, in characters or bytes.</summary>
internal static class MessageSizes
{
    /// <summary>The picture of a player's design as text: it is as large as the player's screen.</summary>
    public const int Design = 8 << 20;

    /// <summary>Of requests and room messages.</summary>
    private const int Text = 64 * 1024;

    /// <summary>Before a login nothing is long.</summary>
    private const int GatewayText = 8 * 1024;

    /// <summary>A whole avatar, or a picture in letters.</summary>
    private const int LargeText = 800 * 1024;

    private const int Picture = 4 << 20;

    public static int Longest(Connection connection, bool isBinary) => (connection.IsGateway, isBinary) switch
    {
        (true, true) => 0,
        (true, false) => GatewayText,
        (false, true) => Picture,
        (false, false) => Design + Text,
    };

    /// <summary>The same, once it is known what the message asks for.</summary>
    public static int Longest(string request) => request switch
    {
        "custom_item/create" => Design + Text,
        "avatar/update" or "avatar/update_delta" => LargeText,
        _ => Text,
    };
}
