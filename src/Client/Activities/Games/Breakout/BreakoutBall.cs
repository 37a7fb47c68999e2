using System.Numerics;

namespace Nuvra.Activities.Breakout;

/// <summary>Flies at one speed, whatever it bounces off.</summary>
public class BreakoutBall : Component
{
    /// <summary>In one frame; between two things that close in on it there would be no end.</summary>
    private const int MOST_BOUNCES = 6;

    /// <summary>More of one sound are only noise.</summary>
    private const int MOST_SOUNDS = 10;

    /// <summary>Where a fan throws it, in degrees from the right.</summary>
    private const int FIRST_ANGLE = 45;
    private const int LAST_ANGLE = 134;

    [Bind(".")] private SphereCollider m_collider = null!;
    private BreakoutConfig m_config = null!;
    private int m_wallHits;
    protected Vector2 m_direction;

    /// <summary>Where walls and bricks lie; balls lie elsewhere.</summary>
    public static uint Solid => Layers.Mask(Layers.Extra16);

    public Action<BreakoutBall>? OnBallHitFloor { get; set; }
    public Action? OnAddBall { get; set; }
    public Action<float>? OnAddAngleBall { get; set; }

    protected override void OnCreated() => m_collider.Entered += Meet;

    /// <param name="direction">Of length 1.</param>
    public void Init(BreakoutConfig config, Vector2 direction)
    {
        m_config = config;
        m_direction = direction;
        m_wallHits = 0;
    }

    protected override void OnFrameStep()
    {
        var way = new SweptCircle(new Vector2(Object.Position.X, Object.Position.Y), m_direction, m_config.Settings.BallSpeed * App.Clock.Delta, m_collider.Bounds.Size.X / 2);
        var bounces = 0;
        for (; bounces < MOST_BOUNCES && way.Meets(Stage, out var hit, Solid, m_collider); bounces++)
        {
            way = way with { From = way.At(hit.Distance), Length = way.Length - hit.Distance, Direction = Vector2.Normalize(Vector2.Reflect(way.Direction, new Vector2(hit.Normal.X, hit.Normal.Y))) };
            Bounce(hit.Collider.Object);
        }
        m_direction = way.Direction;
        // What is left of the way in a narrow corner might lead through something: it waits for the next frame.
        Object.Position = new Vector3(way.At(bounces == MOST_BOUNCES ? 0 : way.Length), Object.Position.Z);
    }

    /// <summary>It passes through something that only notes it.</summary>
    private void Meet(Collider other)
    {
        var thing = other.Object;
        if (thing.Name.Contains("WallBottom"))
            OnBallHitFloor?.Invoke(this);
        else if (thing.Name.Contains("AddBall"))
        {
            thing.Destroy();
            m_wallHits = 0;
            ActivityBase.PlaySound(m_config.AudioIds.ExtraBall);
            OnAddBall?.Invoke();
        }
        else
            MeetPowerup(thing);
    }

    /// <summary>A fan blows it upwards, anywhere; a horn rolls out.</summary>
    protected virtual void MeetPowerup(SceneObject thing)
    {
        if (thing.Name.Contains("AngleBall"))
        {
            m_wallHits = 0;
            var (sin, cos) = MathF.SinCos(Stage.Random.Range(FIRST_ANGLE, LAST_ANGLE + 1) * MathF.PI / 180);
            m_direction = new Vector2(cos, sin);
            PlayFew(m_config.AudioIds.Swish);
            thing.Require<BreakoutPowerups>().Use();
        }
        else if (thing.Name.Contains("LaserBall"))
        {
            PlayFew(m_config.AudioIds.Laser);
            thing.Require<BreakoutPowerups>().Use();
            thing.Child("Laser")!.Require<BreakoutLaserBall>().Blow();
        }
    }

    private static void PlayFew(string sound)
    {
        if (SoundEffectManager.Instance?.GetSoundCount(sound) <= MOST_SOUNDS)
            ActivityBase.PlaySound(sound);
    }

    private void Bounce(SceneObject other)
    {
        if (other.Tag == Tags.Hittable)
        {
            m_wallHits = 0;
            other.Require<BreakoutBrick>().DecreaseHitsLeft();
        }
        else if (other.Name.Contains("Wall") && ++m_wallHits >= m_config.Settings.MaxWallHits)
        {
            m_wallHits = 0;
            OnAddAngleBall?.Invoke(Object.Position.Y);
        }
    }
}
