using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Something flat in the interface, with a size in interface units. Widgets are ordinary components: code finds them
/// by their object's name, and 3D figures can stand between them.
/// </summary>
public abstract class Widget : Component
{
    private int m_depth;

    [Field] public Vector2 Size { get; set; } = new(100, 100);

    /// <summary>The point of the widget that lies on its object: 0 0 is the lower left corner, 0.5 0.5 the middle.</summary>
    [Field] public Vector2 Pivot { get; set; } = new(0.5f, 0.5f);

    /// <summary>Higher numbers lie on top, within one panel. Of equal ones the later in the hierarchy does.</summary>
    [Field]
    public int Depth
    {
        get => m_depth;
        set
        {
            if (m_depth == value)
                return;
            m_depth = value;
            Object?.Stage.Interface.Order.Change();
        }
    }

    /// <summary>Multiplies the picture. Its alpha also dims every widget below this one.</summary>
    [Field] public Color Color { get; set; } = Color.White;

    /// <summary>Its place in its object's own space.</summary>
    public Rect LocalRect => new(-Pivot.X * Size.X, -Pivot.Y * Size.Y, Size.X, Size.Y);

    /// <summary>Adds the widget's picture.</summary>
    /// <param name="list">Where to add it.</param>
    /// <param name="alpha">What panels and widgets above leave of it, 0 to 1.</param>
    /// <param name="pixelsPerUnit">How large one unit of the object's own space shows, for sharp letters.</param>
    protected internal abstract void Draw(DrawList list, float alpha, float pixelsPerUnit);
}
