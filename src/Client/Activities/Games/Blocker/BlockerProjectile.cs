namespace Nuvra.Activities.Blocker;

/// <summary>Flies straight at the fox, until it meets him or an umbrella.</summary>
public abstract class BlockerProjectile : Component
{
    protected BlockerGame m_game = null!;

    /// <summary>Units a second, now.</summary>
    protected float m_velocity;

    public void Init(BlockerGame game, float speed)
    {
        m_game = game;
        m_velocity = speed;
        Object.LookAt(game.Object.Position);
        InitProjectileType();
    }

    protected override void OnCreated() => Object.Require<Collider>().Entered += OnEntered;

    /// <summary>Of all that it can look like, shows one, which grows out of its cloud.</summary>
    protected static void ShowLook(TweenScale looks, string name)
    {
        foreach (var look in looks.Object.Children)
            look.Active = look.Name == name;
        looks.Replay();
    }

    protected override void OnFrameStep() => Object.Position += Object.Forward * (m_velocity * App.Clock.Delta);

    /// <summary>What differs from kind to kind.</summary>
    protected abstract void InitProjectileType();

    protected abstract void OnPlayerMet();

    protected abstract void OnShieldMet();

    private void OnEntered(Collider other)
    {
        // Whoever holds the umbrella close meets both at once.
        if (!Object.Active)
            return;
        if (other.Object.Name.Contains("Shield", StringComparison.Ordinal))
            OnShieldMet();
        else if (other.Object.Name.Contains("Player", StringComparison.Ordinal))
            OnPlayerMet();
    }
}
