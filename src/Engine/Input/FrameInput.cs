using System.Globalization;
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
    R,

    /// <summary>The pointer's other button, where it has one.</summary>
    SecondButton,
}

public enum KeyChange
{
    Pressed,

    /// <summary>Still held, and due to type once more. Only who types cares.</summary>
    Repeated,

    Released,

    /// <summary>Letters came of it. They have no key: one letter may take several, and some come from elsewhere.</summary>
    Typed,
}

/// <summary>Something that happened on the keyboard.</summary>
/// <param name="Text">One letter. Picture signs take several characters.</param>
public readonly record struct KeyEvent(KeyChange Change, Key Key, string Text);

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

    /// <summary>Keys and letters in the order in which they came.</summary>
    public List<KeyEvent> Keyboard { get; } = [];

    /// <summary>A key goes down, and stays so until a <see cref="Release"/> in this frame or a later one.</summary>
    public FrameInput Press(Key key) => Add(new KeyEvent(KeyChange.Pressed, key, ""));

    public FrameInput Repeat(Key key) => Add(new KeyEvent(KeyChange.Repeated, key, ""));

    public FrameInput Release(Key key) => Add(new KeyEvent(KeyChange.Released, key, ""));

    public FrameInput Type(string text)
    {
        for (var i = 0; i < text.Length;)
        {
            var letter = StringInfo.GetNextTextElement(text, i);
            Add(new KeyEvent(KeyChange.Typed, default, letter));
            i += letter.Length;
        }
        return this;
    }

    private FrameInput Add(KeyEvent happened)
    {
        Keyboard.Add(happened);
        return this;
    }
}

/// <summary>The input of the present frame, for everything in the game.</summary>
public sealed class Input
{
    private readonly HashSet<Key> m_pressed = [];
    private readonly HashSet<Key> m_held = [];
    private readonly HashSet<Key> m_released = [];
    private FrameInput m_now = new();

    public Vector2 Pointer => m_now.Pointer;
    public bool PointerIsDown => m_now.Down;
    public bool PointerWentDown => m_now.Pressed;
    public bool PointerWentUp => m_now.Released;
    public float Wheel => m_now.Wheel;

    /// <summary>How often the player has pressed anything so far.</summary>
    public int Presses { get; private set; }

    internal List<KeyEvent> Keyboard => m_now.Keyboard;

    // While the player writes, these three know nothing of the keys that go into the text.

    /// <summary>The key is held at the end of the frame.</summary>
    public bool IsDown(Key key) => m_held.Contains(key);

    /// <summary>It was pressed during the frame, once for each time the player presses it.</summary>
    public bool WentDown(Key key) => m_pressed.Contains(key);

    public bool AnyKeyWentDown => m_pressed.Count > 0;

    /// <summary>The letter was typed during the frame, large or small.</summary>
    public bool WasTyped(string letter)
    {
        foreach (var happened in m_now.Keyboard)
            if (happened.Change == KeyChange.Typed && happened.Text.Equals(letter, StringComparison.OrdinalIgnoreCase))
                return true;
        return false;
    }

    /// <summary>It was let go during the frame. A quick press goes down and up in the same one.</summary>
    public bool WentUp(Key key) => m_released.Contains(key);

    internal void Take(FrameInput input)
    {
        m_now = input;
        m_pressed.Clear();
        m_released.Clear();
        Presses += input.Pressed ? 1 : 0;
        foreach (var happened in input.Keyboard)
            if (happened.Change == KeyChange.Pressed)
            {
                Presses++;
                m_pressed.Add(happened.Key);
                m_held.Add(happened.Key);
            }
            else if (happened.Change == KeyChange.Released && m_held.Remove(happened.Key))
                m_released.Add(happened.Key);
    }

    /// <summary>The key was meant for a text.</summary>
    internal void Use(Key key)
    {
        m_pressed.Remove(key);
        m_held.Remove(key);
        m_released.Remove(key);
    }
}
