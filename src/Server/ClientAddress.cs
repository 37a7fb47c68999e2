using System.Net;
using System.Net.Sockets;

namespace Nuvra.Server;

/// <summary>
/// A device can call itself anything, but has only one address: by it the world limits what strangers may do. A whole
/// school may share one.
/// </summary>
/// <param name="Text">Empty for this machine, where families and tests play.</param>
internal sealed record ClientAddress(string Text)
{
    /// <summary>So many play at once, take a new avatar within a day, and mistype a password before they have to wait: 500 pupils, and some for whom once is not enough.</summary>
    public const int MostPlayers = 600;

    /// <summary>A game that loads packages holds up to six.</summary>
    public const int MostSockets = 3000;

    /// <summary>An internet connection has up to 65,536 networks of version 6, all of whose addresses begin with these bytes. Most have fewer, and share this with neighbours.</summary>
    private const int SharedBytes = 6;

    private static readonly ClientAddress s_thisMachine = new("");

    public bool IsThisMachine => this == s_thisMachine;

    /// <param name="address">None for a client in the same process.</param>
    public static ClientAddress Of(IPAddress? address)
    {
        if (address == null || IPAddress.IsLoopback(address))
            return s_thisMachine;
        if (address.IsIPv4MappedToIPv6)
            address = address.MapToIPv4();
        if (address.AddressFamily != AddressFamily.InterNetworkV6)
            return new ClientAddress(address.ToString());
        var bytes = address.GetAddressBytes();
        bytes.AsSpan(SharedBytes).Clear();
        return new ClientAddress($"{new IPAddress(bytes)}/{SharedBytes * 8}");
    }
}
