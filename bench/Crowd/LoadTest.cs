using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Nuvra.Bench;

/// <summary>How many fit into one world: true sockets, whole logins, and a server on four cores.</summary>
internal static class LoadTest
{
    private const int RoomSize = 25;
    private const int Newcomers = 300;

    /// <summary>Seconds within which children have read that the world is back.</summary>
    private const int Reading = 10;

    private static readonly TimeSpan s_watch = TimeSpan.FromSeconds(30);

    private static readonly TimeSpan s_rest = TimeSpan.FromSeconds(5);

    /// <summary>Some computers never get a full beach prompt.</summary>
    private static readonly TimeSpan s_longestWait = TimeSpan.FromMinutes(1);

    /// <summary>Players stay so long, then somebody else comes.</summary>
    private static readonly TimeSpan s_stay = TimeSpan.FromMinutes(10);

    public static void Run(int players)
    {
        // Whoever stops the measure stops its server.
        static void End(PosixSignalContext signal) => Environment.Exit(1);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        Cores.Take(Cores.OfPlayers);
        Console.WriteLine($"{players} players in rooms of {RoomSize}");
        using (var server = new CrowdServer(players))
            Play(server, players);
        Console.WriteLine($"{Newcomers} new players on one beach");
        using (var server = new CrowdServer(0))
            Open(server);
    }

    private static void Play(CrowdServer server, int count)
    {
        var scene = new CrowdScene(server.Address, RoomSize);
        var players = Enumerable.Range(0, count).Select(i => new CrowdPlayer(i, scene, isNew: false)).ToArray();
        Tell("all are back after a restart within", $"{Arrive(players):0} s");
        Report(scene);
        Thread.Sleep(s_rest);

        scene.Moves.Clear();
        scene.Answers.Clear();
        scene.Logins.Clear();
        var (start, used) = (Stopwatch.GetTimestamp(), server.ProcessorTime);
        var random = new Random(1);
        var newcomers = new List<Task>();
        while (Stopwatch.GetElapsedTime(start) < s_watch)
        {
            Thread.Sleep(s_stay / count);
            var player = players[random.Next(count)];
            if (player.TryLeave())
                newcomers.Add(player.Enter());
        }
        var time = Stopwatch.GetElapsedTime(start);
        Tell("moves are heard within, half / 99 %", $"{scene.Moves}, {scene.Moves.Count / time.TotalSeconds:0} a second");
        Tell("requests are answered within, half / 99 %", scene.Answers);
        Tell("the server takes", $"{(server.ProcessorTime - used) / time:0.0} cores, {server.Megabytes} MB");
        Task.WaitAll([.. newcomers]);
        Tell("a newcomer's whole login takes, half / 99 %", scene.Logins);
        Report(scene);
        Array.ForEach(players, static player => player.Leave());
    }

    private static void Open(CrowdServer server)
    {
        var scene = new CrowdScene(server.Address, Newcomers);
        var players = Enumerable.Range(0, Newcomers).Select(i => new CrowdPlayer(i, scene, isNew: true)).ToArray();
        Tell("all are there within", $"{Arrive(players):0} s");
        var start = Stopwatch.GetTimestamp();
        do
        {
            scene.Moves.Clear();
            Thread.Sleep(1000);
        }
        while ((scene.Moves.Count == 0 || scene.Moves.Quantile(0.99) > 100) && Stopwatch.GetElapsedTime(start) < s_longestWait);
        Tell("moves are heard within, half / 99 %", $"{scene.Moves}, {Stopwatch.GetElapsedTime(start).TotalSeconds:0} s later");
        Report(scene);
        Array.ForEach(players, static player => player.Leave());
    }

    /// <summary>Seconds until everybody is there.</summary>
    private static double Arrive(CrowdPlayer[] players)
    {
        var start = Stopwatch.GetTimestamp();
        Task.WaitAll([.. players.Select(async (player, i) =>
        {
            await Task.Delay(TimeSpan.FromSeconds((double)Reading * i / players.Length));
            await player.Enter();
        })]);
        return Stopwatch.GetElapsedTime(start).TotalSeconds;
    }

    private static void Tell(string what, object value) => Console.WriteLine($"  {what,-45} {value}");

    /// <summary>What the players met meanwhile, before they tried again.</summary>
    private static void Report(CrowdScene scene)
    {
        lock (scene.Faults)
        {
            foreach (var (fault, times) in scene.Faults)
                Tell($"  {times} times:", fault);
            scene.Faults.Clear();
        }
    }
}
