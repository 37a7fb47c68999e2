namespace Nuvra.Server;

/// <summary>How much a client may send in one message, in characters or bytes.</summary>
internal static class MessageSizes
{
    /// <summary>Of requests and room messages; a few requests have <see cref="LargeText"/>.</summary>
    public const int Text = 64 * 1024;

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
        (false, false) => LargeText,
    };
}
