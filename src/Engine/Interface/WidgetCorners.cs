using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Where a widget is in the world, however its object is turned and scaled.</summary>
public static class WidgetCorners
{
    /// <summary>Writes lower left, upper left, upper right and lower right corner, as the widget itself sees them.</summary>
    public static void ReadCorners(this Widget widget, Span<Vector3> corners)
    {
        var rect = widget.LocalRect;
        var thing = widget.Object;
        corners[0] = thing.ToWorld(new Vector3(rect.X, rect.Y, 0));
        corners[1] = thing.ToWorld(new Vector3(rect.X, rect.Top, 0));
        corners[2] = thing.ToWorld(new Vector3(rect.Right, rect.Top, 0));
        corners[3] = thing.ToWorld(new Vector3(rect.Right, rect.Y, 0));
    }

    /// <summary>The upright box around the corners.</summary>
    public static Rect GetWorldBox(this Widget widget)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        widget.ReadCorners(corners);
        var (low, high) = (corners[0], corners[0]);
        foreach (var corner in corners[1..])
            (low, high) = (Vector3.Min(low, corner), Vector3.Max(high, corner));
        return new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y);
    }
}
