using System.Globalization;
using System.Reflection;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>What the command line says.</summary>
internal sealed class Options : WorldOptions
{
    public const string Usage = $"""
        Options:
        {WorldUsage}
          --server ADDRESS   a world that already runs, such as http://192.168.1.20:5000, with logins of its own; without it the game brings its own world
          --size 1280x720    size of the window; without it the window suits the display
          --locale he_IL     language, or en_US; by default Hebrew where the system speaks it, and English elsewhere
          --play ID          logs in and begins a mini-game, by its id or its package, such as activity-2048-icecream
          --preview NAME...  draws things without a display: screens and popups of the running client ("SettingsScreen", with a parameter
                             "SettingsScreen=sound", after presses on its buttons "HUD>AnimationsButton>Animation3"), templates, models, pictures or
                             movements ("package:name"), a whole package, or "all";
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

    /// <summary>The world that this game was published for, if any.</summary>
    private static readonly string? s_home = Assembly.GetExecutingAssembly().GetCustomAttributes<AssemblyMetadataAttribute>().FirstOrDefault(static entry => entry.Key == "World")?.Value;

    /// <summary>Such as http://192.168.1.20:5000, of a world that already runs; none if the game brings its own.</summary>
    public Uri? Server { get; private set; }

    public int Width { get; private set; } = 1280;
    public int Height { get; private set; } = 720;
    public bool IsSizeChosen { get; private set; }
    public string? Locale { get; private set; }

    /// <summary>The mini-game to begin with.</summary>
    public string Play { get; private set; } = "";
    public List<string> Preview { get; } = [];
    public string Out { get; private set; } = "preview";
    public float At { get; private set; } = 2;
    public bool New { get; private set; }

    /// <summary>All words, for the client's own options.</summary>
    public IReadOnlyList<string> Arguments { get; private init; } = [];

    /// <inheritdoc cref="WorldOptions.Parse"/>
    public static Options Read(string[] words)
    {
        var options = new Options { Arguments = words };
        options.Parse(words);
        if (options.Server == null && s_home != null && options.Preview.Count == 0)
            options.Set("--server", s_home);
        if (options.Server != null && (options.Open || options.IsPortChosen))
            throw new FormatException($"--open and --port are for a world of this game's own, and not for {options.Server}");
        return options;
    }

    protected override bool TryParse(string[] words, ref int i)
    {
        switch (words[i])
        {
            case "--new":
                New = true;
                return true;
            case "-nosound":
                return true;
            case "-username" or Password:
                // A missing word is for the client to tell.
                i++;
                return true;
            case "--preview":
                while (i + 1 < words.Length && !words[i + 1].StartsWith('-'))
                    Preview.Add(words[++i]);
                return Preview.Count > 0 ? true : throw new FormatException("--preview needs a name, or \"all\"");
        }
        if (base.TryParse(words, ref i))
            return true;
        // It may be the second half of a password with a blank in it.
        if ((!words[i].StartsWith("--", StringComparison.Ordinal) || i + 1 == words.Length) && Array.IndexOf(words, Password, 0, i) >= 0)
            throw new FormatException("A word behind the password makes no sense here");
        return false;
    }

    protected override void Set(string name, string value)
    {
        switch (name)
        {
            case "--server":
                if (!Uri.TryCreate(value, UriKind.Absolute, out var address) || address.Scheme != Uri.UriSchemeHttp && address.Scheme != Uri.UriSchemeHttps)
                    throw new FormatException($"--server {value}: write it like http://192.168.1.20:5000");
                Server = address;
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
                base.Set(name, value);
                break;
        }
    }

    private static bool TryReadSide(string text, out int side) => int.TryParse(text, CultureInfo.InvariantCulture, out side) && side is >= 64 and <= 8192;
}
