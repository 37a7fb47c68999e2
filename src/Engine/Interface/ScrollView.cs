using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A window onto something longer. The first child (or another given) moves when the player drags anywhere on the view,
/// also on buttons in it; what is outside is neither seen nor touched.
/// </summary>
[Element("scrollView")]
public sealed class ScrollView : Component, ILaidOut
{
    // Of the speed after a drag, and of the way to a target, e to the power of minus this is left after a second.
    private const float Friction = 4.5f;
    private const float Pull = 14;

    /// <summary>Units a second below which the list stands still.</summary>
    private const float LeastSpeed = 20;

    /// <summary>How much of a drag counts once the list is at its end.</summary>
    private const float Resistance = 0.4f;

    private Panel m_panel = null!;
    private CenterOnChild? m_center;
    private EndlessList? m_endless;
    private int m_version = -1;
    private bool m_placed;

    /// <summary>It begins at the right, as its grid does.</summary>
    private bool m_isLeftwards;
    private float m_length;
    private float m_start;
    private float m_end;
    private float m_speed;
    private float m_dragged;
    private float? m_target;

    /// <summary>What shows, around the object.</summary>
    [Field] public Vector2 Size { get; set; } = new(800, 600);

    /// <summary>Moves sideways, instead of up and down.</summary>
    [Field] public bool Horizontal { get; set; }

    /// <summary>Free space before the first and after the last item.</summary>
    [Field] public float Padding { get; set; }

    /// <summary>Units that one step moves; 0 for a third of what shows.</summary>
    [Field] public float StepSize { get; set; }

    [Field] public SceneObject? Content { get; set; }

    public TouchArea Area { get; private set; } = null!;

    public bool IsDragged => Area.Held;

    /// <summary>How much of the content shows, 0 to 1.</summary>
    public float ShownPart => m_length <= ViewLength ? 1 : ViewLength / m_length;

    /// <summary>0 at the start, 1 at the end. Setting it moves the list at once.</summary>
    public float Position
    {
        get => m_end == m_start ? 0 : Math.Clamp((Place - m_start) / (m_end - m_start), 0, 1);
        set
        {
            Halt();
            Place = m_start + (m_end - m_start) * Math.Clamp(value, 0, 1);
        }
    }

    private float ViewLength => Horizontal ? Size.X : Size.Y;

    /// <summary>Which way the content goes when the view moves on.</summary>
    private float Direction => Horizontal && !m_isLeftwards ? -1 : 1;

    /// <summary>A list that centres or goes in circles has no ends to stop at.</summary>
    private bool Unlimited => m_center != null || m_endless != null;

    /// <summary>There is more than what shows.</summary>
    internal bool Moves => m_start != m_end || Unlimited;

    /// <summary>Where the content stands, along the list.</summary>
    private float Place
    {
        get => Content == null ? 0 : Horizontal ? Content.LocalPosition.X : Content.LocalPosition.Y;
        set
        {
            if (Content != null && value != Place)
                Content.LocalPosition = Horizontal ? Content.LocalPosition with { X = value } : Content.LocalPosition with { Y = value };
        }
    }

    /// <summary>Moves on by steps, smoothly; positive ones towards the end.</summary>
    public void Step(float steps)
    {
        Refresh();
        m_speed = 0;
        m_target = Limit((m_target ?? Place) + Direction * steps * (StepSize > 0 ? StepSize : ViewLength / 3));
    }

    /// <summary>Goes back to the start at once.</summary>
    public void ToStart()
    {
        Halt();
        m_placed = false;
        Measure();
    }

    protected internal override void OnCreated()
    {
        Content ??= Object.Children.Count > 0 ? Object.Children[0] : null;
        m_panel = Object.GetOrAdd<Panel>();
        Area = Object.GetOrAdd<TouchArea>();
        Area.Depth = int.MinValue;
        Area.Pressed += Halt;
        Area.Dragged += OnDragged;
        Area.Released += OnReleased;
    }

    protected internal override void OnDestroyed()
    {
        Area.Pressed -= Halt;
        Area.Dragged -= OnDragged;
        Area.Released -= OnReleased;
    }

    /// <summary>Says that the content changed its size.</summary>
    internal void Measure() => m_version = -1;

    /// <summary>Whether a drag that began on something in the view is meant for the list.</summary>
    internal bool Takes(Vector2 way) => Horizontal == Math.Abs(way.X) > Math.Abs(way.Y) && Moves;

    /// <summary>Follows the wheel, which is positive away from the player: towards the start, a step for each notch, or a child where one has to be in the middle.</summary>
    internal void Roll(float notches)
    {
        Refresh();
        if (m_center == null)
        {
            Step(-notches);
            return;
        }
        var children = m_center.Object.Children.Where(static child => child.Active).ToList();
        if (children.Count == 0)
            return;
        var next = children.IndexOf(m_center.Centered!) - Math.Sign(notches);
        m_center.Center(children[m_endless == null ? Math.Clamp(next, 0, children.Count - 1) : (next + children.Count) % children.Count]);
    }

    internal void GoTo(SceneObject child, bool atOnce)
    {
        m_speed = 0;
        m_target = PlaceOf(child);
        if (!atOnce)
            return;
        Place = m_target.Value;
        m_placed = true;
    }

    private void Halt()
    {
        m_speed = 0;
        m_dragged = 0;
        m_target = null;
    }

    private void OnDragged(Vector2 way)
    {
        if (!Running)
            return;
        var along = Horizontal ? way.X : way.Y;
        if (Limit(Place) != Place)
            along *= Resistance;
        m_dragged += along;
        Place += along;
    }

    private void OnReleased()
    {
        if (m_center == null || !Running)
            return;
        // A quick flick counts as if the list had run out by itself.
        var rest = Place + m_speed / Friction;
        SceneObject? nearest = null;
        foreach (var child in m_center.Object.Children)
            if (child.Active && (nearest == null || Math.Abs(PlaceOf(child) - rest) < Math.Abs(PlaceOf(nearest) - rest)))
                nearest = child;
        if (nearest != null)
            m_center.Center(nearest);
    }

    /// <summary>Where the content must stand for a child of it to be in the middle.</summary>
    private float PlaceOf(SceneObject child) =>
        Horizontal ? -child.LocalPosition.X * Content!.LocalScale.X : -child.LocalPosition.Y * Content!.LocalScale.Y;

    private float Limit(float place) => Unlimited ? place : Math.Clamp(place, Math.Min(m_start, m_end), Math.Max(m_start, m_end));

    void ILaidOut.Arrange()
    {
        m_panel.Clip = new Rect(-Size.X / 2, -Size.Y / 2, Size.X, Size.Y);
        Area.Size = Size;
        if (Content == null)
            return;
        Refresh();
        Move(Stage.Clock.RealDelta);
        m_endless?.Wrap(-Place / (Horizontal ? Content.LocalScale.X : Content.LocalScale.Y), Horizontal);
    }

    private void Move(float seconds)
    {
        if (IsDragged)
        {
            // Mostly the last few frames: a list that was held still before it was let go stays.
            if (seconds > 0)
                m_speed += (m_dragged / seconds - m_speed) * (1 - MathF.Exp(-25 * seconds));
            m_dragged = 0;
            return;
        }
        if (m_target == null && m_speed != 0)
        {
            Place += m_speed * seconds;
            m_speed *= MathF.Exp(-Friction * seconds);
            if (Math.Abs(m_speed) < LeastSpeed || Limit(Place) != Place)
                m_speed = 0;
        }
        if (m_target == null && m_speed == 0 && Limit(Place) != Place)
            m_target = Limit(Place);
        if (m_target == null)
            return;
        if (m_center?.Centered is { } child)
            m_target = PlaceOf(child);
        var left = m_target.Value - Place;
        if (Math.Abs(left) < 0.5f)
        {
            Place = m_target.Value;
            m_target = null;
        }
        else
            Place += left * (1 - MathF.Exp(-Pull * seconds));
    }

    /// <summary>Measures the content again after anything came, went or was laid out.</summary>
    private void Refresh()
    {
        if (m_version == Stage.Lookup.Version || Content == null)
            return;
        foreach (var grid in Content.GetAll<Grid>())
            grid.ArrangeIfWaiting();
        m_version = Stage.Lookup.Version;
        var atStart = !m_placed || Place == m_start && m_target == null && !Unlimited;
        m_center = Content.Get<CenterOnChild>() is { Enabled: true } center ? center : null;
        m_endless = Content.Get<EndlessList>();
        m_isLeftwards = Horizontal && Content.Get<Grid>() is { Cell.X: < 0 };
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        if (Matrix4x4.Invert(Object.World, out var toView))
            Include(Content, toView, ref low, ref high);
        if (low.X > high.X)
            low = high = Vector2.Zero;
        var origin = new Vector2(Content.LocalPosition.X, Content.LocalPosition.Y);
        low -= origin + new Vector2(Padding);
        high -= origin - new Vector2(Padding);
        if (m_isLeftwards)
        {
            m_length = high.X - low.X;
            m_start = Size.X / 2 - high.X;
            m_end = Math.Max(m_start, -Size.X / 2 - low.X);
        }
        else if (Horizontal)
        {
            m_length = high.X - low.X;
            m_start = -Size.X / 2 - low.X;
            m_end = Math.Min(m_start, Size.X / 2 - high.X);
        }
        else
        {
            m_length = high.Y - low.Y;
            m_start = Size.Y / 2 - high.Y;
            m_end = Math.Max(m_start, -Size.Y / 2 - low.Y);
        }
        if (atStart)
            Place = m_center?.Centered is { } child ? PlaceOf(child) : m_start;
        m_placed = true;
    }

    private static void Include(SceneObject thing, in Matrix4x4 toView, ref Vector2 low, ref Vector2 high)
    {
        if (!thing.Live)
            return;
        // What another view inside this one hides does not count.
        var clip = thing.Get<Panel>() is { Clips: true } panel ? panel.Clip : (Rect?)null;
        if ((clip ?? thing.Get<Widget>()?.LocalRect) is { } rect)
        {
            var world = thing.World * toView;
            var a = Vector3.Transform(new Vector3(rect.X, rect.Y, 0), world);
            var b = Vector3.Transform(new Vector3(rect.Right, rect.Top, 0), world);
            low = Vector2.Min(low, Vector2.Min(new Vector2(a.X, a.Y), new Vector2(b.X, b.Y)));
            high = Vector2.Max(high, Vector2.Max(new Vector2(a.X, a.Y), new Vector2(b.X, b.Y)));
        }
        if (clip != null)
            return;
        foreach (var child in thing.Children)
            Include(child, toView, ref low, ref high);
    }
}
