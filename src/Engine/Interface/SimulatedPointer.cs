using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Uses the interface as a player would, for tests and automated players: finds a widget by name, presses where it is,
/// and refuses what a player could not do.
/// </summary>
/// <param name="step">Runs one frame with an input.</param>
public sealed class SimulatedPointer(Stage stage, Action<FrameInput> step)
{
    private Vector2 m_at = new(-1, -1);
    private bool m_down;

    /// <summary>Presses a widget and lets it go in the next frame.</summary>
    /// <param name="path">Its name, with as many names above it as it takes: "SettingsScreen/Frame/ExitButton".</param>
    public void Click(string path)
    {
        Press(path);
        Release();
    }

    /// <summary>Presses a widget, moves by so many interface units in a few frames, and lets go.</summary>
    public void Drag(string path, Vector2 way, int frames = 5)
    {
        Press(path);
        var pixels = way * stage.Size.X / 2731;
        for (var i = 0; i < frames; i++)
            MoveTo(m_at + pixels / frames);
        Release();
    }

    public void Press(string path) => PressAt(PlaceOf(path));

    /// <summary>Presses a point of the window, whatever is there.</summary>
    public void PressAt(Vector2 pixel)
    {
        m_at = pixel;
        m_down = true;
        step(new FrameInput { Pointer = m_at, Down = true, Pressed = true });
    }

    /// <summary>Moves the pointer to a point of the window, pressed or not.</summary>
    public void MoveTo(Vector2 pixel)
    {
        m_at = pixel;
        step(new FrameInput { Pointer = m_at, Down = m_down });
    }

    public void MoveTo(string path) => MoveTo(PlaceOf(path));

    public void Release()
    {
        m_down = false;
        step(new FrameInput { Pointer = m_at, Released = true });
    }

    /// <summary>The live object of a path, or a failure that says what is wrong.</summary>
    public SceneObject Find(string path)
    {
        SceneObject? hidden = null;
        foreach (var root in stage.Scenes.Roots())
            if (Find(root, path, ref hidden) is { } found)
                return found;
        if (hidden == null)
            throw new InvalidOperationException($"There is no '{path}'");
        var off = hidden;
        while (off.Active && off.Parent != null)
            off = off.Parent;
        throw new InvalidOperationException($"'{path}' is hidden: {off.Path} is switched off");
    }

    /// <summary>The pixel at which a press reaches a widget, or a failure that says what is in the way.</summary>
    public Vector2 PlaceOf(string path)
    {
        var wanted = Find(path);
        var camera = stage.Interface.CameraOf(wanted) ?? throw new InvalidOperationException($"No camera shows '{path}'");
        var center = (wanted.Get<TouchArea>()?.LocalRect ?? wanted.Get<Widget>()?.LocalRect ?? default).Center;
        var shown = camera.ToScreen(wanted.ToWorld(new Vector3(center, 0)));
        var pixel = new Vector2(shown.X, shown.Y);
        if (pixel.X < 0 || pixel.Y < 0 || pixel.X > stage.Size.X || pixel.Y > stage.Size.Y)
            throw new InvalidOperationException($"'{path}' lies outside the window, at {pixel}");
        var hit = stage.Interface.AreaAt(pixel)?.Object
            ?? throw new InvalidOperationException($"'{path}' cannot be touched: nothing there takes touches, or it is clipped");
        return IsWithin(hit, wanted) || IsWithin(wanted, hit) ? pixel
            : throw new InvalidOperationException($"'{path}' is covered by {hit.Path}");
    }

    private static SceneObject? Find(SceneObject place, string path, ref SceneObject? hidden)
    {
        if (place.Path == path || place.Path.EndsWith("/" + path, StringComparison.Ordinal))
        {
            if (place.Live)
                return place;
            hidden ??= place;
        }
        foreach (var child in place.Children)
            if (Find(child, path, ref hidden) is { } found)
                return found;
        return null;
    }

    private static bool IsWithin(SceneObject? inner, SceneObject outer)
    {
        while (inner != null && inner != outer)
            inner = inner.Parent;
        return inner != null;
    }
}
