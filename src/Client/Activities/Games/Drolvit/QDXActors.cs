using System.Numerics;
using DrolvitGame.Types;

namespace DrolvitGame;

/// <summary>Runs straight to where it is sent.</summary>
public class QDXPlayer : Component
{
    private const float RESCALE_SPEED = 5;
    private const float RESCALE_TIME = 1;
    private const float AT_REST = 0.02f;

    private Vector3 m_targetPosition;

    /// <summary>Plays "Rest", "Run" and "Fly".</summary>
    [Field] public ClipPlayer? animatorObject { get; set; }
    [Field] public float moveSpeed { get; set; } = 3;
    [Field] public float speedMultiplier { get; set; } = 1;
    [Field] public SceneObject? deathEffect { get; set; }

    public bool isDead { get; private set; }
    public bool isImmortal { get; private set; }
    public bool isKiller { get; private set; }
    public bool isFlying { get; private set; }

    protected override void OnFrameStep()
    {
        var way = m_targetPosition - Object.LocalPosition;
        var distance = way.Length();
        animatorObject?.CrossFade(isFlying ? "Fly" : distance > AT_REST ? "Run" : "Rest");
        if (distance <= 0)
            return;
        Object.LocalRotation = Poses.LookAlong(way, Vector3.UnitY);
        Object.LocalPosition += way * Math.Min(1, moveSpeed * speedMultiplier * Stage.Clock.Delta / distance);
    }

    public void SetTargetPosition(Vector3 targetValue) => m_targetPosition = targetValue;

    public void SetSpeedMultiplier(float setValue)
    {
        speedMultiplier = setValue;
        isFlying = setValue > 1;
    }

    public void Rescale(float targetScale) => Run(Grow(targetScale));

    private IEnumerator<Wait> Grow(float targetScale)
    {
        for (var left = RESCALE_TIME - Clock.PhysicsStep; left > 0; left -= Clock.PhysicsStep)
        {
            Object.LocalScale = new Vector3(float.Lerp(Object.LocalScale.X, targetScale, Clock.PhysicsStep * RESCALE_SPEED));
            yield return Wait.NextPhysicsStep;
        }
        Object.LocalScale = new Vector3(targetScale);
    }

    public void ToggleImmortal() => isImmortal = !isImmortal;

    public void ToggleKiller() => isKiller = !isKiller;

    public void Die()
    {
        if (isImmortal || isDead)
            return;
        isDead = true;
        if (deathEffect != null)
            deathEffect.Copy(Object.Parent, Object.Position, Object.Rotation).Active = true;
        Object.Destroy();
        Stage.Lookup.ByTag(Tags.GameController)?.Send("GameOver", "1.5");
    }
}

/// <summary>Lies in the sand until somebody takes it.</summary>
public class QDXItem : Component
{
    /// <summary>Part of the name of whoever may take it.</summary>
    [Field] public string touchTargetTag { get; set; } = Tags.Player;
    [Field] public List<TouchFunction> touchFunctions { get; set; } = [];
    [Field] public SceneObject? pickupEffect { get; set; }
    [Field] public bool removeOnPickup { get; set; } = true;
    [Field] public string spawnAnimation { get; set; } = "";
    [Field] public string idleAnimation { get; set; } = "";
    [Field] public string soundPickup { get; set; } = "";

    public bool isPickedUp { get; private set; }

    protected override void OnCreated() => Object.Require<Collider>().Entered += Touch;

    public void Init() => PlayAnimation(spawnAnimation, idleAnimation);

    public void PlayAnimation(string firstAnimation, string defaultAnimation)
    {
        if (Object.Get<ClipPlayer>() is not { } clips)
            return;
        clips.Stop();
        clips.Play(firstAnimation);
        clips.Queue(defaultAnimation);
    }

    private void Touch(Collider other)
    {
        if (isPickedUp || !other.Object.Name.Contains(touchTargetTag, StringComparison.Ordinal))
            return;
        isPickedUp = true;
        foreach (var function in touchFunctions)
            function.Run(Object, other.Object);
        if (pickupEffect != null)
            pickupEffect.Copy(Object.Parent, Object.Position).Active = true;
        if (removeOnPickup)
            Object.Destroy();
        ActivityBase.PlaySound(soundPickup);
    }

    /// <summary>Somebody swallows it.</summary>
    public void Die() => Object.Destroy();
}

/// <summary>Only ever goes forward, and needs metres to turn to where the player was.</summary>
public class QDXEnemy : Component
{
    /// <summary>Radians a second.</summary>
    private const float TURN_SPEED = 0.5f;

    /// <summary>Shared by all. Each game brings another one.</summary>
    private static SceneObject? s_gameController;

    private QDXGameController m_gameController = null!;
    private Vector3 m_targetPosition;
    private float m_changeTargetTimeCount;

    /// <summary>Least x and z, then largest x and z.</summary>
    [Field] public Rect gameAreaLimits { get; set; }
    [Field] public float changeTargetTime { get; set; } = 5;
    [Field] public float moveSpeed { get; set; } = 1;
    [Field] public List<TouchFunction> touchFunctions { get; set; } = [];
    [Field] public string soundHitTarget { get; set; } = "";

    protected override void OnCreated() => Object.Require<Collider>().Entered += Touch;

    public void Init()
    {
        if (!s_gameController.Exists())
            s_gameController = Stage.Lookup.ByTag(Tags.GameController);
        m_gameController = s_gameController!.Require<QDXGameController>();
        m_changeTargetTimeCount = changeTargetTime;
        m_targetPosition = new Vector3(Stage.Random.Range(gameAreaLimits.X, gameAreaLimits.Width), 0, Stage.Random.Range(gameAreaLimits.Y, gameAreaLimits.Height));
    }

    public void SetGameAreaLimits(Rect setValue) => gameAreaLimits = setValue;

    protected override void OnFrameStep()
    {
        var delta = Stage.Clock.Delta;
        var (sin, cos) = MathF.SinCos(Heading(Vector3.Transform(Vector3.UnitZ, Object.LocalRotation)));
        Object.LocalPosition += new Vector3(sin, 0, cos) * (moveSpeed * delta);
        var way = m_targetPosition - Object.LocalPosition;
        var turn = MathF.IEEERemainder(Heading(way) - MathF.Atan2(sin, cos), MathF.Tau);
        Object.LocalRotation *= Quaternion.CreateFromAxisAngle(Vector3.UnitY, Math.Clamp(turn, -TURN_SPEED * delta, TURN_SPEED * delta));
        if (m_changeTargetTimeCount > 0)
        {
            m_changeTargetTimeCount -= delta;
            return;
        }
        m_changeTargetTimeCount = changeTargetTime;
        if (m_gameController.PlayerTransform is { } player)
            m_targetPosition = player.LocalPosition;
    }

    private static float Heading(Vector3 way) => MathF.Atan2(way.X, way.Z);

    private void Touch(Collider other)
    {
        foreach (var function in touchFunctions)
            function.Run(Object, other.Object);
        ActivityBase.PlaySound(soundHitTarget);
    }
}
