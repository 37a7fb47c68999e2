using System.Globalization;

namespace Nuvra.Program;

/// <summary>What the command line says.</summary>
internal sealed class Options
{
    public const string Usage = """
        Options:
          --data DIR         the profile: stored logins, cache, log; two profiles are two players
          --server ADDRESS   a world server that already runs, such as http://127.0.0.1:5000; without it the game brings its own
          --port PORT        where the game's own server listens; any free port by default
          --size 1280x720    size of the window; without it the window suits the display
          --locale he_IL     language, or en_US; by default Hebrew where the system speaks it, and English elsewhere
          --play ID          logs in and begins a mini-game, by its id or its package, such as activity-2048-icecream
          --demo             the engine's own beach, where all that it can do is at work, instead of the world
          --preview NAME...  draws things without a display: screens and popups of the running client ("SettingsScreen", with a parameter
                             "SettingsScreen=sound"), templates, models, pictures or movements ("package:name"), a whole package, or "all";
                             "garments" shows all clothes as they are worn, the package of a mini-game shows it after the moves of its play.txt, and
                             "zone:viz-landing" shows a place as one arrives there
            --out DIR        where those pictures go
            --at SECONDS     how long each of them plays first; 2 by default
            --new            shows screens to a child that has just begun, with no friends, letters or photos yet

          -username NAME -password WORD
                             plays by itself with this account: walks, talks, dresses and travels until one ends it or the server does
          -nosound           does so in silence
        """;

    private const string Password = "-password";

    /// <summary>The profile's folder.</summary>
    public string Data { get; private set; } = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Nuvra");

    /// <summary>"127.0.0.1:5000", of a server that already runs.</summary>
    public string? Server { get; private set; }

    public int Port { get; private set; }
    public int Width { get; private set; } = 1280;
    public int Height { get; private set; } = 720;
    public bool IsSizeChosen { get; private set; }
    public string? Locale { get; private set; }
    public bool Demo { get; private set; }

    /// <summary>The mini-game to begin with.</summary>
    public string Play { get; private set; } = "";
    public List<string> Preview { get; } = [];
    public string Out { get; private set; } = "preview";
    public float At { get; private set; } = 2;
    public bool New { get; private set; }

    /// <summary>All words, for the client's own options.</summary>
    public IReadOnlyList<string> Arguments { get; private init; } = [];

    /// <exception cref="FormatException">Something in it makes no sense.</exception>
    public static Options Read(string[] args)
    {
        var options = new Options { Arguments = args };
        for (var i = 0; i < args.Length; i++)
        {
            var name = args[i];
            if (name == "--demo")
            {
                options.Demo = true;
                continue;
            }
            if (name == "--new")
            {
                options.New = true;
                continue;
            }
            if (name == "-nosound")
                continue;
            if (name is "-username" or Password)
            {
                // A missing word is for the client to tell.
                i++;
                continue;
            }
            if (name == "--preview")
            {
                while (i + 1 < args.Length && !args[i + 1].StartsWith('-'))
                    options.Preview.Add(args[++i]);
                if (options.Preview.Count == 0)
                    throw new FormatException("--preview needs a name, or \"all\"");
                continue;
            }
            if (!name.StartsWith("--", StringComparison.Ordinal) || i + 1 == args.Length)
                // It may be the second half of a password with a blank in it.
                throw new FormatException(Array.IndexOf(args, Password, 0, i) >= 0 ? "A word behind the password makes no sense here" : $"'{name}' makes no sense here");
            options.Set(name, args[++i]);
        }
        return options;
    }

    private void Set(string name, string value)
    {
        switch (name)
        {
            case "--data":
                Data = value;
                break;
            case "--server":
                if (!Uri.TryCreate(value, UriKind.Absolute, out var address) || address.Scheme != Uri.UriSchemeHttp)
                    throw new FormatException($"--server {value}: write it like http://127.0.0.1:5000");
                Server = address.Authority;
                break;
            case "--port":
                if (!int.TryParse(value, CultureInfo.InvariantCulture, out var port) || port is not (>= 0 and <= 65535))
                    throw new FormatException($"--port {value}: write a number up to 65535");
                Port = port;
                break;
            case "--size":
                var sides = value.Split('x');
                if (sides.Length != 2 || !TryReadSide(sides[0], out var width) || !TryReadSide(sides[1], out var height))
                    throw new FormatException($"--size {value}: write it like 1280x720");
                (Width, Height) = (width, height);
                IsSizeChosen = true;
                break;
            case "--play":
                Play = value;
                break;
            case "--locale":
                Locale = value;
                break;
            case "--out":
                Out = value;
                break;
            case "--at":
                if (!float.TryParse(value, CultureInfo.InvariantCulture, out var at) || at is not (>= 0 and <= 600))
                    throw new FormatException($"--at {value}: write seconds, up to 600");
                At = at;
                break;
            default:
                throw new FormatException($"There is no option {name.Split('=')[0]}");
        }
    }

    private static bool TryReadSide(string text, out int side) => int.TryParse(text, CultureInfo.InvariantCulture, out side) && side is >= 64 and <= 8192;
}
