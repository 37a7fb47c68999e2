using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A widget larger than its window, such as a map: the player drags it about, also by the things that lie on it, and the
/// window stays full. Its object's scale says how near one looks.
/// </summary>
[Element("dragSheet")]
public sealed class DragSheet : Component, ILaidOut
{
    private Widget m_widget = null!;

    /// <summary>What shows of it, around the place of the object's parent.</summary>
    [Field] public Vector2 Window { get; set; } = new(800, 600);

    /// <summary>The smallest and the largest scale.</summary>
    [Field] public Vector2 Scales { get; set; } = new(1, 4);

    /// <summary>In each direction, as it is scaled now.</summary>
    private Vector2 Reach => Vector2.Max(Vector2.Zero, (m_widget.Size * Object.LocalScale.X - Window) / 2);

    internal TouchArea Area { get; private set; } = null!;

    /// <summary>Without room to move, a drag stays with whatever lies on it.</summary>
    internal bool Moves => Reach != Vector2.Zero;

    protected internal override void OnCreated()
    {
        m_widget = Object.Require<Widget>();
        Area = Object.GetOrAdd<TouchArea>();
        Area.Dragged += OnDragged;
    }

    protected internal override void OnDestroyed() => Area.Dragged -= OnDragged;

    private void OnDragged(Vector2 way)
    {
        if (Running)
            MoveTo(new Vector2(Object.LocalPosition.X, Object.LocalPosition.Y) + way);
    }

    /// <summary>Whoever moves or scales the object need not know its limits.</summary>
    void ILaidOut.Arrange()
    {
        var scale = Math.Clamp(Object.LocalScale.X, Scales.X, Scales.Y);
        if (scale != Object.LocalScale.X)
            Object.LocalScale = new Vector3(scale, scale, 1);
        MoveTo(new Vector2(Object.LocalPosition.X, Object.LocalPosition.Y));
    }

    /// <summary>As far as the window stays full.</summary>
    public void MoveTo(Vector2 place)
    {
        // The widget's middle need not lie on its object.
        var middle = m_widget.LocalRect.Center * Object.LocalScale.X;
        var reach = Reach;
        var limited = new Vector3(Vector2.Clamp(place, -reach - middle, reach - middle), Object.LocalPosition.Z);
        if (limited != Object.LocalPosition)
            Object.LocalPosition = limited;
    }
}
