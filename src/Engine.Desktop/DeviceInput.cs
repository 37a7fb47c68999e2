using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;

namespace Nuvra.Engine.Desktop;

/// <summary>
/// Hears pointer and keyboard as things happen. Asking once a frame how they are would miss clicks that are shorter.
/// </summary>
internal sealed unsafe class DeviceInput : IDisposable
{
    private enum Change
    {
        Moved,
        Pressed,
        Released,
    }

    // The window library's numbers.
    private const int F11 = 0x40000044, EitherAlt = 0x300;

    /// <summary>Keys by the window library's numbers.</summary>
    private static readonly Dictionary<int, Key> s_keys = new()
    {
        [27] = Key.Escape, [8] = Key.Backspace, [13] = Key.Enter, [0x40000058] = Key.Enter, [9] = Key.Tab, [127] = Key.Delete, [' '] = Key.Space,
        [0x4000004A] = Key.Home, [0x4000004D] = Key.End, [0x40000050] = Key.Left, [0x4000004F] = Key.Right, [0x40000052] = Key.Up, [0x40000051] = Key.Down,
        ['w'] = Key.W, ['a'] = Key.A, ['s'] = Key.S, ['d'] = Key.D, ['r'] = Key.R,
    };

    /// <summary>Letters by their places, for keyboards that write Hebrew.</summary>
    private static readonly Dictionary<int, Key> s_places = new() { [26] = Key.W, [4] = Key.A, [22] = Key.S, [7] = Key.D, [21] = Key.R };

    private readonly Queue<(Change Change, Vector2 Place)> m_pointer = new();
    private readonly FrameInput m_frame = new();

    /// <summary>Only its keyboard is used.</summary>
    private readonly FrameInput m_next = new();
    private readonly GCHandle m_self;
    private float m_wheel;

    public DeviceInput()
    {
        m_self = GCHandle.Alloc(this);
        Sdl.AddEventWatch(&Hear, GCHandle.ToIntPtr(m_self));
        Sdl.StartTextInput();
    }

    public bool Minimized { get; private set; }

    /// <summary>The player wants the game to fill the whole display: F11 or Alt and Enter, which lead back as well.</summary>
    public bool Fills { get; private set; }

    /// <summary>What happened since the last frame.</summary>
    /// <param name="height">Of the window in pixels: the game counts from below.</param>
    public FrameInput Take(float height)
    {
        Sdl.PumpEvents();
        m_frame.Pressed = m_frame.Released = false;
        while (m_pointer.TryPeek(out var next) && FitsIn(next.Change))
        {
            m_pointer.Dequeue();
            m_frame.Pointer = new Vector2(next.Place.X, height - next.Place.Y);
            m_frame.Pressed |= next.Change == Change.Pressed;
            m_frame.Released |= next.Change == Change.Released;
            if (next.Change != Change.Moved)
                m_frame.Down = next.Change == Change.Pressed;
        }
        m_frame.Wheel = m_wheel;
        m_wheel = 0;
        m_frame.Keyboard.Clear();
        m_frame.Keyboard.AddRange(m_next.Keyboard);
        m_next.Keyboard.Clear();
        return m_frame;
    }

    public void Dispose()
    {
        Sdl.RemoveEventWatch(&Hear, GCHandle.ToIntPtr(m_self));
        m_self.Free();
    }

    /// <summary>A frame has one place for the pointer, so what follows a press or a release elsewhere is for the next one.</summary>
    private bool FitsIn(Change next) => next switch
    {
        Change.Pressed => !m_frame.Pressed && !m_frame.Released,
        Change.Released => !m_frame.Released,
        _ => !m_frame.Pressed && !m_frame.Released,
    };

    private static Key? KeyOf(int number, int place) => s_keys.TryGetValue(number, out var key) || number is < 'a' or > 'z' && s_places.TryGetValue(place, out key) ? key : null;

    [UnmanagedCallersOnly]
    private static int Hear(nint self, byte* happened)
    {
        ((DeviceInput)GCHandle.FromIntPtr(self).Target!).Hear(happened);
        return 0;
    }

    /// <summary>Takes an event of the window library.</summary>
    internal void Hear(byte* happened)
    {
        switch (*(uint*)happened)
        {
            case Sdl.PointerMoved:
                m_pointer.Enqueue((Change.Moved, new Vector2(*(int*)(happened + 20), *(int*)(happened + 24))));
                break;
            case Sdl.PointerDown or Sdl.PointerUp when happened[16] == 1:
                m_pointer.Enqueue((happened[17] == 1 ? Change.Pressed : Change.Released, new Vector2(*(int*)(happened + 20), *(int*)(happened + 24))));
                break;
            case Sdl.PointerDown or Sdl.PointerUp when happened[16] == 3:
                m_next.Keyboard.Add(new KeyEvent(happened[17] == 1 ? KeyChange.Pressed : KeyChange.Released, Key.SecondButton, ""));
                break;
            case Sdl.Wheel:
                m_wheel += *(int*)(happened + 20);
                break;
            case Sdl.KeyDown when *(int*)(happened + 20) == F11 || *(int*)(happened + 20) == '\r' && (*(ushort*)(happened + 24) & EitherAlt) != 0:
                Fills ^= happened[13] == 0;
                break;
            // The window library lets go of all keys when the window loses the player's attention.
            case Sdl.KeyDown or Sdl.KeyUp when KeyOf(*(int*)(happened + 20), *(int*)(happened + 16)) is { } key:
                var change = *(uint*)happened == Sdl.KeyUp ? KeyChange.Released : happened[13] == 0 ? KeyChange.Pressed : KeyChange.Repeated;
                m_next.Keyboard.Add(new KeyEvent(change, key, ""));
                break;
            case Sdl.TextInput:
                m_next.Type(Encoding.UTF8.GetString(MemoryMarshal.CreateReadOnlySpanFromNullTerminated(happened + 12)));
                break;
            case Sdl.WindowEvent when happened[12] is Sdl.WindowMinimized or Sdl.WindowMaximized or Sdl.WindowRestored:
                Minimized = happened[12] == Sdl.WindowMinimized;
                break;
        }
    }
}
