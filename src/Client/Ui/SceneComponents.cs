using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>Keeps its distance to another object, on the axes that are on.</summary>
public class Follow : Component
{
    [Field] public SceneObject? ObjectToFollow;
    [Field] public bool X = true;
    [Field] public bool Y = true;
    [Field] public bool Z = true;

    private Vector3 followVector;

    protected override void OnCreated()
    {
        if (ObjectToFollow != null)
            followVector = Object.Position - ObjectToFollow.Position;
    }

    protected override void OnLateStep()
    {
        if (!ObjectToFollow.Exists())
            return;
        var there = ObjectToFollow.Position + followVector;
        var here = Object.Position;
        Object.Position = new Vector3(X ? there.X : here.X, Y ? there.Y : here.Y, Z ? there.Z : here.Z);
    }
}

/// <summary>Keeps the distance to its target, and its own rotation, as they were when it got the target.</summary>
public class FollowTransform : Component
{
    private SceneObject? m_target;
    private Vector3 m_offset;
    private Quaternion m_rotation;

    public SceneObject? target
    {
        get => m_target;
        set
        {
            if (m_target == value)
                return;
            m_target = value;
            if (value != null)
                m_offset = Object.Position - value.Position;
            m_rotation = Object.Rotation;
        }
    }

    protected override void OnLateStep()
    {
        if (!m_target.Exists())
            return;
        Object.Position = m_target.Position + m_offset;
        Object.Rotation = m_rotation;
    }
}

/// <summary>Takes its object away once all its particles are gone.</summary>
public class DestroyParticles : Component
{
    private Particles? m_particles;

    protected override void OnStarted() => m_particles = Object.Get<Particles>();

    protected override void OnFrameStep()
    {
        if (m_particles is not { Alive: true })
            Object.Destroy();
    }
}

/// <summary>Lets a mesh blink: hidden for a while, then shown for a while.</summary>
public class EnableRendererTimer : Component
{
    [Field] public MeshRenderer? renderer;
    [Field] public float countdownTimer;
    [Field] public float activeDurationTimer;

    private float m_timer;
    private bool m_isActive;

    protected override void OnStarted() => Show(false);

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_timer >= (m_isActive ? activeDurationTimer : countdownTimer))
            Show(!m_isActive);
    }

    private void Show(bool isActive)
    {
        m_isActive = isActive;
        m_timer = 0;
        if (renderer != null)
            renderer.Enabled = isActive;
    }
}

/// <summary>Gives the mesh beside it a colour of its own.</summary>
public class SetColor : Component
{
    [Field] public Color color = Color.White;

    protected override void OnStarted()
    {
        if (Object.Get<MeshRenderer>() is not { } renderer)
            return;
        var material = (renderer.Materials.FirstOrDefault() ?? renderer.Mesh?.PartMaterials.FirstOrDefault() ?? new Material()).Copy();
        material.Color = color;
        renderer.Materials = [material, .. renderer.Materials.Skip(1)];
    }
}

/// <summary>Puts everything below it at one place in the order of drawing.</summary>
public class ManualRenderQueue : Component
{
    [Field] public int renderQueue;
    [Field] public bool setInUpdate;

    private readonly List<MeshRenderer> m_renderers = [];

    protected override void OnStarted() => Apply();

    protected override void OnFrameStep()
    {
        if (setInUpdate)
            Apply();
    }

    private void Apply()
    {
        m_renderers.Clear();
        Object.CollectAll(m_renderers, withInactive: true);
        foreach (var renderer in m_renderers)
            foreach (var material in renderer.Materials.Count > 0 ? renderer.Materials : (IEnumerable<Material?>?)renderer.Mesh?.PartMaterials ?? [])
                if (material != null)
                    material.Order = renderQueue;
    }
}

/// <summary>Pulls the body beside it down, besides gravity.</summary>
public class Weight2D : Component
{
    [Field] public float weight;

    private Body? rigidBody;

    protected override void OnCreated() => rigidBody = Object.Get<Body>();

    protected override void OnPhysicsStep() => rigidBody?.Push(new Vector3(0, -weight, 0));
}

/// <summary>A mark that hangs on a figure, and in the world goes with the names: photos do not show it.</summary>
public class FigureSign : Component
{
    protected override void OnFrameStep()
    {
        // A figure that comes back from elsewhere brings all that hangs on it to its own layer.
        if (Object.Layer == Layers.Avatar)
            Object.SetLayer(Layers.Signs);
    }
}

/// <summary>Scenes may carry it; it does nothing.</summary>
public class SkeletonDebugView : Component;
