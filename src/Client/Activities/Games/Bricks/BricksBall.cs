using System.Numerics;

namespace Nuvra.Activities.Bricks;

public class BricksBall : Component
{
    /// <summary>In one frame; between two things that close in on it there would be no end.</summary>
    private const int MOST_BOUNCES = 6;

    /// <summary>So far to each side it may lie on the drum: behind that are the walls.</summary>
    private const float REACH = 1.2f;

    /// <summary>Houses lie on the one layer, walls and drum on the other.</summary>
    private static readonly uint s_houses = Layers.Mask(Layers.Extra16);
    private static readonly uint s_walls = Layers.Mask(Layers.Extra17);

    [Bind(".")] private Collider m_collider = null!;
    [Bind(".")] private Trail m_trail = null!;
    [Bind("Look")] private SpriteWidget m_sprite = null!;
    [Bind("Fireball")] private SceneObject m_fireball = null!;
    private BricksGame m_game = null!;
    private Vector2 m_direction;

    /// <summary>From the middle of the drum, while it lies there.</summary>
    private float m_deltaPos;

    /// <summary>Seconds of each effect that are left.</summary>
    private float m_slowLeft;
    private float m_penetrateLeft;
    private float m_fireLeft;
    private float m_stickyLeft;

    public bool Launched { get; private set; }
    public bool IsSticky => m_stickyLeft > 0;

    /// <summary>It has been at the town.</summary>
    public bool CheckRow { get; set; }

    protected override void OnCreated() => m_collider.Entered += other =>
    {
        if (other.Object.Name == "CheckRowsZone")
            CheckRow = true;
        else if (m_penetrateLeft > 0 && other.Object.Tag == Tags.Hittable)
            other.Object.Require<BricksBrick>().Hit(m_fireLeft > 0);
    };

    public void Init(BricksGame game)
    {
        m_game = game;
        m_fireball.Active = false;
        Object.Active = true;
    }

    /// <summary>Off the drum, always upwards, and never in slow motion.</summary>
    public void Launch(Vector2 way)
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.BallLaunch);
        Launched = true;
        m_slowLeft = 0;
        m_direction = BricksRules.LaunchWay(way);
        TurnFlames();
    }

    /// <summary>Lies on the drum until it is launched.</summary>
    /// <param name="deltaPos">How far from its middle.</param>
    public void AnchorBall(float deltaPos)
    {
        Launched = false;
        m_deltaPos = deltaPos;
    }

    public void BallPowerup(BricksPowerup.PowerupType type)
    {
        var config = m_game.Config;
        switch (type)
        {
            case BricksPowerup.PowerupType.Slow:
                m_slowLeft = config.Settings.PowerupDuration;
                break;
            case BricksPowerup.PowerupType.Penetrate:
                m_penetrateLeft = config.Settings.PowerupDuration;
                m_sprite.Color = config.Settings.PenetratePowerupColor;
                break;
            case BricksPowerup.PowerupType.Fire:
                m_fireLeft = config.Settings.PowerupDuration;
                m_fireball.Active = true;
                m_trail.Enabled = false;
                TurnFlames();
                ActivityBase.PlaySound(config.AudioIds.PowerupFire);
                break;
            case BricksPowerup.PowerupType.Sticky:
                m_stickyLeft = config.Settings.PowerupDuration;
                m_game.Player.SetStickyEffect(true);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (Launched)
            Fly();
        else
            Object.Position = Object.Position with { X = Math.Clamp(m_game.Player.Object.Position.X + m_deltaPos, -REACH, REACH) };
        RunEffects();
    }

    private void Fly()
    {
        var settings = m_game.Config.Settings;
        var speed = settings.Speed / Clock.PhysicsStep * (m_slowLeft > 0 ? settings.PowerupSlower : 1);
        var way = new SweptCircle(new Vector2(Object.Position.X, Object.Position.Y), m_direction, speed * App.Clock.Delta, m_collider.Bounds.Size.X / 2);
        var solid = m_penetrateLeft > 0 ? s_walls : s_walls | s_houses;
        var bounces = 0;
        for (; bounces < MOST_BOUNCES && way.Meets(Stage, out var hit, solid, m_collider); bounces++)
        {
            way = way with { From = way.At(hit.Distance), Length = way.Length - hit.Distance };
            var isDrum = hit.Collider.Object.GetAbove<BricksPlayer>() != null;
            if (isDrum && m_stickyLeft > 0)
            {
                way = way with { Length = 0 };
                ActivityBase.PlaySound(m_game.Config.AudioIds.BallSticky);
                AnchorBall(way.From.X - m_game.Player.Object.Position.X);
                break;
            }
            way = way with { Direction = Vector2.Normalize(Vector2.Reflect(way.Direction, new Vector2(hit.Normal.X, hit.Normal.Y))) };
            if (isDrum)
                m_game.Player.Drum();
            else if (hit.Collider.Object.Tag == Tags.Hittable)
                hit.Collider.Object.Require<BricksBrick>().Hit(m_fireLeft > 0);
        }
        // Squeezed, as between drum and wall, it slips out below; else it would go through one of the two.
        if (bounces == MOST_BOUNCES)
            way = way with { Direction = -Vector2.UnitY };
        Object.Position = new Vector3(way.At(way.Length), Object.Position.Z);
        if (way.Direction == m_direction)
            return;
        m_direction = way.Direction;
        TurnFlames();
    }

    private void RunEffects()
    {
        Ends(ref m_slowLeft);
        if (Ends(ref m_penetrateLeft))
            m_sprite.Color = Color.White;
        if (Ends(ref m_fireLeft))
        {
            m_fireball.Active = false;
            m_trail.Enabled = true;
        }
        if (!Ends(ref m_stickyLeft))
            return;
        m_game.Player.SetStickyEffect(false);
        if (!Launched)
            Launch(Vector2.UnitY);
    }

    /// <summary>The flames lie behind it.</summary>
    private void TurnFlames() => m_fireball.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.Atan2(m_direction.Y, m_direction.X));

    /// <summary>Whether an effect ends with this frame.</summary>
    private static bool Ends(ref float left) => left > 0 && (left -= App.Clock.Delta) <= 0;
}
