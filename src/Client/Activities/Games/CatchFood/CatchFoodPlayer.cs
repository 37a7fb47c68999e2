using System.Numerics;

namespace Nuvra.Activities.CatchFood;

/// <summary>The mixer on wheels.</summary>
public class CatchFoodPlayer : Component
{
    public enum State
    {
        Idle = 0,
        Moving = 1,
    }

    /// <summary>Degrees by which it leans into its way, and the share of that which it gains in a second.</summary>
    private const float LEAN = 13;
    private const float LEAN_SPEED = 16;

    /// <summary>Degrees of its wheels for each unit of the way.</summary>
    private const float WHEEL_TURN = 380;

    /// <summary>An empty mixer still has a little juice in it.</summary>
    private const float LEAST_JUICE = 0.2f;

    [Bind("GlowEffect")] private SceneObject m_glowEffect = null!;
    [Bind("StartOSF")] private SceneObject m_startOSF = null!;
    [Bind("StartOSF/Label")] private Label m_startLabel = null!;
    [Bind("Look")] private SceneObject m_look = null!;
    [Bind("Juice")] private SpriteWidget m_juice = null!;
    [Bind("WheelL")] private SceneObject m_wheelL = null!;
    [Bind("WheelR")] private SceneObject m_wheelR = null!;
    [Bind("Mouth")] private Collider m_mouth = null!;
    private Vector3 m_moveTarget;
    private State m_state;
    private float m_speed;
    private float m_lean;

    /// <summary>Something fell into it.</summary>
    public event Action<CatchFoodItem>? OnItemCollected;

    public bool moving => m_state == State.Moving;

    public void Init(CatchFoodConfig config)
    {
        m_startLabel.Text = HebrewInput.HebrewFix(CatchFoodConfig.StringTags[CatchFoodConfig.Strings.Start]);
        m_speed = config.playerSpeed;
        SetState(State.Idle);
    }

    /// <summary>It waits for a game.</summary>
    public void SetGlow(bool state)
    {
        m_startOSF.Active = state;
        m_glowEffect.Active = state;
    }

    /// <param name="progress">0 to 1.</param>
    public void SetJuice(float progress) => m_juice.Fill = LEAST_JUICE + (1 - LEAST_JUICE) * Math.Min(progress, 1);

    public void JumpTo(Vector3 target)
    {
        Object.Position = target;
        SetState(State.Idle);
    }

    public void MoveTo(Vector3 target)
    {
        m_moveTarget = target;
        SetState(State.Moving);
    }

    public void SetState(State state) => m_state = state;

    protected override void OnCreated() => m_mouth.Entered += other =>
    {
        if (other.Object.Get<CatchFoodItem>() is { } item)
            OnItemCollected?.Invoke(item);
    };

    /// <summary>By the frame, not by the physics step: it must not stutter.</summary>
    protected override void OnFrameStep()
    {
        var way = 0f;
        if (m_state == State.Moving)
        {
            var left = m_moveTarget - Object.Position;
            var step = m_speed * App.Clock.Delta;
            if (left.Length() > step)
                left = Vector3.Normalize(left) * step;
            else
                SetState(State.Idle);
            Object.Position += left;
            way = left.X;
        }
        var lean = way == 0 ? 0 : -MathF.Sign(way) * LEAN;
        if (way == 0 && MathF.Abs(m_lean) < 0.05f)
            return;
        m_lean += (lean - m_lean) * Math.Min(LEAN_SPEED * App.Clock.Delta, 1);
        m_look.LocalRotation = Poses.Euler(new Vector3(0, 0, m_lean));
        m_wheelL.LocalRotation = m_wheelR.LocalRotation = Poses.Euler(new Vector3(0, 0, -Object.Position.X * WHEEL_TURN));
    }
}
