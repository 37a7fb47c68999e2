using System.Numerics;

namespace Nuvra.Engine;

public enum BodyKind
{
    /// <summary>Falls, bounces and is pushed.</summary>
    Free,

    /// <summary>Code, a tween or a clip moves its object; it pushes others and nothing pushes it.</summary>
    Driven,

    /// <summary>Stands.</summary>
    Fixed,
}

/// <summary>
/// Makes the colliders on its object and below solid: they bounce off other bodies and pile up. Triggers among them only tell
/// who comes. The object is drawn between two physics steps; where the body truly is, its <see cref="Position"/> says.
/// </summary>
[Element("body")]
public sealed class Body : Component, ITemplateCheck
{
    private Pose m_now;
    private Pose m_past;

    /// <summary>The version of the object's pose that this body gave it: any other one came from outside.</summary>
    private int m_given = -1;

    /// <summary>Moves in x and y only, and turns about z.</summary>
    [Field] public bool InPlane { get; set; }

    [Field] public BodyKind Kind { get; set; }
    [Field] public float Mass { get; set; } = 1;

    /// <summary>Share of the speed that is lost in a second, and of the spin; above 1 it comes to rest quickly.</summary>
    [Field] public float Drag { get; set; }
    [Field] public float SpinDrag { get; set; }

    [Field] public float GravityScale { get; set; } = 1;

    /// <summary>How much of its speed it gets back from a bounce, 0 to 1; of two bodies the livelier one counts.</summary>
    [Field] public float Bounce { get; set; }

    [Field] public float Friction { get; set; } = 0.4f;

    /// <summary>Bounces may turn it.</summary>
    [Field] public bool Turns { get; set; } = true;

    /// <summary>Bodies of the same group pass through each other; 0 is none. It is read when the body gets its colliders.</summary>
    [Field] public int Group { get; set; }

    /// <summary>Units a second. A body that is switched off loses it.</summary>
    public Vector3 Velocity { get; set; }

    /// <summary>Degrees a second about each axis.</summary>
    public Vector3 Spin { get; set; }

    /// <summary>Where it is; setting it puts it there without touching anything on the way.</summary>
    public Vector3 Position
    {
        get => m_given == Object.PoseVersion ? m_now.Place : Object.Position;
        set
        {
            Object.Position = value;
            Jump();
        }
    }

    /// <summary>How often it was put somewhere, instead of moving there.</summary>
    internal int Jumps { get; private set; }

    /// <summary>Pushes for one physics step: 350 gives 7 units a second to a mass of 1.</summary>
    public void Push(Vector3 force)
    {
        if (Kind == BodyKind.Free)
            Velocity += force / Mass * Clock.PhysicsStep;
    }

    string? ITemplateCheck.FindFault() => !InPlane ? "Bodies move in a plane only so far: write inPlane=\"true\"" : Mass <= 0 ? "A body has a mass above 0" : null;

    protected internal override void OnEnabled() => Jump();

    protected internal override void OnDisabled() => Velocity = Spin = Vector3.Zero;

    /// <summary>Takes over a pose that the object was given by others.</summary>
    internal Pose TakePose()
    {
        if (m_given != Object.PoseVersion)
            Jump();
        return m_now;
    }

    /// <summary>Begins a frame of a driven body: its object has moved on.</summary>
    internal void Follow()
    {
        m_past = m_now;
        m_now = new Pose(Object.Position, Object.Rotation);
    }

    /// <summary>Where a driven body was at a part of its last frame; below 0 is before it.</summary>
    internal Pose Way(float part) => Pose.Between(m_past, m_now, part);

    /// <summary>A physics step has moved it.</summary>
    internal void Move(Pose pose)
    {
        m_past = m_now;
        m_now = pose;
        Show(1);
    }

    /// <summary>No physics step moves it for now.</summary>
    internal void Rest()
    {
        if (m_past != m_now)
            Move(m_now);
    }

    /// <summary>Puts the object between the last two physics steps, unless others have put it elsewhere since.</summary>
    internal void Draw(float part)
    {
        TakePose();
        if (m_past != m_now)
            Show(part);
    }

    private void Show(float part)
    {
        var pose = Pose.Between(m_past, m_now, part);
        Object.Position = pose.Place;
        Object.Rotation = pose.Turn;
        m_given = Object.PoseVersion;
    }

    private void Jump()
    {
        m_now = m_past = new Pose(Object.Position, Object.Rotation);
        m_given = Object.PoseVersion;
        Jumps++;
    }

    internal readonly record struct Pose(Vector3 Place, Quaternion Turn)
    {
        public static Pose Between(in Pose a, in Pose b, float part) =>
            a == b ? a : new Pose(a.Place + (b.Place - a.Place) * part, Quaternion.Slerp(a.Turn, b.Turn, part));
    }
}
