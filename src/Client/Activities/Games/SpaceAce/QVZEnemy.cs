using System.Numerics;
using QVZ.Types;

namespace QVZ;

/// <summary>A painted saucer, or whatever else the stagehands push into the picture.</summary>
public class QVZEnemy : QVZCraft
{
    private const float BANK = 3;
    private const float PUSH_DISTANCE = 1.5f;
    private const float PUSH_SPEED = 10;
    private const float PUSH_TIME = 0.3f;

    private readonly List<int> m_itemChanceArray = [];
    private SceneObject? m_target;
    private Vector3 m_waypoint;
    private float m_waypointTimeCount;
    private float m_heading;
    private bool m_isChasing;
    private bool m_isPushed;

    public QVZEnemy() => shield = 10;

    /// <summary>The heading, in degrees, of one that neither looks nor chases.</summary>
    [Field] public float rotationTarget { get; set; }
    [Field] public string targetTag { get; set; } = Tags.Player;
    [Field] public bool lookAtTarget { get; set; }
    [Field] public bool chaseTarget { get; set; } = true;

    /// <summary>It begins to chase within the first distance, and gives up beyond the second.</summary>
    [Field] public Vector2 chaseRange { get; set; } = new(100, 100);
    [Field] public bool randomWaypoint { get; set; }
    [Field] public float waypointTime { get; set; } = 3;

    /// <summary>Left and bottom, then width and height.</summary>
    [Field] public Rect waypointArea { get; set; } = new(-8, -4, 8, 4);

    /// <summary>It ends where it hits, and is not pushed back.</summary>
    [Field] public bool oneHitMelee { get; set; }
    [Field] public SceneObject? weapon { get; set; }
    [Field] public List<ItemDrop> itemDrops { get; set; } = [];
    [Field] public Vector2 itemDropCount { get; set; } = new(1, 3);
    [Field] public float dropSpread { get; set; }
    [Field] public int score { get; set; } = 1000;

    protected override void OnCreated()
    {
        base.OnCreated();
        for (var i = 0; i < itemDrops.Count; i++)
            for (var share = 0; share < itemDrops[i].dropRate; share++)
                m_itemChanceArray.Add(i);
        if (weapon != null)
            QVZWeapon.Mount(weapon, Object, targetTag);
        Object.Require<Collider>().Entered += Touch;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        m_isChasing = m_isPushed = false;
        m_heading = rotationTarget;
        m_target = Stage.Lookup.ByTag(targetTag);
        if (lookAtTarget && m_target != null)
            Object.LocalEuler = new Vector3(0, 0, m_heading = AngleTo(Object.LocalPosition, m_target.LocalPosition));
        m_waypointTimeCount = 0;
        if (randomWaypoint)
            m_waypoint = DrawWaypoint();
    }

    protected override void OnFrameStep()
    {
        if (m_isPushed)
            return;
        var delta = Stage.Clock.Delta;
        if (randomWaypoint && (m_waypointTimeCount += delta) > waypointTime)
        {
            m_waypointTimeCount = 0;
            m_waypoint = DrawWaypoint();
        }
        if (m_target is not { Live: true })
            return;
        var place = Object.LocalPosition;
        var goal = randomWaypoint ? m_waypoint : m_target.LocalPosition;
        var distance = Vector2.Distance(new Vector2(place.X, place.Y), new Vector2(goal.X, goal.Y));
        if (chaseTarget)
        {
            m_isChasing = m_isChasing ? distance <= chaseRange.Y : distance < chaseRange.X;
            if (m_isChasing)
                m_heading = AngleTo(place, goal);
        }
        if (chaseTarget && !(m_isChasing && distance > speed * delta))
            return;
        place += Way(m_heading) * (speed * delta);
        Object.LocalPosition = place;
        Object.LocalEuler = new Vector3(0, 0, (lookAtTarget ? m_heading : 0) + (place.X - goal.X) * BANK);
    }

    private Vector3 DrawWaypoint() => new(
        Stage.Random.Range(waypointArea.X, waypointArea.X + waypointArea.Width), Stage.Random.Range(waypointArea.Y, waypointArea.Y + waypointArea.Height), 0);

    private void Touch(Collider other)
    {
        if (other.Object.Tag != targetTag)
            return;
        other.Object.Send("ChangeHealth", -meleeDamage);
        MeleeEffect(other.Object);
        if (oneHitMelee)
            ChangeHealth(-healthMax);
        else
            Run(PushBack());
    }

    private IEnumerator<Wait> PushBack()
    {
        m_isPushed = true;
        var goal = Object.LocalPosition - Way(m_heading) * PUSH_DISTANCE;
        for (var left = PUSH_TIME; left > 0;)
        {
            yield return Wait.NextFrame;
            left -= Stage.Clock.Delta;
            Object.LocalPosition = Vector3.Lerp(Object.LocalPosition, goal, Math.Min(1, Stage.Clock.Delta * PUSH_SPEED));
        }
        m_isPushed = false;
    }

    protected override IEnumerator<Wait> Die()
    {
        if (deathEffect != null)
            Copies.Make(deathEffect, Object.LocalPosition, Object.LocalEuler.Z);
        if (itemDrops.Count > 0)
            DropItems((int)MathF.Round(Stage.Random.Range(itemDropCount.X, itemDropCount.Y)));
        if (score != 0)
            Stage.Lookup.ByTag(Tags.GameController)?.Send("AddScore", score);
        if (removeDeadTime > 0)
            yield return Wait.Seconds(removeDeadTime);
        Object.Active = false;
    }

    private void DropItems(int count)
    {
        for (var i = 0; i < count && m_itemChanceArray.Count > 0; i++)
        {
            var angle = Stage.Random.Range(0f, 360f);
            Copies.Make(itemDrops[m_itemChanceArray[Stage.Random.Range(0, m_itemChanceArray.Count)]].item, Object.LocalPosition + Way(angle) * dropSpread);
        }
    }

    /// <summary>From now on it chases and rams this.</summary>
    public void SetTargetTag(string tag)
    {
        targetTag = tag;
        m_target = Stage.Lookup.ByTag(tag) ?? m_target;
    }
}
