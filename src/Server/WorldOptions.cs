using System.Globalization;

namespace Nuvra.Server;

/// <summary>What the command line says about the world: the same words for the server alone and for the game that brings it.</summary>
public class WorldOptions
{
    public const string WorldUsage = """
          --data DIR         the profile: stored logins, cache, log, and in its folder "server" the world; two profiles are two players
          --open             lets other computers into this world, and says what to type there; without it nobody else gets in
          --port PORT        where the world listens; any free port by default, and always the same one with --open
        """;

    /// <summary>For a world that others are to find again. On macOS the system itself listens on 5000.</summary>
    private static readonly int s_openPort = OperatingSystem.IsMacOS() ? 5050 : 5000;

    private int? m_port;

    /// <summary>The profile's folder.</summary>
    public string Data { get; private set; } = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Nuvra");

    public bool Open { get; private set; }

    /// <summary>0 for any free one.</summary>
    public int Port => m_port ?? (Open ? s_openPort : 0);

    public bool IsPortChosen => m_port != null;

    /// <exception cref="FormatException">Something in it makes no sense.</exception>
    public void Parse(string[] words)
    {
        for (var i = 0; i < words.Length; i++)
            if (!TryParse(words, ref i))
            {
                if (!words[i].StartsWith("--", StringComparison.Ordinal) || string.IsNullOrEmpty(words.ElementAtOrDefault(i + 1)))
                    throw new FormatException($"'{words[i]}' makes no sense here");
                Set(words[i], words[++i]);
            }
    }

    /// <summary>Takes a word that is not followed by one value; false if it is no such word.</summary>
    protected virtual bool TryParse(string[] words, ref int i)
    {
        if (words[i] != "--open")
            return false;
        Open = true;
        return true;
    }

    protected virtual void Set(string name, string value)
    {
        switch (name)
        {
            case "--data":
                Data = value;
                break;
            case "--port":
                if (!int.TryParse(value, CultureInfo.InvariantCulture, out var port) || port is not (>= 0 and <= 65535))
                    throw new FormatException($"--port {value}: write a number up to 65535");
                m_port = port;
                break;
            default:
                throw new FormatException($"There is no option {name.Split('=')[0]}");
        }
    }
}
