using System.Reflection;
using System.Text;
using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Chat;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.Tests;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Play.Tests;

/// <summary>
/// The whole game without a window: the true client, and a true world server behind links in this process. Time passes
/// only when a test lets it. Each error and missing binding in the log fails the test, unless it was expected.
/// </summary>
public sealed class TestGame : IDisposable
{
    public const float Frame = 1 / 30f;

    internal static readonly string[] Cities = ["viz", "london", "kruger", "devad", "ruvuzizur", "hollywood"];

    /// <summary>The last missions of what an older player has behind it.</summary>
    private static readonly string[] s_over = ["ftue-ways", "viz-ducklings-party", .. Enumerable.Range(1, 10).Select(static level => $"ranked-{level}")];

    /// <summary>What the other cities ask of who comes there.</summary>
    private static readonly string[] s_overElsewhere = ["london-fox-party", "devad-wool-party", "ruvuzizur-cold-party", "hollywood-film-premiere", "kruger-sock-found"];

    private readonly string m_folder;
    private readonly bool m_isFolderKept;
    private readonly List<string> m_faults = [];
    private readonly List<string> m_expected = [];
    private readonly TestClock m_clock = new();
    private readonly StepTimers m_timers = new();
    private readonly SimulatedPointer m_pointer;

    /// <summary>The avatar whose gift of the day is out of the way.</summary>
    private string? m_served;

    /// <param name="folder">Of an earlier game, whose player and server go on; whoever made it takes it away.</param>
    public TestGame(string locale = "en_US", bool serverIsUp = true, string? folder = null, bool isMobile = false, params string[] arguments)
    {
        m_folder = folder ?? Directory.CreateTempSubdirectory("nuvra").FullName;
        m_isFolderKept = folder != null;
        EarlierGames.Forget();
        Stage = new Stage(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly), RealClock = m_clock, RunAside = RunAside });
        Stage.Log.Written += (level, text) =>
        {
            Log.Add($"{level} {text}");
            if (level == LogLevel.Error || text.Contains("Could not bind", StringComparison.Ordinal) || text.Contains("undefined sound effect", StringComparison.Ordinal) || text.Contains("There is no track", StringComparison.Ordinal))
                m_faults.Add(text);
        };
        m_pointer = new SimulatedPointer(Stage, Step);
        Network = new TestNetwork(Stage, m_clock, Path.Combine(m_folder, "server"), ReadMetadata("Content"), ReadMetadata("World"));
        if (serverIsUp)
            Network.Start();
        var files = new ProfileFiles(Path.Combine(m_folder, "profile"));
        App.Start(Stage, new Platform { Sockets = Network, Web = Network, Timers = m_timers, Files = files, Device = new Device(files), IsMobile = isMobile, Arguments = arguments, Output = Output.Add, Settings = new Dictionary<string, string> { ["locale"] = locale } });
        Stage.Assets.LoadNow("builtin", File.ReadAllBytes(Directory.GetFiles(ReadMetadata("Content"), "builtin_*").Single()));
        ChatClient.OnRoomJoined += message => Room = message.roomId;
        Stage.Scenes.Load("Loading");
        Step(new FrameInput());
    }

    public Stage Stage { get; }

    public TestNetwork Network { get; }

    public List<string> Log { get; } = [];

    /// <summary>What the client wrote to the program's standard output.</summary>
    public List<string> Output { get; } = [];

    public float FrameSeconds { get; set; } = Frame;

    /// <summary>Nobody has told the player of the first level. Otherwise the test begins after that: the popup would cover what it looks at.</summary>
    public bool IsFirstLevelNew { get; init; }

    /// <summary>The story of the beach is still to come. Otherwise it is over, for its popups would cover what a test looks at.</summary>
    public bool IsStoryNew { get; init; }

    /// <summary>The missions of the timed event run. Otherwise nobody plays them: they pay, and celebrate, for what a test does.</summary>
    public bool HasEvent { get; init; }

    /// <summary>The gift of the day waits for whoever comes into the world. Otherwise somebody has taken it: it would cover what the test looks at.</summary>
    public bool IsGiftNew { get; init; }

    /// <summary>Reads packages and pictures on other threads, as the window does. Only for measures: frames have to come in real time then.</summary>
    public bool HasThreads { get; init; }

    /// <summary>What the last frame really took, without the server.</summary>
    public TimeSpan LastStep { get; private set; }

    /// <summary>What it took of the managed memory, in bytes.</summary>
    public long LastTaken { get; private set; }

    /// <summary>What brings the client up; none once that is done.</summary>
    public static Loader? Loader => App.stage.Lookup.First<Loader>();

    public string Screen => MenuManager.Instance?.currentScreenName ?? "";

    /// <summary>Where one stands, as the server knows it.</summary>
    public string? Room { get; private set; }

    /// <summary>The popup that the player sees: one that waits for something is not there yet.</summary>
    public string Popup => PopupManager.Instance is { } popups && popups.GetCurrentPopup() is { Object.Active: true } ? popups.currentPopupName : "";

    /// <summary>Says that lines with this text belong to the test.</summary>
    public void Expect(string text) => m_expected.Add(text);

    public void Click(string path) => m_pointer.Click(path);

    /// <summary>The second half of a double click, on whatever is there by now.</summary>
    public void ClickAgain()
    {
        m_pointer.PressAt(Stage.Input.Pointer);
        m_pointer.Release();
    }

    public void Drag(string path, System.Numerics.Vector2 way) => m_pointer.Drag(path, way);

    /// <summary>Clicks where a place of the world lies in the picture.</summary>
    public void ClickWorld(System.Numerics.Vector3 place)
    {
        var pixel = Stage.Cameras.Main!.ToScreen(place);
        m_pointer.PressAt(new(pixel.X, pixel.Y));
        m_pointer.Release();
    }

    /// <summary>Types a line into the chosen field, and Enter.</summary>
    public void Type(string line)
    {
        foreach (var letter in line)
            Step(new FrameInput().Type(letter.ToString()));
        Step(new FrameInput().Press(Key.Enter).Release(Key.Enter));
    }

    /// <summary>Presses the button of any popup; true once there is none.</summary>
    public bool ClickAway()
    {
        if (Popup.Length == 0)
            return PopupManager.Instance is not { showing: true };
        Run(0.5f);
        if (Popup.Length > 0)
            Click($"{Popup}/Panel/OkButton");
        return false;
    }

    /// <summary>Plays moves as a mini-game's "play.txt" lists them.</summary>
    /// <param name="moves">A line each.</param>
    /// <param name="other">Sends what the other player of a game for two does.</param>
    public void Play(string moves, Action<string>? other = null) => new InputScript(Stage, Step, FrameSeconds) { Other = other }.Play(moves);

    public string TextOf(string path) => m_pointer.Find(path).Require<Label>().Text;

    public void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += FrameSeconds)
            Step(new FrameInput());
    }

    /// <summary>Lets the clock go on without playing.</summary>
    public void Skip(TimeSpan time) => m_clock.Advance((float)time.TotalSeconds);

    /// <summary>Plays until something is so, and fails when it takes longer than it may.</summary>
    public void RunUntil(Func<bool> isSo, float atMost, [System.Runtime.CompilerServices.CallerArgumentExpression(nameof(isSo))] string what = "")
    {
        for (var time = 0f; !isSo(); time += FrameSeconds)
        {
            Assert.True(time < atMost, $"After {atMost} s there is still no {what}. Screen '{Screen}', popup '{Popup}'. The log ends:\n{string.Join('\n', Log.TakeLast(15))}");
            Step(new FrameInput());
        }
    }

    /// <summary>Loads, logs in and arrives, as each start of the game does.</summary>
    public void EnterWorld() => RunUntil(static () => Game.instance is { idle: true }, atMost: 30);

    /// <summary>Another player comes to where this one is.</summary>
    internal TestClient Meet(string device = "another")
    {
        var already = AvatarManager.instance!.count;
        var (gateway, name, password) = Register(device);
        var login = gateway.Get("auth/login", new { username = name, password });
        var pass = $"{login["avatar"]}|{login["id"]}|{Game.instance!.currentRealm}";
        var other = new TestClient(Network.Server, "/" + Convert.ToBase64String(Encoding.UTF8.GetBytes(pass)), []) { Login = login };
        other.Chat(new { message = "join", roomId = Room });
        RunUntil(() => AvatarManager.instance is { active: true } avatars && avatars.count > already, 5);
        other.Heard();
        return other;
    }

    /// <summary>Brother and sister play one after the other, and the game is not closed between them.</summary>
    internal void ChangePlayer()
    {
        var (_, name, password) = Register("another");
        Game.instance!.ForceDisconnect(Game.DisconnectState.ChangeAvatar);
        RunUntil(() => Screen == "LoginExistingScreen", atMost: 20);
        AuthClient.instance!.Authenticate(name, password, true, true);
        EnterWorld();
    }

    internal (TestClient Gateway, string Name, string Password) Register(string device)
    {
        var gateway = new TestClient(Network.Server, "/gateway", new() { ["x-nuvra-version"] = "1.3.50", ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[18]) });
        var account = gateway.Get("auth/register_temporary", new { deviceId = device });
        return (gateway, (string)account["username"]!, (string)account["password"]!);
    }

    public void Dispose()
    {
        Network.Dispose();
        if (!m_isFolderKept)
            Directory.Delete(m_folder, recursive: true);
        Assert.DoesNotContain(m_faults, fault => !m_expected.Exists(text => fault.Contains(text, StringComparison.Ordinal)));
    }

    public void Step(FrameInput input)
    {
        m_clock.Advance(FrameSeconds);
        m_timers.Advance(FrameSeconds);
        Network.Step();
        if (!IsFirstLevelNew && Player.instance?.avatar?.data is { } record && !record.HasTrackedEvent(GradeUpPopup.LAST_LEVEL))
        {
            // The story is for those who have been welcomed, and risen once.
            if (IsStoryNew)
                record.levels = [new() { guid = AvatarModel.GENERAL_LEVEL, xp = 2 }];
            record.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, IsStoryNew ? 2 : 1);
        }
        if (Player.instance?.avatar?.data is { missions.Length: 0 } newcomer)
            newcomer.missions = Array.ConvertAll([.. IsStoryNew ? [] : s_over, .. s_overElsewhere], static name => new MissionStateModel { guid = name, state = MissionStateModel.MissionStatus.Claimed });
        if (!HasEvent && Screen == "HUD" && EventManager.instance is { activeMissions.Count: > 0 } events)
            events.Teardown();
        var (start, taken) = (TimeProvider.System.GetTimestamp(), GC.GetAllocatedBytesForCurrentThread());
        Stage.Step(input, FrameSeconds);
        (LastStep, LastTaken) = (TimeProvider.System.GetElapsedTime(start), GC.GetAllocatedBytesForCurrentThread() - taken);
        if (!IsGiftNew && Screen is ("HUD" or "DailyBonus") && Player.instance?.avatar?.guid is { } guid && guid != m_served)
            TakeGift(guid);
    }

    private void RunAside(Func<Action> work)
    {
        if (HasThreads)
            Task.Run(() => Stage.Post(work()));
        else
            work()();
    }

    private void TakeGift(string avatar)
    {
        m_served = avatar;
        DailyBonusManager.instance!.DispatchClaimed();
        // In place of the one that is about to lead there.
        MenuManager.Instance!.SetScreen("HUD", true);
    }

    /// <summary>Puts all packages onto a stage that has no game.</summary>
    internal static void LoadContent(Stage stage)
    {
        EarlierGames.Forget();
        App.Start(stage, null!);
        foreach (var file in Directory.GetFiles(ReadMetadata("Content"), "*_*"))
            stage.Assets.LoadNow(Path.GetFileName(file)[..^33], File.ReadAllBytes(file));
    }

    internal static string ReadMetadata(string key) =>
        typeof(TestGame).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(entry => entry.Key == key).Value!;
}

/// <summary>A clock that stands still between frames.</summary>
internal sealed class TestClock : TimeProvider
{
    private DateTimeOffset m_now = new(2026, 12, 1, 12, 0, 0, TimeSpan.Zero);

    public override DateTimeOffset GetUtcNow() => m_now;

    public override TimeZoneInfo LocalTimeZone => TimeZoneInfo.Utc;

    public void Advance(float seconds) => m_now += TimeSpan.FromSeconds(seconds);
}

/// <summary>Timers that tick between frames.</summary>
internal sealed class StepTimers : ITimers
{
    private readonly List<StepTimer> m_timers = [];

    public IDisposable Start(TimeSpan interval, bool repeat, Action tick)
    {
        var timer = new StepTimer(this, interval.TotalSeconds, repeat, tick) { Left = interval.TotalSeconds };
        m_timers.Add(timer);
        return timer;
    }

    public void Advance(float seconds)
    {
        foreach (var timer in m_timers.ToArray())
            if ((timer.Left -= seconds) <= 0)
            {
                timer.Left = timer.Interval;
                if (!timer.Repeats)
                    timer.Dispose();
                timer.Tick();
            }
    }

    private sealed record StepTimer(StepTimers Owner, double Interval, bool Repeats, Action Tick) : IDisposable
    {
        public double Left { get; set; }

        public void Dispose() => Owner.m_timers.Remove(this);
    }
}
