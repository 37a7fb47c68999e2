using System.Numerics;

namespace Nuvra.Activities.Flight;

public class SlingObstacleSpawn : FlightSpawn
{
    public enum Type
    {
        Bump = 0,
        Ray = 1,
        Saw = 2,
    }

    public enum MovementType
    {
        None = 0,
        Line = 1,
        Conveyor = 2,
    }

    private Vector3 m_startPosition, m_destVector;
    private bool m_isMoving;

    [Field] public Type type { get; set; }

    /// <summary>To and fro, or there and back in no time.</summary>
    [Field] public MovementType movementType { get; set; }
    [Field] public float speed { get; set; } = 1;
    [Field] public SceneObject? movementDestination { get; set; }
    [Field] public bool rotate { get; set; }
    [Field] public bool rotateClockwise { get; set; }

    /// <summary>Degrees a second.</summary>
    [Field] public float rotationSpeed { get; set; } = 200;

    public override void Init(FlightActivity activity)
    {
        SlingActivity.Obstacles[type.ToString()].Copy(Object).SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        m_startPosition = Object.Position;
        if (movementDestination != null)
            m_destVector = movementDestination.Position - m_startPosition;
        m_isMoving = true;
    }

    protected override void OnFrameStep()
    {
        if (!m_isMoving)
            return;
        if (rotate)
            Object.Turn(new Vector3(0, 0, (rotateClockwise ? -rotationSpeed : rotationSpeed) * App.Clock.Delta));
        var time = App.Clock.Time * speed;
        if (movementType == MovementType.Conveyor)
            Object.Position = m_startPosition + m_destVector * (time - MathF.Floor(time));
        else if (movementType == MovementType.Line)
            Object.Position = m_startPosition + m_destVector * ((1 + MathF.Cos(time)) / 2);
    }
}

public class SlingCollectibleSpawn : FlightSpawn
{
    public enum Type
    {
        Coin = 0,
    }

    [Field] public Type type { get; set; }

    public override void Init(FlightActivity activity) => Place(SlingActivity.Collectibles[type.ToString()]);
}

public class SlingPegSpawn : FlightSpawn
{
    public enum Type
    {
        Normal = 0,
    }

    [Field] public Type type { get; set; }

    public override void Init(FlightActivity activity) => Place(SlingActivity.Pegs[type.ToString()]);
}
