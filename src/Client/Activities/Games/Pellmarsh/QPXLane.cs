using System.Numerics;

namespace Pellmarsh;

/// <summary>
/// Sends things across its lane, one behind the other, from one end to the other and again. They hang beside the lane, so each
/// needs a <see cref="QPXRemoveAfterDistance"/> of its own.
/// </summary>
public class QPXLane : Component
{
    private readonly List<SceneObject> m_movingObjectsList = [];
    private Vector3 m_from;
    private Vector3 m_to;
    private float m_speed;
    private float m_moveDelayCount;

    /// <summary>Both ends, seen from the lane.</summary>
    [Field] public Vector3 laneStart { get; set; } = new(0, 0, -7);
    [Field] public Vector3 laneEnd { get; set; } = new(0, 0, 7);
    [Field] public List<SceneObject> movingObjects { get; set; } = [];

    /// <summary>How many there are: the second number only just, so 1 3 makes one or two.</summary>
    [Field] public Vector2 movingObjectsNumber { get; set; } = new(1, 3);

    /// <summary>Half the longest of them, or they stand in one another.</summary>
    [Field] public float minimumObjectGap { get; set; } = 1;

    /// <summary>Metres a second.</summary>
    [Field] public Vector2 moveSpeed { get; set; } = new(0.5f, 1);

    /// <summary>-1 leads from the end to the start.</summary>
    [Field] public int moveDirection { get; set; } = 1;
    [Field] public bool randomDirection { get; set; } = true;
    [Field] public bool forceReverse { get; set; }

    /// <summary>Seconds before each crossing.</summary>
    [Field] public float moveDelay { get; set; }

    /// <summary>Shows in the last seconds before one.</summary>
    [Field] public SceneObject? warningEffect { get; set; }
    [Field] public float warningTime { get; set; } = 2;

    public IReadOnlyList<SceneObject> movingObjectsList => m_movingObjectsList;

    /// <summary>The lane has its place by now.</summary>
    protected override void OnStarted()
    {
        if (forceReverse || randomDirection && Stage.Random.Range(0f, 1f) > 0.5f)
            moveDirection = -1;
        m_speed = Stage.Random.Range(moveSpeed.X, moveSpeed.Y);
        var (start, end) = (Object.LocalPosition + laneStart, Object.LocalPosition + laneEnd);
        (m_from, m_to) = moveDirection == -1 ? (end, start) : (start, end);
        var count = (int)MathF.Floor(Stage.Random.Range(movingObjectsNumber.X, movingObjectsNumber.Y));
        var slot = Vector3.Distance(start, end) / Math.Max(1, count);
        var way = Vector3.Normalize(end - start);
        for (var i = 0; i < count; i++)
        {
            var place = moveDelay > 0 ? m_from : start + way * (i * slot + Stage.Random.Range(minimumObjectGap, slot - minimumObjectGap));
            var thing = movingObjects[Stage.Random.Range(0, movingObjects.Count)].Copy(Object.Parent, Object.Parent!.ToWorld(place));
            thing.LocalRotation = Poses.LookAlong(m_to - m_from, Vector3.UnitY);
            thing.Active = moveDelay <= 0;
            if (thing.Get<ClipPlayer>() is { Default.Length: > 0 } clips)
                clips.SetSpeed(clips.Default, m_speed);
            m_movingObjectsList.Add(thing);
        }
        m_moveDelayCount = moveDelay;
        Warn(false);
    }

    protected override void OnFrameStep()
    {
        foreach (var thing in m_movingObjectsList)
            if (thing.Exists())
                Move(thing);
    }

    private void Move(SceneObject thing)
    {
        if (m_moveDelayCount > 0)
        {
            thing.Active = false;
            if (m_moveDelayCount < warningTime)
                Warn(true);
            // Shared by all on the lane: two wait half as long.
            m_moveDelayCount -= Stage.Clock.Delta;
            return;
        }
        thing.Active = true;
        Warn(false);
        var way = m_to - thing.LocalPosition;
        var (distance, step) = (way.Length(), m_speed * Stage.Clock.Delta);
        if (distance > step)
        {
            thing.LocalPosition += way * (step / distance);
            return;
        }
        thing.LocalPosition = m_from;
        m_moveDelayCount = moveDelay;
    }

    private void Warn(bool show)
    {
        if (warningEffect != null)
            warningEffect.Active = show;
    }
}

/// <summary>Goes when the camera has left it behind.</summary>
public class QPXRemoveAfterDistance : Component
{
    private SceneObject? m_cameraObject;

    [Field] public float distance { get; set; } = 20;

    protected override void OnCreated() => m_cameraObject = Stage.Lookup.First<QPXGameController>()?.cameraObject;

    protected override void OnFrameStep()
    {
        if (m_cameraObject != null && Object.Position.X < m_cameraObject.Position.X - distance)
            Object.Destroy();
    }
}
