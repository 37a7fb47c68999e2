using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Throws out small pictures that fly, turn, grow and fade: sparks, confetti, dust, drops.</summary>
[Element("particles")]
public sealed class Particles : Component, IMoving, IBillboard, ITemplateCheck
{
    private struct Particle
    {
        public Vector3 Position, Velocity;
        public float Age, Life, Size, Angle, Spin;
        public int Picture;
        public Color Color;
    }

    // This and all below it, looked up anew for each order.
    private readonly List<Particles> m_family = [];
    private Particle[] m_particles = [];
    private int m_count;
    private float m_due;
    private float m_time;
    private bool m_playing;

    [Field] public Atlas? Atlas { get; set; }

    /// <summary>Names of its pictures; each particle gets one by chance.</summary>
    [Field] public List<string> Pictures { get; set; } = [];

    /// <summary>Colours to choose from.</summary>
    [Field] public List<Color> Colors { get; set; } = [Color.White];

    /// <summary>The most that fly at once.</summary>
    [Field] public int Most { get; set; } = 100;

    /// <summary>How many come at the beginning, and each second while it plays.</summary>
    [Field] public int Burst { get; set; }
    [Field] public float Rate { get; set; }

    /// <summary>Seconds for which it throws; 0 for ever.</summary>
    [Field] public float Length { get; set; }

    /// <summary>Least and most seconds of a particle's life.</summary>
    [Field] public Vector2 Life { get; set; } = new(1, 1);

    /// <summary>Least and most speed, in the object's own units a second.</summary>
    [Field] public Vector2 Speed { get; set; } = new(1, 1);

    /// <summary>How far they may fly off the object's up axis, in degrees: 0 is a jet, 180 is everywhere.</summary>
    [Field] public float Spread { get; set; } = 30;

    /// <summary>They stay in the object's own plane, as in the interface.</summary>
    [Field] public bool Flat { get; set; }

    /// <summary>Half the size of the box in which they begin.</summary>
    [Field] public Vector3 Area { get; set; }

    [Field] public Vector3 Gravity { get; set; }

    /// <summary>Share of the speed that is lost in a second.</summary>
    [Field] public float Drag { get; set; }

    /// <summary>Least and most size, and what becomes of it until the end.</summary>
    [Field] public Vector2 Size { get; set; } = new(1, 1);
    [Field] public float EndSize { get; set; } = 1;

    /// <summary>What its colour is multiplied with, bit by bit, until the end.</summary>
    [Field] public Color EndColor { get; set; } = Color.White;

    /// <summary>Degrees a second, either way.</summary>
    [Field] public float Spin { get; set; }

    /// <summary>Share of the life after which a particle fades.</summary>
    [Field] public float FadeAt { get; set; } = 0.6f;

    /// <summary>Particles end on colliders that want to know of it.</summary>
    [Field] public bool Hits { get; set; }

    /// <summary>Begins by itself when it is switched on.</summary>
    [Field] public bool AutoPlay { get; set; } = true;

    /// <summary>It still throws, or something still flies, here or on objects below. What is switched off does not count.</summary>
    public bool Alive
    {
        get
        {
            foreach (var system in Family())
                if (system.Running && (system.m_playing || system.m_count > 0))
                    return true;
            return false;
        }
    }

    /// <summary>Begins anew, with all particle systems below.</summary>
    public void Play()
    {
        foreach (var system in Family())
        {
            system.m_playing = true;
            system.m_time = 0;
            system.m_due = system.Burst;
        }
    }

    /// <summary>Throws no more; what flies goes on.</summary>
    public void Stop()
    {
        foreach (var system in Family())
            system.m_playing = false;
    }

    /// <summary>Takes away what flies.</summary>
    public void Clear()
    {
        foreach (var system in Family())
            system.m_count = 0;
    }

    string? ITemplateCheck.FindFault() =>
        Atlas != null && Pictures.Find(name => Atlas.Find(name) == null) is { } missing ? $"'{Atlas.Name}' has no picture '{missing}'" : null;

    protected internal override void OnEnabled()
    {
        if (AutoPlay)
            Play();
    }

    void IMoving.Move(float seconds)
    {
        var kept = MathF.Pow(1 - Math.Clamp(Drag, 0, 0.99f), seconds);
        for (var i = 0; i < m_count; i++)
        {
            ref var particle = ref m_particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Life)
            {
                m_particles[i--] = m_particles[--m_count];
                continue;
            }
            particle.Velocity = (particle.Velocity + Gravity * seconds) * kept;
            particle.Position += particle.Velocity * seconds;
            particle.Angle += particle.Spin * seconds;
            if (Hits && Splash(Object.ToWorld(particle.Position)))
                m_particles[i--] = m_particles[--m_count];
        }
        if (!m_playing)
            return;
        m_time += seconds;
        m_due += Rate * seconds;
        // More have no room.
        for (var count = Math.Min((int)m_due, Most); count > 0; count--)
            Throw();
        m_due %= 1;
        m_playing = Rate > 0 && (Length <= 0 || m_time < Length);
    }

    private bool Splash(Vector3 point)
    {
        var colliders = Stage.Lookup.All<Collider>();
        for (var i = 0; i < colliders.Count; i++)
            if (colliders[i] is { Running: true, CanBeSplashed: true } collider && Shapes.DistanceTo(collider, point) <= 0)
            {
                collider.Splash(this, point);
                return true;
            }
        return false;
    }

    private void Throw()
    {
        if (m_count >= Most)
            return;
        if (m_particles.Length < Most)
            Array.Resize(ref m_particles, Most);
        var random = Stage.Random;
        var (sin, cos) = MathF.SinCos(random.Range(-Spread, Spread) * Poses.DegreesToRadians);
        var (depth, side) = Flat ? (0, 1) : MathF.SinCos(random.Range(0, MathF.Tau));
        m_particles[m_count++] = new Particle
        {
            Position = new Vector3(random.Range(-Area.X, Area.X), random.Range(-Area.Y, Area.Y), random.Range(-Area.Z, Area.Z)),
            Velocity = new Vector3(sin * side, cos, sin * depth) * random.Range(Speed.X, Speed.Y),
            Life = random.Range(Life.X, Life.Y), Size = random.Range(Size.X, Size.Y), Spin = random.Range(-Spin, Spin), Angle = Spin == 0 ? 0 : random.Range(0f, 360f),
            Picture = random.Range(0, Math.Max(1, Pictures.Count)), Color = Colors.Count == 0 ? Color.White : Colors[random.Range(0, Colors.Count)],
        };
    }

    private List<Particles> Family()
    {
        m_family.Clear();
        Object.CollectAll(m_family, withInactive: true);
        return m_family;
    }

    /// <summary>Adds what flies; nothing if it has a place among widgets.</summary>
    public void Draw(DrawList list, Vector3 right, Vector3 up)
    {
        if (Object.Get<ParticleSlot>() == null)
            Draw(list, right, up, 1);
    }

    internal void Draw(DrawList list, Vector3 right, Vector3 up, float alpha)
    {
        if (Atlas == null || Pictures.Count == 0)
            return;
        var scale = MathF.Abs(Object.Scale.X);
        var texture = new Vector2(Atlas.Texture.Width, Atlas.Texture.Height);
        for (var i = 0; i < m_count; i++)
        {
            ref readonly var particle = ref m_particles[i];
            if (Atlas.Find(Pictures[particle.Picture % Pictures.Count]) is not { } sprite)
                continue;
            var age = particle.Age / particle.Life;
            var half = particle.Size * (1 + (EndSize - 1) * age) / 2 * scale;
            var (sin, cos) = MathF.SinCos(particle.Angle * Poses.DegreesToRadians);
            var across = (right * cos + up * sin) * half;
            var along = (up * cos - right * sin) * (half * sprite.Height / sprite.Width);
            var at = Object.ToWorld(particle.Position);
            var fade = age <= FadeAt ? 1 : (1 - age) / (1 - FadeAt);
            var color = particle.Color * Color.Lerp(Color.White, EndColor, age);
            list.AddQuad(
                Atlas.Texture, at - across + along, at + across + along, at + across - along, at - across - along,
                new Vector2(sprite.X, sprite.Y) / texture, new Vector2(sprite.X + sprite.Width, sprite.Y + sprite.Height) / texture,
                color.WithAlpha(color.A * fade * alpha).ToPremultipliedBytes());
        }
    }
}
