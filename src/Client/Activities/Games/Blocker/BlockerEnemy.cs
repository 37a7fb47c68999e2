namespace Nuvra.Activities.Blocker;

/// <summary>Something wet. Below "Kinds" there is a look for each kind, called like it.</summary>
public class BlockerEnemy : BlockerProjectile
{
    /// <summary>Soap bubbles become slower and slower, but all of them arrive.</summary>
    private const float LEAST_SPEED = 0.5f;

    [Bind("Kinds")] private TweenScale m_kinds = null!;

    public BlockerConfig.Enemy Data { get; set; } = null!;

    /// <summary>Without what its kind has changed on the way.</summary>
    public float Speed { get; private set; }

    public void SetSpeed(float speed) => Speed = m_velocity = speed;

    /// <summary>It dries up on the way.</summary>
    public void Vanish()
    {
        m_game.ShowEffect("Dried", Object.Position);
        Object.Active = false;
    }

    protected override void InitProjectileType()
    {
        SetSpeed(Data.kind is BlockerConfig.Enemy.Kind.Fast or BlockerConfig.Enemy.Kind.VeryFast or BlockerConfig.Enemy.Kind.Slow ? m_velocity * Data.Param : m_velocity);
        ShowLook(m_kinds, Enum.GetName(Data.kind)!);
    }

    protected override void OnFrameStep()
    {
        if (Data.kind is BlockerConfig.Enemy.Kind.Accelerating or BlockerConfig.Enemy.Kind.Decelerating)
            m_velocity = Math.Max(m_velocity * Data.Param, Math.Min(LEAST_SPEED, m_velocity));
        base.OnFrameStep();
    }

    protected override void OnPlayerMet()
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.ProjectileHit);
        m_game.ShowEffect("Hit", Object.Position);
        Object.Active = false;
        m_game.Player.DecreaseHealth(Data);
    }

    protected override void OnShieldMet()
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.ProjectileBlocked, Stage.Random.Range(0.9f, 1.15f));
        m_game.ShowEffect("Explosion", Object.Position);
        Object.Active = false;
        m_game.Player.Bump();
        m_game.AddScore(Data.ScorePerBlock, Object.Position);
    }
}
