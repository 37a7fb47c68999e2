using System.Numerics;

namespace Nuvra.Engine.Tests;

public class TextInputTests
{
    private const float Frame = 1 / 60f;

    private readonly Stage m_stage = new();
    private readonly SimulatedPointer m_pointer;
    private readonly TextInput m_input;
    private readonly Label m_label;
    private readonly List<string> m_heard = [];

    public TextInputTests()
    {
        var root = InterfaceRoot.Create(m_stage, "UI");
        var line = m_stage.Create("Name", root.Object);
        m_label = m_stage.Create("Label", line).Add<Label>();
        m_label.Font = TextTests.LoadFont();
        m_label.Size = new Vector2(400, 70);
        m_label.Align = TextAlign.Left;
        m_stage.Create("Caret", line).Add<PictureWidget>();
        line.Add<TouchArea>().Size = new Vector2(460, 120);
        m_input = line.Add<TextInput>();
        m_input.DefaultText = "Your name";
        m_input.Changed.Add(() => m_heard.Add(m_input.Text));
        m_input.Submitted.Add(() => m_heard.Add("done"));
        m_pointer = new SimulatedPointer(m_stage, input => m_stage.Step(input, Frame));
        m_stage.Step(Frame);
    }

    [Fact]
    public void Takes_letters_only_while_it_is_selected()
    {
        Type("No");
        Assert.Equal("Your name", m_label.Text);
        m_pointer.Click("Name");
        Type("Maya");
        Press(Key.Left, Key.Backspace, Key.Enter);
        Assert.Equal(["M", "Ma", "May", "Maya", "Maa", "done"], m_heard);
        Assert.Equal("Maa", m_label.Text);
        m_pointer.PressAt(new Vector2(5, 5));
        m_pointer.Release();
        Type("x");
        Assert.Equal("Maa", m_input.Text);
    }

    [Fact]
    public void The_first_letter_replaces_what_stood_there_and_the_limit_holds()
    {
        m_input.Text = "Somebody";
        m_input.CharacterLimit = 3;
        m_pointer.Click("Name");
        Type("Noam");
        Assert.Equal("Noa", m_input.Text);
        m_input.NumbersOnly = true;
        m_input.CharacterLimit = 0;
        Type("a1\t2");
        Assert.Equal("Noa12", m_input.Text);
        Press(Key.Home, Key.Delete, Key.Backspace, Key.Left);
        Assert.Equal("oa12", m_input.Text);
    }

    [Fact]
    public void A_handler_can_put_the_text_right_without_hearing_of_it_and_take_the_focus_away()
    {
        m_pointer.Click("Name");
        m_input.Changed.Add(() =>
        {
            if (m_input.Text.EndsWith('7'))
            {
                m_input.DeleteBeforeCaret();
                m_input.Selected = false;
            }
        });
        Type("ab7cd");
        Assert.Equal("ab", m_input.Text);
        Assert.Equal(["a", "ab", "ab7"], m_heard);
        m_input.Change("typed by code");
        Assert.Equal("typed by code", m_heard[^1]);
    }

    [Fact]
    public void The_caret_stays_in_view_and_goes_to_the_left_of_hebrew()
    {
        var caret = m_stage.Lookup.ByName("Caret")!;
        m_pointer.Click("Name");
        Type("A long name that does not fit at all");
        Assert.EndsWith("fit at all", m_label.Text, StringComparison.Ordinal);
        Assert.InRange(caret.LocalPosition.X, 150, 200);
        m_label.Align = TextAlign.Right;
        m_input.Text = "םולש";
        m_stage.Step(Frame);
        Assert.InRange(caret.LocalPosition.X, 0, 190);
    }

    [Fact]
    public void The_newest_letters_of_a_long_hebrew_text_stay_in_view()
    {
        m_label.Align = TextAlign.Right;
        m_pointer.Click("Name");
        m_input.Text = RightToLeft.Fix("שלום לכולם, מי רוצה לשחק איתי היום על החוף?");
        m_stage.Step(Frame);
        Assert.StartsWith("?ףוחה לע", m_label.Text, StringComparison.Ordinal);
        Assert.InRange(m_label.PrintedSize.X, 300, 400);
        Assert.Equal(200 - m_label.PrintedSize.X, m_stage.Lookup.ByName("Caret")!.LocalPosition.X, 0.1f);
    }

    [Fact]
    public void A_password_shows_dots_that_the_font_has_or_else_reads_as_it_was_typed()
    {
        m_input.Password = true;
        m_pointer.Click("Name");
        Type("לy7");
        Assert.Equal("לy7", m_input.Text);
        Assert.Equal("•••", m_label.Text);
        Assert.True(m_label.PrintedSize.X > 0);
        m_input.ReadingOrder = true;
        m_input.Password = false;
        m_input.Text = "שלום7";
        m_stage.Step(Frame);
        Assert.Equal("7םולש", m_label.Text);
        m_input.Text = "";
        m_stage.Step(Frame);
        Assert.Equal("Your name", m_label.Text);
    }

    [Fact]
    public void Picture_signs_stay_whole_and_a_long_text_stays_quick()
    {
        m_pointer.Click("Name");
        Type("a👍🏽b👍");
        Press(Key.Left, Key.Backspace, Key.Left, Key.Delete);
        Assert.Equal("a👍", m_input.Text);
        m_input.Text = new string('w', 200_000);
        m_stage.Step(Frame);
        Assert.InRange(m_label.Text.Length, 5, 50);
    }

    [Fact]
    public void Tab_and_enter_lead_through_a_form_to_its_main_button()
    {
        m_pointer.Click("Name");
        m_input.Object.Parent!.Add<Panel>();
        // One that only shows its text is passed over.
        m_stage.Create("Realm", m_input.Object.Parent).Add<TextInput>().Locked = true;
        var last = m_stage.Create("Password", m_input.Object.Parent).Add<TextInput>();
        last.MainButton = m_stage.Create("Login", m_input.Object.Parent).Add<Button>();
        last.MainButton.Clicked.Add(() => m_heard.Add($"{m_input.Text} {last.Text}"));
        m_stage.Step(new FrameInput().Type("N").Press(Key.Tab).Type("x").Press(Key.Tab).Type("M").Press(Key.Enter).Type("y").Press(Key.Enter), Frame);
        Assert.Equal("NM xy", m_heard[^1]);
    }

    [Fact]
    public void Who_is_interrupted_writes_on_and_keeps_keys_from_others()
    {
        m_pointer.Click("Name");
        Press(Key.W);
        Assert.False(m_stage.Input.WentDown(Key.W));
        m_stage.Interface.Interrupted = m_input;
        Assert.False(m_input.Selected);
        Press(Key.Enter);
        Assert.True(m_stage.Input.WentDown(Key.Enter));
        Type("on");
        Press(Key.Enter, Key.Escape);
        Assert.Equal(["o", "on", "done"], m_heard);
        Assert.Equal((false, true), (m_stage.Input.WentDown(Key.Enter), m_stage.Input.WentDown(Key.Escape)));
    }

    private void Type(string text) => m_stage.Step(new FrameInput().Type(text), Frame);

    private void Press(params Key[] keys)
    {
        var input = new FrameInput();
        foreach (var key in keys)
            input.Press(key).Release(key);
        m_stage.Step(input, Frame);
    }
}
