using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>Something that may go where something else goes.</summary>
public abstract class SiderunnerObjectSpawn : FlightSpawn
{
    protected SiderunnerActivity? m_activity;
    protected Vector3 m_startingSpot;
    protected Vector3 m_followVector;

    /// <summary>It goes where this one goes.</summary>
    [Field] public SceneObject? objectToFollow { get; set; }

    public override void Init(FlightActivity activity)
    {
        m_activity = (SiderunnerActivity)activity;
        m_startingSpot = Object.Position;
        if (objectToFollow != null)
            m_followVector = m_startingSpot - objectToFollow.Position;
    }

    protected void Follow() => Object.Position = objectToFollow!.Position + m_followVector;
}

/// <summary>Something that is in the way. It moves when the moth comes near.</summary>
public class SiderunnerObstacleSpawn : SiderunnerObjectSpawn, ITemplateCheck
{
    public enum Type
    {
        Robot = 0,
        Car = 1,
        Ufo = 2,
        Octopus = 3,
        Rocket = 4,
    }

    public enum MovementType
    {
        None = 0,
        Forward = 1,
        UpDown = 2,
        Follow = 3,
        OsfForward = 4,
    }

    /// <summary>Units before the moth at which it begins to move, and at which one hears it.</summary>
    private const float MOVES_AT = 20;
    private const float APPEARS_AT = 18;

    private const float TURNING = 70;

    private bool m_isMoving, m_isAppeared;

    [Field] public Type type { get; set; }
    [Field] public MovementType movementType { get; set; }

    /// <summary>Units a second, or how fast it goes up and down.</summary>
    [Field] public float speed { get; set; } = 1;

    /// <summary>How far up and down.</summary>
    [Field] public float distance { get; set; }
    [Field] public bool rotate { get; set; }

    string? ITemplateCheck.FindFault() => movementType == MovementType.Follow && objectToFollow == null ? "It follows nobody: write objectToFollow" : null;

    public override void Init(FlightActivity activity)
    {
        base.Init(activity);
        SiderunnerActivity.Obstacles[type.ToString()].Copy(Object).SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
    }

    protected override void OnFrameStep()
    {
        if (m_activity == null)
            return;
        if (m_isMoving)
            Move();
        if (!m_activity.playing || m_isMoving && m_isAppeared)
            return;
        var ahead = Object.Position.X - m_activity.PlayerPosition.X;
        m_isMoving |= ahead < MOVES_AT;
        if (m_isAppeared || ahead >= APPEARS_AT)
            return;
        m_isAppeared = true;
        m_activity.obstacleEnteredScreen(type);
    }

    private void Move()
    {
        if (rotate)
            Object.Turn(new Vector3(0, TURNING * App.Clock.Delta, 0));
        if (movementType == MovementType.Forward)
            Object.Position -= new Vector3(speed * App.Clock.Delta, 0, 0);
        else if (movementType == MovementType.UpDown)
            Object.Position = m_startingSpot + new Vector3(0, MathF.Cos(App.Clock.Time * speed) * distance, 0);
        else if (movementType == MovementType.Follow)
            Follow();
    }
}

/// <summary>Something to collect: one of those whose names begin with its type's.</summary>
public class SiderunnerCollectibleSpawn : SiderunnerObjectSpawn
{
    public enum Type
    {
        Ball = 0,
        BigBall = 1,
        Powerup = 2,
    }

    [Field] public Type type { get; set; }

    public override void Init(FlightActivity activity)
    {
        base.Init(activity);
        if (Choose() is { } original)
            Place(original);
        else
            App.Log.Warning($"Failed to init collectible of type {type}");
    }

    private SceneObject? Choose()
    {
        var name = type.ToString();
        SceneObject? chosen = null;
        var count = 0;
        foreach (var (key, original) in SiderunnerActivity.Collectibles)
            // Each of those that fit is equally likely to be the last one that is taken.
            if (key.StartsWith(name, StringComparison.Ordinal) && Stage.Random.Range(0, ++count) == 0)
                chosen = original;
        return chosen;
    }

    protected override void OnFrameStep()
    {
        if (m_activity == null)
            return;
        if (m_activity.CurrentPowerup == SiderunnerActivity.Powerup.Magnet && type != Type.Powerup)
        {
            var away = m_activity.PlayerPosition - Object.Position;
            var far = away.Length();
            if (far > 0 && far <= m_activity.MagnetRange)
            {
                Object.Position += away / far * Math.Min(m_activity.MagnetForce / far, far);
                return;
            }
        }
        if (objectToFollow != null)
            Follow();
    }
}
