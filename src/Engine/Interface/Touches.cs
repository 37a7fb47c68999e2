using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Hit testing: finds out which touch area the pointer means, and tells it what happens.</summary>
internal sealed class Touches(Stage stage, DrawOrder order)
{
    /// <summary>Pixels of a 720-high window after which a press that began on a list's item moves the list.</summary>
    private const float DragBegins = 8;

    private Camera? m_camera;
    private TouchArea? m_hovered;
    private TouchArea? m_held;
    private SceneObject? m_selected;
    private Vector2 m_pressedAt;
    private Vector2 m_before;

    /// <summary>What was clicked last, and when.</summary>
    private TouchArea? m_clicked;
    private double m_clickedTime;
    private int m_clickedFrame;

    /// <summary>The press that is being held came right after a click, at the same place.</summary>
    private bool m_followsClick;

    /// <summary>The drag is long enough, and whose it is does not change any more.</summary>
    private bool m_dragDecided;

    public SceneObject? Selected
    {
        get => m_selected is { Live: true } ? m_selected : null;
        set => m_selected = value;
    }

    private float DragLength => DragBegins * stage.Size.Y / 720;

    /// <summary>In this frame.</summary>
    public bool PressedNothing { get; private set; }

    /// <summary>While a click is told.</summary>
    public bool IsSecondClick { get; private set; }

    public void Step()
    {
        PressedNothing = false;
        var input = stage.Input;
        var pointer = input.Pointer;
        Hover(Find(pointer, out _));
        if (m_held is { Running: false })
            LetGo(click: false);
        if (m_held != null)
            Drag(pointer);
        else if (input.Wheel != 0)
            Roll(input.Wheel);
        if (m_held != null && (input.PointerWentUp || input.PointerWentDown))
            LetGo(click: Find(pointer, out _) == m_held);
        if (input.PointerWentDown)
            Press(pointer);
        if (m_held != null && !input.PointerIsDown)
            LetGo(click: input.PointerWentUp);
        m_before = pointer;
    }

    /// <summary>The topmost area at a point of the window, and the camera that shows it.</summary>
    public TouchArea? Find(Vector2 point, out Camera? seenBy)
    {
        order.Refresh();
        var cameras = stage.Cameras.InOrder;
        for (var i = cameras.Count - 1; i >= 0; i--)
        {
            seenBy = cameras[i];
            if (!seenBy.PixelRect.Contains(point))
                continue;
            var ray = seenBy.RayThrough(point);
            for (var j = order.Areas.Count - 1; j >= 0; j--)
            {
                var (area, node) = order.Areas[j];
                if (area.Running && seenBy.Sees(area.Object.Layer) && PointOn(ray, area.Object) is { } place
                    && area.LocalRect.Contains(place) && IsInsideClips(ray, node))
                    return area;
            }
        }
        seenBy = null;
        return null;
    }

    public static Vector2? PointOn(Camera camera, Vector2 screenPoint, SceneObject thing) => PointOn(camera.RayThrough(screenPoint), thing);

    /// <summary>Where a ray meets the plane of an object, in the object's own space.</summary>
    private static Vector2? PointOn(Ray ray, SceneObject thing)
    {
        if (!Matrix4x4.Invert(thing.World, out var toLocal))
            return null;
        var origin = Vector3.Transform(ray.Origin, toLocal);
        var direction = Vector3.TransformNormal(ray.Direction, toLocal);
        var distance = -origin.Z / direction.Z;
        // Written so that "not a number" fails, for a plane seen from its edge.
        if (!(distance >= 0) || float.IsInfinity(distance))
            return null;
        return new Vector2(origin.X + direction.X * distance, origin.Y + direction.Y * distance);
    }

    private bool IsInsideClips(Ray ray, int number)
    {
        var nodes = order.Nodes;
        for (; number >= 0; number = nodes[number].Parent)
            if (nodes[number].Panel is { Clips: true } panel && !(PointOn(ray, panel.Object) is { } place && panel.Clip.Contains(place)))
                return false;
        return true;
    }

    private void Hover(TouchArea? found)
    {
        // While something is held, only that one can light up.
        if (m_held != null && found != m_held)
            found = null;
        if (found == m_hovered)
            return;
        if (m_hovered != null)
            m_hovered.Hovered = false;
        m_hovered = found;
        if (found != null)
            found.Hovered = true;
    }

    private void Press(Vector2 pointer)
    {
        m_followsClick = FollowsClick(pointer);
        if (m_followsClick && RepeatsLast(pointer))
            return;
        var found = Find(pointer, out m_camera);
        m_selected = found?.Object;
        PressedNothing = found == null;
        m_pressedAt = m_before = pointer;
        m_dragDecided = false;
        if (found != null)
            Take(found);
        Hover(found);
    }

    /// <summary>Where a click keeps the game busy for long, the next one waits, and comes with one of the next frames.</summary>
    private bool FollowsClick(Vector2 pointer) =>
        m_clicked != null && Vector2.Distance(pointer, m_pressedAt) < DragLength
        && (stage.Clock.RealTime - m_clickedTime < InterfaceSystem.DoubleClick || stage.Clock.Frame - m_clickedFrame <= InterfaceSystem.DoubleClickFrames);

    /// <summary>
    /// Who clicks again at once means the same thing: neither what came to light when it closed, nor the question that it
    /// has opened above itself, nor the keys that have lifted a line of text.
    /// </summary>
    private bool RepeatsLast(Vector2 pointer)
    {
        if (!m_clicked!.Running)
            return m_clicked.Object.Parent is { Live: false };
        if (Find(pointer, out _) == m_clicked)
            return false;
        if (m_clicked.Object.Get<TextInput>() != null)
            return true;
        // A wall has opened nothing: what is before it by now came by itself, and may be what the player waits for.
        if (!m_clicked.IsHeard || m_camera == null || PointOn(m_camera, pointer, m_clicked.Object) is not { } place || !m_clicked.LocalRect.Contains(place))
            return false;
        // However often: no answer is given before somebody could read.
        m_clickedTime = stage.Clock.RealTime;
        return true;
    }

    private void Take(TouchArea area)
    {
        m_held = area;
        area.Held = true;
        Tell(area, static held => held.Press());
    }

    private void LetGo(bool click)
    {
        var area = m_held!;
        m_held = null;
        area.Held = false;
        Tell(area, static held => held.Release());
        if (!click || !area.Running)
            return;
        (m_clicked, m_clickedTime, m_clickedFrame) = (area, stage.Clock.RealTime, stage.Clock.Frame);
        IsSecondClick = m_followsClick;
        Tell(area, static held => held.Click());
        IsSecondClick = false;
    }

    private void Drag(Vector2 pointer)
    {
        if (pointer == m_before)
            return;
        if (ListToMove(pointer - m_pressedAt) is { } list)
        {
            LetGo(click: false);
            Take(list);
        }
        var parent = m_held!.Object.Parent;
        var way = (pointer - m_before) * 2 * m_camera!.HalfHeight / Math.Max(1, m_camera.PixelRect.Height);
        if (parent != null && PointOn(m_camera, pointer, parent) is { } now && PointOn(m_camera, m_before, parent) is { } before)
            way = now - before;
        try
        {
            m_held.Drag(way);
        }
        catch (Exception fault)
        {
            Report(m_held, fault);
        }
    }

    /// <summary>Moves the list under the pointer; one that shows all that it has leaves the wheel to the list around it.</summary>
    private void Roll(float notches)
    {
        for (var place = m_hovered?.Object; place != null; place = place.Parent)
            if (place.Get<ScrollView>() is { Running: true, Moves: true } list)
            {
                list.Roll(notches);
                return;
            }
    }

    /// <summary>The list or sheet around the held area that a drag turns out to be meant for, once it is long enough to tell.</summary>
    private TouchArea? ListToMove(Vector2 way)
    {
        if (m_dragDecided || way.Length() < DragLength)
            return null;
        m_dragDecided = true;
        if (m_held!.TakesDrags && m_held.Object.Get<ScrollView>() == null)
            return null;
        for (var place = m_held.Object; place != null; place = place.Parent)
        {
            if (place.Get<ScrollView>() is { Running: true } list && list.Takes(way))
                return list.Area == m_held ? null : list.Area;
            if (place.Get<DragSheet>() is { Running: true, Moves: true } sheet)
                return sheet.Area;
        }
        return null;
    }

    private void Tell(TouchArea area, Action<TouchArea> what)
    {
        try
        {
            what(area);
        }
        catch (Exception fault)
        {
            Report(area, fault);
        }
    }

    private void Report(TouchArea area, Exception fault) => stage.Log.Error($"[InterfaceSystem] {area.Object.Path} was used: {fault}");
}
