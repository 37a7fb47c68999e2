using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>Plays short effects by their ids at places of the world. They are made at the start, and used again and again.</summary>
public class VisualEffectManager : ManagerBase
{
    private const string PATH = "XML/VisualEffects.xml";

    private static VisualEffectManager? m_instance;

    private readonly EffectPools<VisualEffect> m_effects;

    public VisualEffectManager() => m_effects = new EffectPools<VisualEffect>(this);

    public static VisualEffectManager? Instance => m_instance;

    protected override void OnInit()
    {
        if (m_effects.Read(PATH, "VisualEffects", "visual effects"))
            SetReady();
    }

    protected override void CreateGlobalInstance()
    {
        m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    /// <summary>Plays a free instance of an effect and gives it back, or none.</summary>
    /// <param name="id">As in the list.</param>
    /// <param name="position">A place in the world.</param>
    /// <param name="rotation">All zero for none.</param>
    /// <param name="attach">The effect follows this object, and ends with it.</param>
    /// <param name="create">Makes another instance when all are playing.</param>
    public VisualEffect? Play(string id, Vector3 position, Quaternion rotation, SceneObject? attach, bool create)
    {
        var effect = initialized ? m_effects.GetFree(id, create) : null;
        effect?.Play(position, rotation, attach);
        return effect;
    }

    /// <summary>Makes more instances and gives back the last of them.</summary>
    public VisualEffect? Cache(string id, int count) => m_effects.Cache(id, count);

    public void Stop() => m_effects.Stop();

    /// <summary>Ends an effect that a caller holds, and makes the caller forget it: it may soon play for somebody else.</summary>
    public void Clear(ref VisualEffect? effect)
    {
        effect?.Stop();
        effect = null;
    }
}

/// <summary>An instance that goes back to its pool when its last particle is gone and its movements have ended.</summary>
public class VisualEffect : Component, IPooledEffect
{
    public enum State
    {
        INITIAL = 0,
        READY = 1,
        PLAYING = 2,
    }

    private State m_state;
    private List<ClipPlayer> m_animations = [];
    private List<Particles> m_particles = [];
    private SceneObject? m_attach;
    private bool m_attached;

    public bool ready => m_state == State.READY;

    private bool IsOver => !m_particles.Exists(static particles => particles.Alive) && !m_animations.Exists(static animation => animation.Playing);

    public void Init(string path)
    {
        if (Stage.Assets.BuiltIn<Template>(path) is { } template)
            template.Make(Stage, Object).LocalPosition = default;
        else
            App.Log.Warning($"[VisualEffect] There is no template '{path}': the path must carry no file extension and must not begin with \"/\"");
        m_animations = Object.GetAll<ClipPlayer>(withInactive: true);
        m_particles = Object.GetAll<Particles>(withInactive: true);
        Object.Name = path;
        SetState(State.READY);
    }

    public void Play(Vector3 position, Quaternion rotation, SceneObject? attach)
    {
        if (!ready)
            return;
        Object.Position = position;
        Object.Rotation = rotation;
        m_attach = attach;
        m_attached = attach != null;
        Object.Active = true;
        SetState(State.PLAYING);
    }

    public void Stop()
    {
        if (m_state == State.PLAYING)
            SetState(State.READY);
    }

    public void SetState(State next)
    {
        m_state = next;
        if (next == State.PLAYING)
        {
            m_particles.ForEach(static particles => particles.Play());
            m_animations.ForEach(static animation => animation.Play());
        }
        else if (next == State.READY)
        {
            m_attach = null;
            Object.Position = default;
            Object.Rotation = Quaternion.Identity;
            Object.LocalScale = Vector3.One;
            foreach (var particles in m_particles)
            {
                particles.Stop();
                particles.Clear();
            }
            foreach (var animation in m_animations)
            {
                animation.Stop();
                animation.Rewind();
            }
            Object.Active = false;
        }
    }

    protected override void OnLateStep()
    {
        if (m_state == State.INITIAL)
            Object.Active = false;
        if (m_state != State.PLAYING)
            return;
        var isAbandoned = m_attached && m_attach is not { Destroyed: false, Live: true };
        if (isAbandoned || IsOver)
            SetState(State.READY);
        else if (m_attach != null)
        {
            Object.Position = m_attach.Position;
            Object.Rotation = m_attach.Rotation;
            Object.LocalScale = m_attach.LocalScale;
        }
    }
}
