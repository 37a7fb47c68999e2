using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Makes an object touchable and keeps presses from what lies below. Controls add one by themselves; any other widget
/// gets one to hear of presses, drags and clicks. Switched off, it lets touches through.
/// </summary>
[Element("touchArea")]
public sealed class TouchArea : Component
{
    private int m_depth;

    /// <summary>In units; 0 0 takes the place of the widget beside it.</summary>
    [Field] public Vector2 Size { get; set; }

    /// <summary>Middle of an area with a size of its own.</summary>
    [Field] public Vector2 Center { get; set; }

    /// <summary>Like a widget's; counts only where there is no widget beside it.</summary>
    [Field]
    public int Depth
    {
        get => m_depth;
        set
        {
            m_depth = value;
            Object?.Stage.Interface.Order.Change();
        }
    }

    /// <summary>The pointer went down on it. Until it is let go, all drags belong to this area.</summary>
    public event Action? Pressed;

    /// <summary>The held pointer moved, by so much in the space of the object's parent.</summary>
    public event Action<Vector2>? Dragged;

    /// <summary>The pointer was let go, wherever it is by now, or a list around the area took the drag over.</summary>
    public event Action? Released;

    /// <summary>The pointer was let go on the area.</summary>
    public event Action? Clicked;

    /// <summary>The pointer is over it and nothing else is held.</summary>
    public bool Hovered { get; internal set; }

    public bool Held { get; internal set; }

    internal bool TakesDrags => Dragged != null;

    /// <summary>Something follows from a press. Otherwise the area only keeps it from what lies below.</summary>
    internal bool IsHeard => Pressed != null || Released != null || Clicked != null || TakesDrags;

    /// <summary>Its place in its object's own space.</summary>
    public Rect LocalRect => Size != Vector2.Zero
        ? new Rect(Center.X - Size.X / 2, Center.Y - Size.Y / 2, Size.X, Size.Y)
        : Object.Get<Widget>()?.LocalRect ?? default;

    internal void Press() => Pressed?.Invoke();

    internal void Drag(Vector2 way) => Dragged?.Invoke(way);

    internal void Release() => Released?.Invoke();

    internal void Click() => Clicked?.Invoke();
}
