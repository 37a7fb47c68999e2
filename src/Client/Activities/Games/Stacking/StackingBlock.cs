using System.Numerics;

namespace Nuvra.Activities.Stacking;

/// <summary>A storey with somebody in it.</summary>
public class StackingBlock : Component
{
    /// <summary>Room for all pictures of a storey between two others.</summary>
    private const int DEPTHS = 8;

    private const float WAVING = 1.3f;

    /// <summary>From here on nobody stays at home: degrees, and units a second.</summary>
    private const float STEEP = 25;
    private const float FAST = 5;

    [Bind(".")] private Body m_rigidBody = null!;
    [Bind(".")] private BoxCollider m_box = null!;
    [Bind("Look/Tenant")] private SpriteWidget m_tenant = null!;
    [Bind("Look/Tenant")] private TweenScale m_leaning = null!;
    [Bind("Look/Tenant/Face")] private SpriteWidget m_face = null!;
    [Bind("Look/Sling")] private SceneObject m_sling = null!;
    private StackingActivity m_activity = null!;
    private float m_glad;

    /// <summary>It has touched something.</summary>
    public bool collided { get; private set; }

    /// <summary>Degrees from the upright.</summary>
    public float Tilt => MathF.Abs(Poses.Angle(Object.Rotation, Quaternion.Identity));

    public string Tenant => m_tenant.Name;

    protected override void OnCreated() => m_box.Hit += impact =>
    {
        m_activity.OnBlockCollision(this, impact);
        collided = true;
    };

    /// <param name="activity">Hears of each hit.</param>
    /// <param name="order">Higher ones lie before lower ones.</param>
    public void Init(StackingActivity activity, int order)
    {
        m_activity = activity;
        foreach (var picture in Object.GetAll<Widget>(withInactive: true))
            picture.Depth += order * DEPTHS;
    }

    /// <summary>Lets it go.</summary>
    public void Fall()
    {
        m_rigidBody.Kind = BodyKind.Free;
        m_sling.Active = false;
    }

    /// <summary>Whoever lives here leans out and waves.</summary>
    public void Wave()
    {
        m_glad = WAVING;
        m_leaning.Replay();
    }

    protected override void OnFrameStep()
    {
        m_glad -= App.Clock.Delta;
        var mood = m_glad > 0 ? "glad" : m_activity.IsLeaning ? "worried" : "calm";
        if (m_face.Name != mood)
            m_face.Name = mood;
        if (m_activity.state == StackingActivity.State.Outro && m_tenant.Object.Active && (Tilt > STEEP || m_rigidBody.Velocity.Length() > FAST))
        {
            m_tenant.Object.Active = false;
            m_activity.BailOut(this);
        }
    }
}
