using System.Numerics;
using System.Text;

namespace Nuvra.Engine.Desktop.Tests;

public sealed class DeviceInputTests : IDisposable
{
    private const float Height = 100;

    private readonly DeviceInput m_input = new();

    public void Dispose() => m_input.Dispose();

    [Fact]
    public void A_click_shorter_than_a_frame_arrives_where_it_was()
    {
        Pointer(Sdl.PointerMoved, 5, 5);
        Pointer(Sdl.PointerDown, 30, 20);
        Pointer(Sdl.PointerUp, 30, 20);
        Pointer(Sdl.PointerMoved, 70, 70);
        AssertFrame(new Vector2(30, 80), pressed: true, released: true, down: false);
        AssertFrame(new Vector2(70, 30), pressed: false, released: false, down: false);
    }

    [Fact]
    public void Two_clicks_in_one_frame_are_two()
    {
        for (var i = 0; i < 2; i++)
        {
            Pointer(Sdl.PointerDown, 10 + i, 20);
            Pointer(Sdl.PointerUp, 10 + i, 20);
        }
        AssertFrame(new Vector2(10, 80), pressed: true, released: true, down: false);
        AssertFrame(new Vector2(11, 80), pressed: true, released: true, down: false);
    }

    [Fact]
    public void A_drag_begins_where_it_was_pressed()
    {
        Pointer(Sdl.PointerDown, 10, 20);
        Pointer(Sdl.PointerMoved, 40, 20);
        AssertFrame(new Vector2(10, 80), pressed: true, released: false, down: true);
        AssertFrame(new Vector2(40, 80), pressed: false, released: false, down: true);
        Pointer(Sdl.PointerUp, 50, 20);
        Pointer(Sdl.PointerDown, 50, 20);
        AssertFrame(new Vector2(50, 80), pressed: false, released: true, down: false);
        AssertFrame(new Vector2(50, 80), pressed: true, released: false, down: true);
    }

    [Fact]
    public void The_second_button_is_a_key_and_presses_nothing()
    {
        Pointer(Sdl.PointerDown, 10, 20, button: 3);
        Pointer(Sdl.PointerUp, 10, 20, button: 3);
        var frame = m_input.Take(Height);
        Assert.Equal((false, false, false), (frame.Pressed, frame.Released, frame.Down));
        Assert.Equal(new FrameInput().Press(Key.SecondButton).Release(Key.SecondButton).Keyboard, frame.Keyboard);
    }

    [Fact]
    public void Keys_and_letters_arrive_once_and_in_order()
    {
        Type("שלום a");
        Press(13, Sdl.KeyDown);
        Press(13, Sdl.KeyDown, repeated: true);
        Type("b");
        Press(13, Sdl.KeyUp);
        Assert.Equal(new FrameInput().Type("שלום a").Press(Key.Enter).Repeat(Key.Enter).Type("b").Release(Key.Enter).Keyboard, m_input.Take(Height).Keyboard);
        Assert.Empty(m_input.Take(Height).Keyboard);
    }

    [Fact]
    public void A_held_key_is_pressed_once_and_known_until_it_is_let_go()
    {
        var stage = new Stage();
        Press('w', Sdl.KeyDown);
        AssertKey((true, true, false));
        Press('w', Sdl.KeyDown, repeated: true);
        AssertKey((false, true, false));
        AssertKey((false, true, false));
        Press('w', Sdl.KeyUp);
        AssertKey((false, false, true));
        Press('w', Sdl.KeyDown);
        Press('w', Sdl.KeyUp);
        AssertKey((true, false, true));

        void AssertKey((bool WentDown, bool IsDown, bool WentUp) expected)
        {
            stage.Step(m_input.Take(Height), 1 / 60f);
            Assert.Equal(expected, (stage.Input.WentDown(Key.W), stage.Input.IsDown(Key.W), stage.Input.WentUp(Key.W)));
        }
    }

    [Theory]
    [InlineData('ש', Key.A)]
    [InlineData('q', null)]
    public void Where_a_keyboard_writes_Hebrew_the_place_of_a_letter_counts(int written, Key? key)
    {
        Press(written, Sdl.KeyDown, place: 4);
        Assert.Equal(key, m_input.Take(Height).Keyboard.Select(static happened => (Key?)happened.Key).SingleOrDefault());
    }

    [Theory]
    [InlineData(Sdl.WindowRestored)]
    [InlineData(Sdl.WindowMaximized)]
    public void A_minimized_window_is_known_until_it_comes_back(byte back)
    {
        Hear(Sdl.WindowEvent, static bytes => bytes[12] = Sdl.WindowMinimized);
        Assert.True(m_input.Minimized);
        Hear(Sdl.WindowEvent, bytes => bytes[12] = back);
        Assert.False(m_input.Minimized);
    }

    private void AssertFrame(Vector2 place, bool pressed, bool released, bool down)
    {
        var frame = m_input.Take(Height);
        Assert.Equal((place, pressed, released, down), (frame.Pointer, frame.Pressed, frame.Released, frame.Down));
    }

    private void Pointer(uint kind, int x, int y, byte button = 1) => Hear(kind, bytes =>
    {
        bytes[16] = button;
        bytes[17] = (byte)(kind == Sdl.PointerDown ? 1 : 0);
        BitConverter.TryWriteBytes(bytes.AsSpan(20), x);
        BitConverter.TryWriteBytes(bytes.AsSpan(24), y);
    });

    [Fact]
    public void F11_or_Alt_and_Enter_fill_the_display_and_lead_back()
    {
        Press(0x40000044, Sdl.KeyDown);
        Press(0x40000044, Sdl.KeyDown, repeated: true);
        Assert.True(m_input.Fills);
        Press(13, Sdl.KeyDown, alt: true);
        Assert.False(m_input.Fills);
        // Whoever writes a line does not send it with that.
        Assert.Empty(m_input.Take(Height).Keyboard);
    }

    private void Press(int key, uint kind, bool repeated = false, byte place = 0, bool alt = false) => Hear(kind, bytes =>
    {
        bytes[13] = (byte)(repeated ? 1 : 0);
        bytes[16] = place;
        BitConverter.TryWriteBytes(bytes.AsSpan(20), key);
        bytes[25] = (byte)(alt ? 1 : 0);
    });

    private void Type(string text) => Hear(Sdl.TextInput, bytes => Encoding.UTF8.GetBytes(text).CopyTo(bytes, 12));

    /// <summary>An event as the window library lays it out.</summary>
    private unsafe void Hear(uint kind, Action<byte[]> fill)
    {
        var bytes = new byte[64];
        BitConverter.TryWriteBytes(bytes, kind);
        fill(bytes);
        fixed (byte* happened = bytes)
            m_input.Hear(happened);
    }
}
