using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.Loader;
using System.Text.RegularExpressions;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Tests;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

/// <summary>
/// A client that plays by itself in real time, on a thread of its own and without a window. Classes of the client keep static
/// instances, so each has them in a load context of its own.
/// </summary>
internal sealed partial class LonePlayer(int number, string folder)
{
    public readonly record struct Frame(float Milliseconds, long Bytes);

    private const float FrameSeconds = 1 / 30f;

    /// <summary>Parts of a line that differ each time.</summary>
    private const string Changing = "[0-9a-f]{8,}|[0-9]+";

    private readonly OwnClient m_context = new();
    private readonly ConcurrentQueue<Frame> m_frames = new();
    private readonly ManualResetEventSlim m_end = new();
    private Stage? m_stage;
    private Thread? m_thread;
    private Func<string[]>? m_own;

    public string Name => Path.GetFileName(folder);

    /// <summary>How often it did what.</summary>
    public ConcurrentDictionary<string, int> Tasks { get; } = new();

    /// <summary>By their text without names and numbers.</summary>
    public ConcurrentDictionary<string, int> Warnings { get; } = new();

    public ConcurrentQueue<string> Errors { get; } = new();

    public (int Begun, int Ended) Journeys { get; private set; }

    public bool Plays { get; private set; }

    public bool HasEnded => m_thread is not { IsAlive: true };

    /// <summary>Begins anew, whatever was before.</summary>
    public void Start(string address, string name, string password)
    {
        Plays = false;
        Journeys = (Journeys.Ended, Journeys.Ended);
        var start = m_context.LoadFromAssemblyPath(typeof(LonePlayer).Assembly.Location).GetType(typeof(LonePlayer).FullName!)!
            .GetMethod(nameof(MakeClient), BindingFlags.Static | BindingFlags.NonPublic)!
            .CreateDelegate<Func<string, string, string, int, string[], Action<string>, (Stage, Func<string[]>)>>();
        (m_stage, m_own) = start(address, folder, number % 2 == 0 ? "en_US" : "he_IL", number, ["-username", name, "-password", password], Hear);
        m_thread = new Thread(Play) { Name = name, IsBackground = true };
        m_thread.Start();
    }

    public void End()
    {
        m_end.Set();
        m_thread?.Join();
    }

    /// <summary>What its avatar has.</summary>
    public string[] Own()
    {
        var answer = new TaskCompletionSource<string[]>();
        m_stage!.Post(() => answer.SetResult(m_own!()));
        return answer.Task.Result;
    }

    /// <summary>What all frames took since the last look.</summary>
    public List<Frame> TakeFrames()
    {
        var taken = new List<Frame>();
        while (m_frames.TryDequeue(out var frame))
            taken.Add(frame);
        return taken;
    }

    private void Play()
    {
        var last = TimeProvider.System.GetTimestamp();
        while (!m_stage!.Ended && !m_end.IsSet)
        {
            var (now, taken) = (TimeProvider.System.GetTimestamp(), GC.GetAllocatedBytesForCurrentThread());
            m_stage.Step((float)TimeProvider.System.GetElapsedTime(last, now).TotalSeconds);
            last = now;
            var time = TimeProvider.System.GetElapsedTime(now);
            m_frames.Enqueue(new((float)time.TotalMilliseconds, GC.GetAllocatedBytesForCurrentThread() - taken));
            if (time.TotalSeconds < FrameSeconds)
                m_end.Wait(TimeSpan.FromSeconds(FrameSeconds) - time);
        }
    }

    /// <summary>Reads what the client logs, and what its driver tells.</summary>
    private void Hear(string line)
    {
        if (Task().Match(line) is { Success: true } task)
            Tasks.AddOrUpdate(task.Groups[1].Value, 1, static (_, count) => count + 1);
        else if (line.EndsWith("-> Playing", StringComparison.Ordinal))
            Plays = true;
        else if (line.EndsWith("to FetchGuidFromName", StringComparison.Ordinal))
            Journeys = Journeys with { Begun = Journeys.Begun + 1 };
        else if (line.EndsWith("to InRoom", StringComparison.Ordinal))
            Journeys = Journeys with { Ended = Journeys.Ended + 1 };
        else if (line.StartsWith("Warning", StringComparison.Ordinal))
            Warnings.AddOrUpdate(Regex.Replace(line, Changing, "#"), 1, static (_, count) => count + 1);
        // The driver tells each of its states so, and the session the end of the connection.
        else if (line.StartsWith("Error", StringComparison.Ordinal) && !line.Contains("NuvratPlayer: ", StringComparison.Ordinal) && !line.Contains("Client deauthorized", StringComparison.Ordinal))
            Errors.Enqueue(line);
    }

    [GeneratedRegex("Start task - (.*)")]
    private static partial Regex Task();

    /// <summary>Runs in the player's own context.</summary>
    private static (Stage, Func<string[]>) MakeClient(string address, string folder, string locale, int seed, string[] arguments, Action<string> hear)
    {
        EarlierGames.Forget();
        Stage? stage = null;
        stage = new Stage(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly), Seed = seed, RunAside = work => System.Threading.Tasks.Task.Run(() => stage!.Post(work())) });
        stage.Log.Written += (level, text) => hear($"{level} {text}");
        var files = new ProfileFiles(folder);
        App.Start(stage, new Platform
        {
            Sockets = new NetSocketFactory(stage), Web = new NetWeb(stage), Timers = new ThreadTimers(TimeProvider.System), Files = files, Device = new Device(files), Arguments = arguments, Output = hear,
            Settings = new Dictionary<string, string> { ["locale"] = locale, ["server"] = $"{address}/gateway", ["server_status_endpoint"] = $"http://{address}/status", ["web_homepage"] = address },
        });
        stage.Assets.LoadNow("builtin", File.ReadAllBytes(Directory.GetFiles(TestGame.ReadMetadata("Content"), "builtin_*").Single()));
        stage.Scenes.Load("Loading");
        return (stage, static () => Player.instance?.avatar?.data is { inventory: var things } ? [.. things.wearable.Select(static item => item.guid ?? ""), .. things.room.Select(static item => item.guid ?? ""), .. things.emoticons] : []);
    }

    private sealed class OwnClient : AssemblyLoadContext
    {
        protected override Assembly? Load(AssemblyName name) =>
            name.Name is "Nuvra.Client" ? LoadFromAssemblyPath(Path.Combine(AppContext.BaseDirectory, name.Name + ".dll")) : null;
    }
}
