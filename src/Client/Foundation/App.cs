namespace Nuvra.Client.Foundation;

/// <summary>What the client needs of the machine it runs on. A test puts links and clocks of its own in their place.</summary>
public sealed class Platform
{
    public required ISocketFactory Sockets { get; init; }
    public required IWeb Web { get; init; }
    public required ITimers Timers { get; init; }
    public required ProfileFiles Files { get; init; }
    public required Device Device { get; init; }

    /// <summary>A phone or a tablet, for which games come from a store.</summary>
    public bool IsMobile { get; init; }

    /// <summary>Settings that whoever starts the game insists on, whatever the configuration says: addresses, language.</summary>
    public IReadOnlyDictionary<string, string> Settings { get; init; } = new Dictionary<string, string>();

    /// <summary>The words of the command line.</summary>
    public IReadOnlyList<string> Arguments { get; init; } = [];

    /// <summary>Writes a line to the program's standard output.</summary>
    public Action<string> Output { get; init; } = static _ => { };

    /// <summary>Where developers keep what comes with the program, seen from the top of the repository.</summary>
    public string Sources { get; init; } = "content/builtin";

    /// <summary>Opens the system's browser.</summary>
    public Action<string> Browser { get; init; } = static _ => { };

    /// <summary>How often the player had pressed anything when the last page opened.</summary>
    private int m_presses;

    /// <summary>
    /// Shows a page in the system's browser; anything but a web address is refused. There is one for each press at most: what a
    /// world sends could otherwise open pages by itself, one after the other.
    /// </summary>
    public void OpenBrowser(string address)
    {
        if (!WebAddress.IsHttp(address))
            App.Log.Warning($"[Platform] '{address}' is no web address");
        else if (m_presses == App.stage.Input.Presses)
            App.Log.Warning($"[Platform] The player has pressed nothing that could open '{address}'");
        else
        {
            m_presses = App.stage.Input.Presses;
            Browser(address);
        }
    }
}

/// <summary>
/// The running game that every class of the client reaches without being handed it. Whoever starts the client sets it
/// first of all.
/// </summary>
public static class App
{
    public static Stage stage { get; private set; } = null!;

    public static Platform platform { get; private set; } = null!;

    public static Log Log => stage.Log;

    public static Clock Clock => stage.Clock;

    public static void Start(Stage running, Platform machine)
    {
        stage = running;
        platform = machine;
    }
}
