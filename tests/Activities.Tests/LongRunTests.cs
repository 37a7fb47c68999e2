using System.Diagnostics;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Nuvra.Client.Social;
using Nuvra.Engine;
using Nuvra.Server;
using Nuvra.Server.Tests;

namespace Nuvra.Activities.Tests;

/// <summary>
/// Players that play by themselves live in one world for as long as one likes, while all mini-games are played beside them,
/// round after round. Takes real time, so it runs only when asked for:
/// NUVRA_MINUTES=120 dotnet run --project tests/Activities.Tests -- -explicit only -class Nuvra.Activities.Tests.LongRunTests
/// It says where the world is, so that anybody can join them in a window. NUVRA_PLAYERS and NUVRA_PORT change how many there
/// are, and where. Nothing may be built meanwhile: the content would change under their feet.
/// </summary>
[Collection("One game at a time")]
public sealed partial class LongRunTests : IDisposable
{
    /// <summary>Rows of the table. The first one stands for the beginning, when all that is made once and kept is there.</summary>
    private const int Looks = 6;

    /// <summary>From so many minutes on everybody has done everything.</summary>
    private const int Long = 60;

    private const int AlbumSize = 200;
    private const string Password = "sand castle";

    private static readonly TimeSpan s_longestStart = TimeSpan.FromMinutes(5);

    private readonly int m_minutes = ReadSetting("NUVRA_MINUTES", 10);
    private readonly int m_players = ReadSetting("NUVRA_PLAYERS", 12);
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra-long").FullName;
    private readonly List<LonePlayer> m_everybody = [];
    private readonly HashSet<string> m_faults = [];
    private Process? m_server;
    private string m_address = "";
    private long m_lastLook;

    /// <summary>Of the processor, until the last look.</summary>
    private TimeSpan m_serverTime;

    private string ServerFolder => Path.Combine(m_folder, "server");

    private static int ReadSetting(string name, int usual) => int.TryParse(Environment.GetEnvironmentVariable(name), CultureInfo.InvariantCulture, out var chosen) ? chosen : usual;

    public void Dispose()
    {
        m_everybody.ForEach(static player => player.End());
        KillServer();
        Directory.Delete(m_folder, recursive: true);
    }

    [Fact(Explicit = true)]
    public void Players_that_play_by_themselves_live_for_hours_in_a_world_that_is_killed_once()
    {
        MakeAccounts();
        StartServer();
        for (var i = 0; i < m_players; i++)
            m_everybody.Add(new LonePlayer(i, Path.Combine(m_folder, NameOf(i))));
        StartPlayers();

        // Soon, so that what follows is one long stretch.
        WaitFor(TimeSpan.FromMinutes(m_minutes / 12.0), static () => false);
        var owned = m_everybody.ConvertAll(static player => player.Own());
        KillServer();
        Assert.True(WaitFor(TimeSpan.FromMinutes(1), () => m_everybody.TrueForAll(static player => player.HasEnded)), "Some did not quit when the server was gone");
        StartServer();
        StartPlayers();
        for (var i = 0; i < m_players; i++)
            Note(owned[i].Except(m_everybody[i].Own()).Select(item => $"{NameOf(i)} lost {item}"));

        Show($"{"minute",8}{"tasks",8}{"journeys",10}{"errors",8}{"games",8}{"frames/s",10}{"frame ms",10}{"slowest 1 %",13}{"KB a frame",12}{"MB a player",13}{"server MB",11}{"server CPU",12}");
        var start = TimeProvider.System.GetTimestamp();
        var looks = new List<Look>();
        var rounds = 0;
        (m_lastLook, m_serverTime) = (start, m_server!.TotalProcessorTime);
        m_everybody.ForEach(static player => player.TakeFrames());
        while (looks.Count < Looks)
        {
            do
            {
                PlayAllGames();
                rounds++;
            }
            while (TimeProvider.System.GetElapsedTime(m_lastLook).TotalMinutes < m_minutes / (double)Looks);
            looks.Add(TakeLook(TimeProvider.System.GetElapsedTime(start), rounds));
        }

        Assert.True(WaitFor(TimeSpan.FromMinutes(1), () => m_everybody.TrueForAll(static player => player.Journeys.Begun == player.Journeys.Ended)), "Somebody never arrived");
        KillServer();
        foreach (var player in m_everybody)
        {
            player.End();
            Note(player.Errors.Select(error => $"{player.Name}: {error}"));
            if (m_minutes >= Long && player.Tasks.Count < 11)
                Note([$"{player.Name} only did {string.Join(", ", player.Tasks.Keys)}"]);
        }
        using (var database = Database.Open(Path.Combine(ServerFolder, "world.db"), Settings))
            Note(database.Read("SELECT kind || ' ' || word FROM violations", static row => $"Somebody said a bad word: {row.GetString(0)}"));
        Show($"Tasks: {string.Join(", ", m_everybody.SelectMany(static player => player.Tasks).GroupBy(static task => task.Key, static task => task.Value).Select(static task => $"{task.Key} {task.Sum()}"))}");
        foreach (var warning in m_everybody.SelectMany(static player => player.Warnings).GroupBy(static warning => warning.Key, static warning => warning.Value).OrderByDescending(static same => same.Sum()).Take(20))
            Show($"{warning.Sum()} x {warning.Key}");
        foreach (var fault in m_faults)
            Show(fault);
        Assert.Empty(m_faults);
        // Where somebody is, and what is open, makes a difference each time.
        Assert.InRange(looks[^1].Memory / looks[0].Memory, 0, 1.25);
        Assert.InRange(looks[^1].ServerMemory / looks[0].ServerMemory, 0, 1.25);
        Assert.InRange(looks[^1].Frame / looks[0].Frame, 0, 1.25);
    }

    private sealed record Look(double Memory, double ServerMemory, double Frame);

    private static void Show(string line) => Console.WriteLine(line);

    /// <summary>The server tells its own beside the test.</summary>
    private void Note(IEnumerable<string> faults)
    {
        lock (m_faults)
            m_faults.UnionWith(faults);
    }

    /// <summary>Shows a row of the table: what was done so far, and what it took since the last look.</summary>
    private Look TakeLook(TimeSpan time, int rounds)
    {
        var sinceLast = TimeProvider.System.GetElapsedTime(m_lastLook).TotalSeconds;
        var frames = m_everybody.SelectMany(static player => player.TakeFrames()).OrderBy(static frame => frame.Milliseconds).ToList();
        var memory = GC.GetTotalMemory(forceFullCollection: true) / 1e6 / m_players;
        m_server!.Refresh();
        var serverTime = m_server.TotalProcessorTime;
        var (middle, slow) = (frames[frames.Count / 2].Milliseconds, frames[frames.Count * 99 / 100].Milliseconds);
        Show(string.Create(CultureInfo.InvariantCulture,
            $"{time.TotalMinutes,8:0}{m_everybody.Sum(static player => player.Tasks.Values.Sum()),8}{m_everybody.Sum(static player => player.Journeys.Ended),10}{m_everybody.Sum(static player => player.Errors.Count),8}{rounds,8}" +
            $"{frames.Count / sinceLast / m_players,10:0}{middle,10:0.00}{slow,13:0.0}{frames.Average(static frame => frame.Bytes) / 1e3,12:0.0}{memory,13:0}{m_server.WorkingSet64 / 1e6,11:0}{(serverTime - m_serverTime).TotalSeconds / sinceLast,12:0.0 %}"));
        (m_lastLook, m_serverTime) = (TimeProvider.System.GetTimestamp(), serverTime);
        return new(memory, m_server.WorkingSet64 / 1e6, middle);
    }

    private void PlayAllGames()
    {
        try
        {
            new ActivityTests().Every_game_starts_is_played_again_and_leaves_nothing_behind();
        }
        catch (Exception fault)
        {
            Note([$"Games: {fault.Message}"]);
            // What fails at once would fail thousands of times.
            WaitFor(TimeSpan.FromSeconds(10), static () => false);
        }
    }

    private static bool WaitFor(TimeSpan longest, Func<bool> isSo) => SpinWait.SpinUntil(() => isSo() || Pause(), longest) && isSo();

    private static bool Pause() => new ManualResetEventSlim().Wait(100);

    // ---- Players

    private static string NameOf(int player) => $"player{player + 1}";

    private void StartPlayers()
    {
        foreach (var player in m_everybody)
            player.Start(m_address, player.Name, Password);
        Assert.True(WaitFor(s_longestStart, () => m_everybody.TrueForAll(static player => player.Plays)),
            $"Not in the world: {string.Join(", ", m_everybody.Where(static player => !player.Plays).Select(static player => $"{player.Name} ({player.Errors.LastOrDefault()})"))}");
    }

    /// <summary>They begin at home, where a door leads out. The album of the first one is full.</summary>
    private void MakeAccounts()
    {
        using var server = new WorldServer(Settings);
        for (var i = 0; i < m_players; i++)
        {
            var device = new Dictionary<string, string> { ["x-nuvra-version"] = "1.3.50", ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[18]) };
            var gateway = new TestClient(server, "/gateway", device);
            gateway.Get("auth/register", new { username = NameOf(i), password = Password, gender = i % 2 == 0 ? "female" : "male", skinTone = i % 3 });
            var login = gateway.Get("auth/login", new { username = NameOf(i), password = Password });
            var realm = (string)gateway.Get("realms/list")[0]!["name"]!;
            var game = new TestClient(server, "/" + Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login["avatar"]}|{login["id"]}|{realm}")), []);
            game.Get("avatar/update_delta", new { avatar = new Dictionary<string, string> { ["rooms"] = """[{"zoneId":"viz-room-1"}]""", ["zone"] = "\"viz-room-1\"" } });
            var photo = Block(ScreenshotController.GetBytes(new Picture(240, 150), 240, 150, lossy: true, 0.5f));
            for (var taken = 0; i == 0 && taken < AlbumSize; taken++)
                game.Send([0, (byte)taken, 0, .. photo, .. Block("[location]Viz Beach[/location][zoneGroup]viz[/zoneGroup]"u8), .. photo]);
        }
    }

    private static byte[] Block(ReadOnlySpan<byte> bytes) => [.. BitConverter.GetBytes(bytes.Length), .. bytes];

    // ---- The server

    private ServerSettings Settings => new() { DataFolder = ServerFolder, WorldFolder = TestGame.ReadMetadata("World"), PackageFolder = TestGame.ReadMetadata("Content") };

    private void StartServer()
    {
        var port = m_address.Length > 0 ? m_address.Split(':')[1] : ReadSetting("NUVRA_PORT", 0).ToString(CultureInfo.InvariantCulture);
        m_server = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Nuvra.Server.dll"), "--port", port, "--data", ServerFolder]) { RedirectStandardOutput = true, RedirectStandardInput = true })!;
        var address = new TaskCompletionSource<string>();
        m_server.OutputDataReceived += (_, line) =>
        {
            if (Address().Match(line.Data ?? "") is { Success: true } found)
                address.TrySetResult(found.Groups[1].Value);
            else if (line.Data?.StartsWith("INFO", StringComparison.Ordinal) == false)
                Note([$"Server: {line.Data}"]);
        };
        m_server.BeginOutputReadLine();
        Assert.True(address.Task.Wait(s_longestStart, TestContext.Current.CancellationToken), "The server does not start");
        m_address = address.Task.Result;
        Show($"The world is at http://{m_address}");
    }

    private void KillServer()
    {
        m_server?.Kill();
        m_server?.WaitForExit();
        m_server?.Dispose();
        m_server = null;
    }

    [GeneratedRegex("http://(127.0.0.1:[0-9]+)")]
    private static partial Regex Address();
}
