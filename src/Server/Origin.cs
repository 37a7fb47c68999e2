using System.Net;
using System.Net.Sockets;

namespace Nuvra.Server;

/// <summary>
/// Where clients come from. A device can call itself anything, but has only one address: by it the world limits how many
/// come at once, and how many new avatars they get.
/// </summary>
/// <param name="Address">Empty for this machine.</param>
/// <param name="MostConnections">At once.</param>
/// <param name="AvatarsADay">Of guests and of players with a chosen name, together.</param>
internal sealed record Origin(string Address, int MostConnections, int AvatarsADay)
{
    /// <summary>Here families and tests play. All the same, nobody fills the realms alone.</summary>
    private static readonly Origin s_thisMachine = new("", 250, 300);

    /// <param name="address">None for a client in the same process.</param>
    public static Origin Of(IPAddress? address)
    {
        if (address == null || IPAddress.IsLoopback(address))
            return s_thisMachine;
        if (address.IsIPv4MappedToIPv6)
            address = address.MapToIPv4();
        // Whoever has an address of version 6 has all that begin with the same half. A whole school may share one of version 4.
        var name = address.AddressFamily == AddressFamily.InterNetworkV6 ? Convert.ToHexStringLower(address.GetAddressBytes().AsSpan(0, 8)) : address.ToString();
        return new Origin(name, 100, 100);
    }
}
