using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Nuvra.Server;

/// <summary>Says what others have to type to come into an open world, and again when the router has given it another address.</summary>
internal sealed class Invitation : IDisposable
{
    private readonly int m_port;
    private readonly Action<string> m_log;
    private string m_last = "";

    public Invitation(int port, Action<string> log)
    {
        (m_port, m_log) = (port, log);
        try
        {
            NetworkChange.NetworkAddressChanged += Tell;
            Tell(null, EventArgs.Empty);
        }
        catch (NetworkInformationException)
        {
            // A service with few rights may not know. The world is open all the same.
            Dispose();
            log($"INFO [WorldHost] Others come in from their computers with --server http://, this computer's address, and :{port}");
        }
    }

    public void Dispose() => NetworkChange.NetworkAddressChanged -= Tell;

    private void Tell(object? sender, EventArgs change)
    {
        var ways = FindAddresses().Select(address => $"--server http://{new IPEndPoint(address, m_port)}").ToList();
        var text = ways.Count > 0 ? $"Others come in from their computers with {string.Join(", or with ", ways)}" : "Nobody else can come in: this computer is in no network";
        if (Interlocked.Exchange(ref m_last, text) != text)
            m_log($"INFO [WorldHost] {text}");
    }

    /// <summary>This computer's addresses as its neighbours know them.</summary>
    private static List<IPAddress> FindAddresses()
    {
        var networks = NetworkInterface.GetAllNetworkInterfaces()
            .Where(static network => network.OperationalStatus == OperationalStatus.Up && network.NetworkInterfaceType != NetworkInterfaceType.Loopback).Select(static network => network.GetIPProperties()).ToList();
        // Where one leads to a router, the others are inside this computer, for programs of its own.
        if (networks.Exists(HasRouter))
            networks.RemoveAll(static network => !HasRouter(network));
        var addresses = networks.SelectMany(static network => network.UnicastAddresses).Select(static entry => entry.Address).Where(static address => !address.IsIPv6LinkLocal).ToList();
        return addresses.Exists(IsShort) ? addresses.FindAll(IsShort) : addresses;

        static bool HasRouter(IPInterfaceProperties network) => network.GatewayAddresses.Count > 0;
        static bool IsShort(IPAddress address) => address.AddressFamily == AddressFamily.InterNetwork;
    }
}
