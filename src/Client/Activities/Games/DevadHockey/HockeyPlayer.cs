using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>One half of the table, in which a mallet stays.</summary>
public class HockeyInteractiveZone : Component
{
    [Bind(".")] private BoxCollider m_shape = null!;

    public Rect limits { get; private set; }

    protected override void OnCreated()
    {
        var bounds = m_shape.Bounds;
        limits = new Rect(bounds.Min.X, bounds.Min.Y, bounds.Size.X, bounds.Size.Y);
    }

    public bool Contains(Vector3 place) => limits.Contains(new Vector2(place.X, place.Y));

    public Vector3 Clamp(Vector3 place) => new(Math.Clamp(place.X, limits.X, limits.Right), Math.Clamp(place.Y, limits.Y, limits.Top), place.Z);
}

/// <summary>A mallet. It never leaves its half, whoever moves it.</summary>
public class HockeyPlayer : Component
{
    [Field] private HockeyInteractiveZone m_zone = null!;
    [Bind(".")] private Body m_rigidBody = null!;
    private HockeyUserInput? m_userInput;
    private HockeyAI? m_ai;

    public HockeyInteractiveZone zone => m_zone;

    protected override void OnCreated()
    {
        m_userInput = Object.Get<HockeyUserInput>();
        m_ai = Object.Get<HockeyAI>();
    }

    public void Init(HockeyConfig config, Vector3 start)
    {
        MoveTo(start);
        m_ai?.Init(config, new Vector2(start.X, start.Y));
    }

    /// <summary>Lets it play.</summary>
    /// <param name="serves">The puck rests on its side.</param>
    public void Begin(bool serves)
    {
        m_userInput?.SetState(HockeyUserInput.State.Idle);
        if (serves)
            m_ai?.SetStateToStarting();
        else
            m_ai?.SetStateToIdle();
    }

    public void Stop()
    {
        m_rigidBody.Velocity = Vector3.Zero;
        m_userInput?.SetState(HockeyUserInput.State.Disabled);
        m_ai?.SetStateToDisabled();
    }

    public void MoveTo(Vector3 place) => m_rigidBody.Position = place;

    public void Improve() => m_ai?.Improve();

    protected override void OnFrameStep()
    {
        var place = m_rigidBody.Position;
        var inside = m_zone.Clamp(place);
        if (inside.X > m_zone.limits.X && inside.X < m_zone.limits.Right)
            return;
        m_rigidBody.Velocity = Vector3.Zero;
        MoveTo(inside);
    }
}

/// <summary>The player's hand: while the pointer is held, the mallet follows it.</summary>
public class HockeyUserInput : StateComponent<HockeyUserInput.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        Dragged = 2,
    }

    /// <summary>How fast the mallet follows: its velocity is the way to go times this times the length of a frame.</summary>
    private const float FOLLOW = 2000;

    /// <summary>Whoever has dragged it for so many seconds needs no hand that shows how.</summary>
    private const float TRIED = 0.2f;

    [Bind(".")] private Body m_rigidBody = null!;
    [Bind(".")] private HockeyPlayer m_player = null!;
    [Bind("/HockeyGame/CameraRig/GameCamera")] private Camera m_camera = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;

    protected override void OnEnter(State state)
    {
        if (state != State.Disabled)
            Object.SetLayer(state == State.Dragged ? Layers.Default : Layers.Interactive, withChildren: false);
    }

    protected override void OnStep()
    {
        if (m_state == State.Idle && Stage.Input.PointerIsDown)
            SetState(State.Dragged);
        else if (m_state == State.Dragged && !Stage.Input.PointerIsDown)
            SetState(State.Idle);
        if (m_state == State.Dragged && m_timer > TRIED)
            m_hint.Active = false;
        if (m_state == State.Dragged && m_camera.RayThrough(Stage.Input.Pointer).Meets(Vector3.Zero, Vector3.UnitZ, out var point))
            m_rigidBody.Velocity = (m_player.zone.Clamp(point) - m_rigidBody.Position) * Pull(App.Clock.Delta);
    }

    /// <summary>In a slow frame the mallet would shoot past its goal, further each time: it goes at most all of the way.</summary>
    public static float Pull(float frame) => frame <= 0 ? 0 : Math.Min(FOLLOW * frame, 1 / frame);
}
