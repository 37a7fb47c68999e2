using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Bricks;

/// <summary>A film trick that falls out of a house.</summary>
public class BricksPowerup : Component
{
    public enum PowerupType
    {
        Slow = 1,
        Penetrate = 2,
        AddBall = 3,
        Fire = 4,
        Shoot = 5,
        Sticky = 6,
        Big = 7,
        COUNT = 8,
    }

    private readonly List<BricksBall> m_balls = [];
    [Bind("Look")] private SpriteWidget m_sprite = null!;
    private BricksGame m_game = null!;

    public PowerupType type { get; private set; }

    protected override void OnCreated() => Object.Require<Collider>().Entered += OnEntered;

    public void Init(BricksGame game)
    {
        m_game = game;
        type = (PowerupType)Stage.Random.Range(1, (int)PowerupType.COUNT);
        m_sprite.Name = "powerup_00" + ((int)type).ToString(CultureInfo.InvariantCulture);
        // Only balls that fly now will feel it.
        m_balls.AddRange(game.Player.Balls);
        Object.Active = true;
    }

    protected override void OnFrameStep() => Object.Position -= new Vector3(0, m_game.Config.Settings.PowerupDropSpeed, 0);

    private void OnEntered(Collider other)
    {
        if (other.Object.GetAbove<BricksPlayer>() == null)
            return;
        Object.Active = false;
        ActivityBase.PlaySound(m_game.Config.AudioIds.PowerupCaught);
        m_game.Player.PlayerPowerup(type);
        foreach (var ball in m_balls)
            if (ball.Exists())
                ball.BallPowerup(type);
    }
}
