using System.Numerics;

namespace Nuvra.Activities.LaneRunner;

/// <summary>Something to run into.</summary>
public class RunnerObstacle : Component
{
    /// <summary>Units a second, and what they lose in one.</summary>
    private static readonly Vector3 FLING = new(9, 13, 16);
    private const float FALL = 30;

    [Bind("Look")] private SceneObject m_look = null!;
    private ClipPlayer? m_animation;
    private Vector3 m_lookPosition, m_flight;
    private Quaternion m_lookRotation;
    private bool m_isFlung;

    [Field] public ObstacleType Type { get; set; }

    /// <summary>Along the street.</summary>
    [Field] public int Length { get; set; } = 1;

    /// <summary>It moves when the run has come so near; 0 for one that never waits for it.</summary>
    [Field] public float DistanceToPlayAnimation { get; set; }
    [Field] public float AnimationSpeed { get; set; } = 1;

    protected override void OnCreated()
    {
        m_animation = Object.GetAll<ClipPlayer>(withInactive: true).FirstOrDefault();
        (m_lookPosition, m_lookRotation) = (m_look.LocalPosition, m_look.LocalRotation);
    }

    /// <summary>Stands as it was made, and waits at the first picture of its movement.</summary>
    public void Prepare()
    {
        m_isFlung = false;
        (m_look.LocalPosition, m_look.LocalRotation) = (m_lookPosition, m_lookRotation);
        if (DistanceToPlayAnimation == 0)
            return;
        m_animation?.Stop();
        m_animation?.Rewind();
    }

    /// <summary>Whoever cannot be stopped runs through it, and it flies out of the picture.</summary>
    public void Fling(int side) => (m_isFlung, m_flight) = (true, FLING with { X = FLING.X * side });

    protected override void OnFrameStep()
    {
        if (!m_isFlung)
            return;
        m_flight.Y -= FALL * App.Clock.Delta;
        m_look.LocalPosition += m_flight * App.Clock.Delta;
        m_look.LocalRotation = Quaternion.Normalize(Quaternion.CreateFromAxisAngle(Vector3.Normalize(new Vector3(1, 0, -m_flight.X)), 7 * App.Clock.Delta) * m_look.LocalRotation);
    }

    public void AnimateNear(float playerDistance, float normalizedLogicalSpeed)
    {
        var way = Object.LocalPosition.Z - playerDistance;
        if (DistanceToPlayAnimation == 0 || m_animation is not { Playing: false } || way < 0 || way > DistanceToPlayAnimation)
            return;
        m_animation.SetSpeed(m_animation.Default, AnimationSpeed * normalizedLogicalSpeed);
        m_animation.Play();
    }
}

/// <summary>Something small to collect. The magnet makes it fly.</summary>
public class RunnerCoin : Component
{
    private const float GRAVITATE_LENGTH = 0.75f;

    private SceneObject? m_gravitateTowards;
    private Vector3 m_startingPosition;
    private float m_timer;

    [Field] public CoinType Type { get; set; }

    /// <summary>What it is worth to the bar.</summary>
    [Field] public float Value { get; set; } = 1;

    public bool isGravitating => m_gravitateTowards != null;

    public void GravitateTowards(SceneObject target) => (m_gravitateTowards, m_startingPosition, m_timer) = (target, Object.LocalPosition, 0);

    protected override void OnPhysicsStep()
    {
        if (m_gravitateTowards == null)
            return;
        m_timer += Clock.PhysicsStep;
        var part = Easing.Apply(0, 1, m_timer, GRAVITATE_LENGTH, EasingType.IN_CUBIC);
        Object.LocalPosition = Vector3.Lerp(m_startingPosition, m_gravitateTowards.LocalPosition, part);
        if (m_timer >= GRAVITATE_LENGTH)
            m_gravitateTowards = null;
    }

    protected override void OnDisabled() => m_gravitateTowards = null;
}

/// <summary>Something that helps for a while.</summary>
public class RunnerPowerup : Component
{
    [Field] public Powerup Type { get; set; }
}

/// <summary>Things of several kinds that are made before the first run, and in it only switched on and off.</summary>
internal sealed class RunnerPool<TKind, T>(Func<T, TKind> kindOf) where TKind : struct, Enum where T : Component
{
    private readonly Dictionary<TKind, Queue<T>> m_free = [];

    /// <summary>What lies on the street.</summary>
    public List<T> Placed { get; } = [];

    /// <summary>Makes copies of all templates, in mixed order.</summary>
    public void Fill(IEnumerable<T> templates, SceneObject parent, Func<TKind, int> count)
    {
        foreach (var kind in templates.GroupBy(kindOf))
        {
            var made = kind.SelectMany(template => Enumerable.Range(0, count(kind.Key)).Select(_ => template.Object.Copy(parent).Require<T>())).ToList();
            made.ForEach(static thing => thing.Object.Active = false);
            Utils.ShuffleList(made);
            m_free[kind.Key] = new Queue<T>(made);
        }
    }

    /// <summary>Puts the one that has rested longest on the street; null when all lie there, or there is no such kind.</summary>
    public T? Place(TKind kind, Vector3 place)
    {
        if (!m_free.TryGetValue(kind, out var free) || !free.TryDequeue(out var thing))
            return null;
        thing.Object.LocalPosition = place;
        thing.Object.Active = true;
        Placed.Add(thing);
        return thing;
    }

    public void TakeBack(T thing)
    {
        if (!Placed.Remove(thing))
            return;
        thing.Object.Active = false;
        m_free[kindOf(thing)].Enqueue(thing);
    }

    public void TakeBackAll()
    {
        while (Placed.Count > 0)
            TakeBack(Placed[^1]);
    }
}
