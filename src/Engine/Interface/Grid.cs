using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Puts the children of its object into rows or columns, once at the start and whenever it is asked to.</summary>
[Element("grid")]
public sealed class Grid : Component, ILaidOut
{
    private readonly List<SceneObject> m_children = [];
    private bool m_waits = true;

    /// <summary>From one child to the next, to the right and down; negative numbers go the other way.</summary>
    [Field] public Vector2 Cell { get; set; } = new(200, 200);

    /// <summary>Children in a row (or column) before the next one begins; 0 puts all into one.</summary>
    [Field] public int PerLine { get; set; }

    /// <summary>Fills columns from the top down, instead of rows.</summary>
    [Field] public bool Columns { get; set; }

    /// <summary>Which point of the whole lies on the object: 0 1 the first child of all, 0.5 0.5 the middle.</summary>
    [Field] public Vector2 Pivot { get; set; } = new(0, 1);

    /// <summary>Hidden children take no cell; otherwise theirs stay empty.</summary>
    [Field] public bool SkipHidden { get; set; } = true;

    /// <summary>Puts the children into another order than the hierarchy's; equal ones keep that.</summary>
    public Comparison<SceneObject>? Comparison { get; set; }

    /// <summary>Lays the children out at the end of this frame.</summary>
    public void ArrangeLater() => m_waits = true;

    /// <summary>Lays the children out now.</summary>
    public void Arrange()
    {
        m_waits = false;
        m_children.Clear();
        foreach (var child in Object.Children)
            if (child.Active || !SkipHidden)
                m_children.Add(child);
        if (Comparison != null)
        {
            var sorted = m_children.Order(Comparer<SceneObject>.Create(Comparison)).ToArray();
            m_children.Clear();
            m_children.AddRange(sorted);
        }
        var count = m_children.Count;
        var perLine = PerLine > 0 ? PerLine : Math.Max(1, count);
        var longest = Math.Max(0, Math.Min(count, perLine) - 1);
        var lines = Math.Max(0, (count - 1) / perLine);
        var last = Columns ? new Vector2(lines, longest) : new Vector2(longest, lines);
        var first = new Vector2(-last.X * Cell.X * Pivot.X, last.Y * Cell.Y * (1 - Pivot.Y));
        for (var i = 0; i < count; i++)
        {
            var (line, place) = Math.DivRem(i, perLine);
            var (x, y) = Columns ? (line, place) : (place, line);
            var child = m_children[i];
            child.LocalPosition = new Vector3(first.X + x * Cell.X, first.Y - y * Cell.Y, child.LocalPosition.Z);
        }
        Object.GetAbove<ScrollView>()?.Measure();
    }

    internal void ArrangeIfWaiting()
    {
        if (m_waits && Running)
            Arrange();
    }

    void ILaidOut.Arrange() => ArrangeIfWaiting();
}
