using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Something in a zone that players use by tapping it: the avatar walks there, and the zone's script hears of it.</summary>
public class InteractiveObject : Component
{
    private static Material? s_highlightMaterial;

    private readonly Highlight m_highlight = new();
    private float m_highlightDuration;
    private float m_timer;
    private bool m_flashing;

    /// <summary>Raised when it is used.</summary>
    [Field] public string eventName { get; set; } = "";

    /// <summary>Metres from which it can be used.</summary>
    [Field] public float interactionRadius { get; set; }

    /// <summary>From the object to the place at which one stands to use it.</summary>
    [Field] public Vector3 pivotOffset { get; set; }

    protected override void OnCreated()
    {
        Object.Layer = Layers.Interactive;
        m_highlightDuration = Config.Instance?.GetValue("interactive_highlight_duration", 0f) ?? 0;
        FetchRenderers();
    }

    protected override void OnStarted()
    {
        var colliders = Object.GetAll<Collider>(withInactive: true);
        if (colliders.Count == 0)
        {
            var sphere = Object.Add<SphereCollider>();
            sphere.Radius = interactionRadius;
            colliders.Add(sphere);
        }
        foreach (var collider in colliders)
            (collider.Trigger, collider.Object.Layer) = (true, Layers.Interactive);
    }

    /// <summary>It may be taken from a thing that stays, as from an avatar that no longer waits.</summary>
    protected override void OnDisabled()
    {
        if (m_flashing)
            SetFlashing(false);
    }

    /// <summary>Remembers how everything looks that belongs to it by now.</summary>
    public void FetchRenderers() => m_highlight.Remember(Object);

    /// <summary>Lets it flash once.</summary>
    public void Highlight()
    {
        m_timer = 0;
        SetFlashing(true);
    }

    public void Interact()
    {
        EventDispatcher.Dispatch(eventName);
        OnInteraction();
    }

    protected virtual void OnInteraction() { }

    public Vector3 GetInteractionPoint() => (Object.Position + pivotOffset) with { Y = 0 };

    protected override void OnFrameStep()
    {
        if (!m_flashing)
            return;
        m_timer += App.Clock.RealDelta;
        if (m_timer >= m_highlightDuration)
            SetFlashing(false);
    }

    private void SetFlashing(bool isFlashing)
    {
        m_flashing = isFlashing;
        if (isFlashing)
            m_highlight.Cover(GetHighlightMaterial());
        else
            m_highlight.Uncover();
    }

    private static Material GetHighlightMaterial()
    {
        static float Read(string part) => Config.Instance?.GetValue($"interactive_highlight_{part}", 0f) ?? 0;
        return s_highlightMaterial ??= new Material { Surface = Surface.Unlit, Color = new Color(Read("r"), Read("g"), Read("b"), 1) };
    }
}

/// <summary>One that a zone placed: it bounces when it is used, whatever else follows.</summary>
public class PlacedObject : InteractiveObject
{
    private const float BOUNCE_DURATION = 0.5f;
    private const float BOUNCES = 2;
    private const float BOUNCE_DEPTH = 0.1f;

    private float m_height;
    private float m_bounce = BOUNCE_DURATION;

    protected override void OnInteraction()
    {
        if (m_bounce >= BOUNCE_DURATION)
            m_height = Object.LocalScale.Y;
        m_bounce = 0;
    }

    protected override void OnFrameStep()
    {
        base.OnFrameStep();
        if (m_bounce >= BOUNCE_DURATION)
            return;
        m_bounce = Math.Min(m_bounce + App.Clock.Delta, BOUNCE_DURATION);
        var share = m_bounce / BOUNCE_DURATION;
        Object.LocalScale = Object.LocalScale with { Y = m_height * (1 - BOUNCE_DEPTH * (1 - share) * MathF.Sin(MathF.Tau * BOUNCES * share)) };
    }
}
