using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A value from 0 to 1 that the player sets by dragging along the widget beside it. Its child "Thumb", or any other
/// given, moves with the value and can be grasped, too.
/// </summary>
[Element("slider")]
public sealed class Slider : ProgressBar
{
    /// <summary>Units; a thin track can be hit this far up and down.</summary>
    private const float LeastTarget = 96;

    private TouchArea m_area = null!;
    private TouchArea? m_thumbArea;

    /// <summary>How far beside the thumb's middle the player holds it.</summary>
    private float m_grip;

    [Field] public Widget? Thumb { get; set; }

    /// <summary>Called after each change, whoever made it.</summary>
    public Handlers Changed { get; } = new();

    /// <summary>Called when the player lets go.</summary>
    public Handlers DragFinished { get; } = new();

    protected internal override void OnCreated()
    {
        Thumb ??= Object.Child("Thumb")?.Get<Widget>();
        // At both ends half of it lies beside the track.
        m_thumbArea = Thumb?.Object.GetOrAdd<TouchArea>();
        if (Object.Get<TouchArea>() is { } given)
            m_area = given;
        else
        {
            m_area = Object.Add<TouchArea>();
            var track = Track;
            m_area.Size = new Vector2(Math.Max(track.Width, LeastTarget), Math.Max(track.Height, LeastTarget));
            m_area.Center = track.Center;
        }
        Listen(m_area, true);
        Listen(m_thumbArea, true);
    }

    protected internal override void OnDestroyed()
    {
        Listen(m_area, false);
        Listen(m_thumbArea, false);
    }

    private Rect Track => Object.Get<Widget>()?.LocalRect ?? default;

    private void Listen(TouchArea? area, bool on)
    {
        if (area == null)
            return;
        area.Pressed -= OnPressed;
        area.Dragged -= OnDragged;
        area.Released -= OnReleased;
        if (!on)
            return;
        area.Pressed += OnPressed;
        area.Dragged += OnDragged;
        area.Released += OnReleased;
    }

    private void OnPressed()
    {
        if (!Enabled || Stage.Interface.PointerOn(Object) is not { } pointer)
            return;
        var middle = Track.X + Track.Width * Value;
        m_grip = pointer.X - middle;
        if (Math.Abs(m_grip) > (Thumb?.Size.X ?? 0) / 2)
            m_grip = 0;
        Follow(pointer);
    }

    private void OnDragged(Vector2 way)
    {
        if (Enabled && Stage.Interface.PointerOn(Object) is { } pointer)
            Follow(pointer);
    }

    private void OnReleased()
    {
        if (Enabled)
            DragFinished.Run(this);
    }

    private void Follow(Vector2 pointer)
    {
        var track = Track;
        if (track.Width > 0)
            Value = (pointer.X - m_grip - track.X) / track.Width;
    }

    private protected override void OnChanged()
    {
        // Templates set the value before there is anybody to tell.
        if (HasCreated)
            Changed.Run(this);
    }

    private protected override void Show()
    {
        base.Show();
        if (Thumb == null)
            return;
        var thumb = Thumb.Object;
        var place = thumb.LocalPosition with { X = Track.X + Track.Width * Value };
        if (place != thumb.LocalPosition)
            thumb.LocalPosition = place;
    }
}
