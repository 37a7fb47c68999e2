namespace Nuvra.Activities.Breakout;

/// <summary>Something in a row that helps. What nobody took goes at the bottom.</summary>
public class BreakoutPowerups : Component
{
    [Bind("Look")] private TweenScale m_pop = null!;

    /// <summary>A ball has used it: it works on until the next row comes.</summary>
    public bool IsHit { get; private set; }

    protected override void OnCreated() => Object.Require<Collider>().Entered += other =>
    {
        if (other.Object.Name.Contains("WallBottom"))
            Object.Destroy();
    };

    /// <summary>Uses it, and lets it be seen.</summary>
    public void Use()
    {
        IsHit = true;
        m_pop.Replay();
    }
}
