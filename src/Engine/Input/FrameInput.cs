using System.Numerics;

namespace Nuvra.Engine;

public enum Key
{
    Escape,
    Backspace,
    Enter,
    Tab,
    Delete,
    Home,
    End,
    Left,
    Right,
    Up,
    Down,
    Space,
    W,
    A,
    S,
    D,
}

/// <summary>
/// What the player did since the last frame. Devices, tests and the automated player all fill in the same thing.
/// </summary>
public sealed class FrameInput
{
    /// <summary>Where the pointer is, in pixels from the lower left corner of the window.</summary>
    public Vector2 Pointer { get; set; }

    /// <summary>The pointer is pressed at the end of the frame.</summary>
    public bool Down { get; set; }

    /// <summary>It was pressed during the frame, even if it was let go again already.</summary>
    public bool Pressed { get; set; }

    public bool Released { get; set; }

    /// <summary>Notches of the wheel, positive away from the player.</summary>
    public float Wheel { get; set; }

    /// <summary>Keys that went down, and held keys that repeat while a text is typed.</summary>
    public List<Key> Keys { get; } = [];

    /// <summary>Letters that were typed, in order.</summary>
    public string Typed { get; set; } = "";
}

/// <summary>The input of the present frame, for everything in the game.</summary>
public sealed class Input
{
    private FrameInput m_now = new();

    public Vector2 Pointer => m_now.Pointer;
    public bool PointerIsDown => m_now.Down;
    public bool PointerWentDown => m_now.Pressed;
    public bool PointerWentUp => m_now.Released;
    public float Wheel => m_now.Wheel;
    public string Typed => m_now.Typed;
    public IReadOnlyList<Key> Keys => m_now.Keys;

    public bool WentDown(Key key) => m_now.Keys.Contains(key);

    internal void Take(FrameInput input) => m_now = input;
}
