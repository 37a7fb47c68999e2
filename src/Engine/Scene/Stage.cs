using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What a stage is made with. Everything has a value that fits a test.</summary>
public sealed class StageSettings
{
    public ComponentCatalog Catalog { get; init; } = new();
    public TimeProvider RealClock { get; init; } = TimeProvider.System;
    public int Seed { get; init; } = 1;
    /// <summary>Runs slow work beside the game, and then on the game's thread what follows from it. By default both at once.</summary>
    public Action<Func<Action>> RunAside { get; init; } = static work => work()();

    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;
}

/// <summary>
/// The whole running game as an ordinary object: scenes, time, input, sound, interface. It knows no window and no
/// device; a window steps it and draws what it holds, and a test steps it without one.
/// </summary>
public sealed class Stage
{
    private readonly FrameInput m_noInput = new();
    private readonly Lock m_postLock = new();
    private List<Action> m_posted = [];
    private List<Action> m_running = [];

    public Stage(StageSettings? settings = null)
    {
        settings ??= new StageSettings();
        Catalog = settings.Catalog;
        RunAside = settings.RunAside;
        Clock = new Clock(settings.RealClock);
        Random = new RandomSource(settings.Seed);
        Size = new Vector2(settings.Width, settings.Height);
        Lifecycle = new Lifecycle(this);
        Lookup = new Lookup(this);
        Scenes = new Scenes(this);
        Coroutines = new Coroutines(this);
        Assets = new AssetLibrary(this);
        Glyphs = new GlyphCache(Clock);
        Interface = new InterfaceSystem(this);
        Motion = new MotionSystem(this);
        Physics = new PhysicsSystem(this);
        Audio = new AudioSystem(this);
        Cameras = new Cameras(this);
    }

    public ComponentCatalog Catalog { get; }
    public Clock Clock { get; }
    public Log Log { get; } = new();
    public RandomSource Random { get; }
    public Input Input { get; } = new();
    public Lookup Lookup { get; }
    public Scenes Scenes { get; }
    public AssetLibrary Assets { get; }
    public InterfaceSystem Interface { get; }
    public PhysicsSystem Physics { get; }
    public AudioSystem Audio { get; }
    public Cameras Cameras { get; }
    public Lighting Lighting { get; set; } = new();

    /// <summary>Makes pictures of the scene; without a graphics device they are empty.</summary>
    public IOffscreenRenderer Offscreen { get; set; } = new NullOffscreenRenderer();

    /// <summary>The window in pixels.</summary>
    public Vector2 Size { get; set; }

    /// <summary>Does something that takes long on another thread; what it gives back runs on the game's, in a later frame.</summary>
    public Action<Func<Action>> RunAside { get; }

    /// <summary>A screen covers everything while the game gets ready behind it: the window steps on between two pictures.</summary>
    public bool IsCovered { get; set; }

    /// <summary>Set by <see cref="Quit"/>; the window closes after the frame.</summary>
    public bool Ended { get; private set; }

    internal Lifecycle Lifecycle { get; }
    internal Coroutines Coroutines { get; }
    internal MotionSystem Motion { get; }
    internal GlyphCache Glyphs { get; }

    /// <summary>Makes an empty object, as a topmost one of the active scene if no parent is given.</summary>
    public SceneObject Create(string name, SceneObject? parent = null)
    {
        var made = new SceneObject(this, name) { Layer = parent?.Layer ?? 0 };
        made.Attach(parent, Scenes.Active);
        Lifecycle.Refresh(made);
        Lookup.Change();
        return made;
    }

    /// <summary>Runs something on the game's thread at the beginning of the next frame; any thread may call this.</summary>
    public void Post(Action action)
    {
        lock (m_postLock)
            m_posted.Add(action);
    }

    /// <summary>One frame without any input.</summary>
    public void Step(float seconds) => Step(m_noInput, seconds);

    /// <summary>One frame. This is the order in which everything happens.</summary>
    public void Step(FrameInput input, float seconds)
    {
        Clock.BeginFrame(seconds);
        RunPosted();
        Input.Take(input);
        Interface.HandleInput();
        if (Interface.WorldWentDown)
            Physics.Press(Input.Pointer);
        Physics.BeginFrame();
        while (Clock.BeginPhysicsStep())
        {
            Lifecycle.StepPhysics();
            Physics.Step();
            Coroutines.Step(physics: true);
        }
        Physics.EndFrame();
        Lifecycle.StepFrame();
        Coroutines.Step(physics: false);
        Motion.Step();
        Lifecycle.StepLate();
        Scenes.Step();
        Lifecycle.DestroyDoomed();
        Audio.Step();
        Interface.Layout();
    }

    /// <summary>Tells every component that the game lost or regained the player's attention.</summary>
    public void Pause(bool paused) => Lifecycle.Pause(paused);

    public void Quit() => Ended = true;

    private void RunPosted()
    {
        lock (m_postLock)
            (m_posted, m_running) = (m_running, m_posted);
        foreach (var action in m_running)
        {
            try
            {
                action();
            }
            catch (Exception fault)
            {
                Log.Error($"[Stage] An action posted to the game's thread failed: {fault}");
            }
        }
        m_running.Clear();
    }
}
