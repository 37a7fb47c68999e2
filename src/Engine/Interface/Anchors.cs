using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Ties the edges of the widget beside it to the widget above, or to the window where there is none. An edge is two
/// numbers: how far across (0 left or bottom, 1 right or top), and units to add. A widget with one tied edge keeps its
/// size, one with two opposite edges stretches between them.
/// </summary>
[Element("anchors")]
public sealed class Anchors : Component, ILaidOut
{
    [Field] public Vector2? Left { get; set; }
    [Field] public Vector2? Right { get; set; }
    [Field] public Vector2? Bottom { get; set; }
    [Field] public Vector2? Top { get; set; }

    /// <summary>The widget keeps its shape and gets as large as it takes to leave nothing of the frame uncovered.</summary>
    [Field] public bool Covers { get; set; }

    /// <summary>The widget keeps its shape and gets as large as it can without leaving the frame.</summary>
    [Field] public bool Fits { get; set; }

    void ILaidOut.Arrange()
    {
        var widget = Object.Get<Widget>();
        if (!Running || widget == null || !FindFrame(out var frame, out var frameObject))
            return;
        var size = widget.Size;
        var scale = Object.LocalScale;
        var place = Object.LocalPosition;
        var pivot = widget.Pivot;
        if (frameObject != Object.Parent)
        {
            // Plain holders may stand in between: what counts is where the frame lies in the parent's space.
            var low = Object.Parent!.FromWorld(frameObject.ToWorld(new Vector3(frame.X, frame.Y, 0)));
            var high = Object.Parent.FromWorld(frameObject.ToWorld(new Vector3(frame.Right, frame.Top, 0)));
            frame = new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y);
        }
        if (Covers || Fits)
        {
            var (across, up) = (frame.Width / (size.X * scale.X), frame.Height / (size.Y * scale.Y));
            size *= Covers ? Math.Max(across, up) : Math.Min(across, up);
            place = new Vector3(frame.Center, place.Z);
        }
        Tie(Left, Right, frame.X, frame.Width, pivot.X, scale.X, ref size.X, ref place.X);
        Tie(Bottom, Top, frame.Y, frame.Height, pivot.Y, scale.Y, ref size.Y, ref place.Y);
        if (size != widget.Size)
            widget.Size = size;
        if (place != Object.LocalPosition)
            Object.LocalPosition = place;
    }

    private static void Tie(Vector2? low, Vector2? high, float start, float length, float pivot, float scale, ref float size, ref float place)
    {
        if (low is { } from && high is { } to)
        {
            var a = start + from.X * length + from.Y;
            var b = start + to.X * length + to.Y;
            size = Math.Max(0, b - a) / (scale == 0 ? 1 : scale);
            place = a + (b - a) * pivot;
        }
        else if (low is { } onlyLow)
            place = start + onlyLow.X * length + onlyLow.Y + size * scale * pivot;
        else if (high is { } onlyHigh)
            place = start + onlyHigh.X * length + onlyHigh.Y - size * scale * (1 - pivot);
    }

    private bool FindFrame(out Rect frame, out SceneObject owner)
    {
        for (var above = Object.Parent; above != null; above = above.Parent)
        {
            owner = above;
            if (above.Get<Widget>() is { } widget)
            {
                frame = widget.LocalRect;
                return true;
            }
            if (above.Get<InterfaceRoot>() is { } root)
            {
                frame = new Rect(-root.Size.X / 2, -root.Size.Y / 2, root.Size.X, root.Size.Y);
                return true;
            }
        }
        frame = default;
        owner = null!;
        return false;
    }
}
