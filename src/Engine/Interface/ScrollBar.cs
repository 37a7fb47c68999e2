using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Shows where a scroll view stands and moves it. Its child "Thumb" runs along the widget beside it.</summary>
[Element("scrollBar")]
public sealed class ScrollBar : Component, ILaidOut
{
    /// <summary>Units; a thumb is never shorter.</summary>
    private const float ShortestThumb = 96;

    private TouchArea m_area = null!;
    private Widget? m_thumb;
    private Vector2 m_pressedAt;
    private float m_pressedPosition;

    [Field] public ScrollView? View { get; set; }

    protected internal override void OnCreated()
    {
        m_thumb = Object.Child("Thumb")?.Get<Widget>();
        m_area = Object.GetOrAdd<TouchArea>();
        m_area.Pressed += OnPressed;
        m_area.Dragged += OnDragged;
    }

    protected internal override void OnDestroyed()
    {
        m_area.Pressed -= OnPressed;
        m_area.Dragged -= OnDragged;
    }

    private Rect Track => Object.Get<Widget>()?.LocalRect ?? default;

    private float ThumbLength(float track) => Math.Min(track, Math.Max(ShortestThumb, track * (View?.ShownPart ?? 1)));

    private void OnPressed()
    {
        if (View == null || m_thumb == null || Stage.Interface.PointerOn(Object) is not { } pointer)
            return;
        // A press beside the thumb brings it there.
        if (!m_thumb.LocalRect.Contains(pointer - new Vector2(m_thumb.Object.LocalPosition.X, m_thumb.Object.LocalPosition.Y)))
        {
            var track = Track;
            var length = ThumbLength(View.Horizontal ? track.Width : track.Height);
            View.Position = View.Horizontal
                ? (pointer.X - track.X - length / 2) / Math.Max(1, track.Width - length)
                : (track.Top - pointer.Y - length / 2) / Math.Max(1, track.Height - length);
        }
        m_pressedAt = pointer;
        m_pressedPosition = View.Position;
    }

    private void OnDragged(Vector2 way)
    {
        if (View == null || Stage.Interface.PointerOn(Object) is not { } pointer)
            return;
        var moved = View.Horizontal ? pointer.X - m_pressedAt.X : m_pressedAt.Y - pointer.Y;
        var track = View.Horizontal ? Track.Width : Track.Height;
        View.Position = m_pressedPosition + moved / Math.Max(1, track - ThumbLength(track));
    }

    void ILaidOut.Arrange()
    {
        if (View == null || m_thumb == null)
            return;
        var track = Track;
        var length = ThumbLength(View.Horizontal ? track.Width : track.Height);
        var middle = m_thumb.Object.LocalPosition;
        if (View.Horizontal)
        {
            m_thumb.Size = m_thumb.Size with { X = length };
            middle.X = track.X + length / 2 + (track.Width - length) * View.Position;
        }
        else
        {
            m_thumb.Size = m_thumb.Size with { Y = length };
            middle.Y = track.Top - length / 2 - (track.Height - length) * View.Position;
        }
        if (middle != m_thumb.Object.LocalPosition)
            m_thumb.Object.LocalPosition = middle;
    }
}
