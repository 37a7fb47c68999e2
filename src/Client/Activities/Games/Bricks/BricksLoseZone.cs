namespace Nuvra.Activities.Bricks;

/// <summary>What the drum has missed.</summary>
public class BricksLoseZone : Component
{
    [Bind("../Player")] private BricksPlayer m_player = null!;

    protected override void OnCreated() => Object.Require<Collider>().Entered += other =>
    {
        if (other.Object.Get<BricksPowerup>() is { } powerup)
            powerup.Object.Destroy();
        else if (other.Object.Get<BricksBall>() is { } ball)
            m_player.BallLost(ball);
    };
}
