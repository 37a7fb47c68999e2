using System.Globalization;

namespace Nuvra.Engine;

/// <summary>What a form thinks of a text that was typed.</summary>
public enum InputMark
{
    None,
    Wrong,
    Right,
}

/// <summary>
/// A line that the player types into while it is selected. It shows its text on the child "Label", and the place of the
/// next letter with the child "Caret"; the child "Selection" lies behind chosen letters. The sprite beside it shows its
/// state: "input" turns into "input-focus", "-error" and "-right".
/// </summary>
[Element("textInput")]
[Order(-10)]
public sealed class TextInput : Component, ILaidOut
{
    private const float BlinkSeconds = 0.5f;

    private string m_text = "";
    private string m_dots = "";
    private string m_turned = "";
    private string m_turnedFrom = "";
    private int m_start;
    private int m_end;
    private TouchArea m_area = null!;
    private Label? m_label;
    private Widget? m_caret;
    private Widget? m_selection;
    private Color m_ink;
    private bool m_wasSelected;
    private float m_blink;

    /// <summary>Number of the first letter that shows, when the text is longer than its line.</summary>
    private int m_first;

    /// <summary>Where each letter of <see cref="m_measured"/> begins and the last one ends, as shares of the font size.</summary>
    private float[] m_places = [0];
    private string m_measured = "";
    private Font? m_measuredWith;
    private bool m_isHebrew;

    /// <summary>Setting it tells nobody: so a form puts a text right. <see cref="Change"/> is for what counts as typed.</summary>
    [Field]
    public string Text
    {
        get => m_text;
        set
        {
            m_text = value;
            SelectionStart = SelectionEnd = value.Length;
        }
    }

    /// <summary>Stands there, quietly, while there is no text.</summary>
    [Field] public string DefaultText { get; set; } = "";

    /// <summary>0 for none.</summary>
    [Field] public int CharacterLimit { get; set; }

    /// <summary>Takes digits only.</summary>
    [Field] public bool NumbersOnly { get; set; }

    /// <summary>Shows a dot for each letter.</summary>
    [Field] public bool Password { get; set; }

    /// <summary>The text is in the order of reading: where it has Hebrew, it is turned round to be seen.</summary>
    [Field] public bool ReadingOrder { get; set; }

    /// <summary>The first letter typed after the player came here replaces the whole text.</summary>
    [Field] public bool SelectAllOnFocus { get; set; } = true;

    /// <summary>Letters go to the end of the text only, wherever the player points.</summary>
    [Field] public bool OnlyAtEnd { get; set; }

    /// <summary>Enter in this line, the last one of a form, presses it. In the others Enter goes on to the next line.</summary>
    [Field] public Button? MainButton { get; set; }

    [Field] public Color DefaultColor { get; set; } = Color.Parse("#6F68A0");

    [Field] public InputMark Mark { get; set; }

    /// <summary>Only shows its text: it takes neither touches nor keys.</summary>
    public bool Locked
    {
        get => !m_area.Enabled;
        set => m_area.Enabled = !value;
    }

    /// <summary>Called after each change that the player makes.</summary>
    public Handlers Changed { get; } = new();

    /// <summary>Called when the player is done, by Enter.</summary>
    public Handlers Submitted { get; } = new();

    /// <summary>The player types here. Switching it off takes the focus away.</summary>
    public bool Selected
    {
        get => Stage.Interface.Selected == Object;
        set
        {
            if (value)
                Stage.Interface.Selected = Object;
            else if (Selected)
                Stage.Interface.Selected = null;
            if (Stage.Interface.Interrupted == this)
                Stage.Interface.Interrupted = null;
        }
    }

    /// <summary>Where the chosen letters begin; without any, both ends are where the next letter goes.</summary>
    public int SelectionStart
    {
        get => m_start;
        set => m_start = Math.Clamp(value, 0, m_text.Length);
    }

    public int SelectionEnd
    {
        get => m_end;
        set => m_end = Math.Clamp(value, 0, m_text.Length);
    }

    /// <summary>Sets the text as if the player had typed it.</summary>
    public void Change(string text)
    {
        Text = text;
        Changed.Run(this);
    }

    /// <summary>Empties the line, so that the default text shows.</summary>
    public void ShowDefault() => Text = "";

    /// <summary>Puts the place of the next letter behind the last one.</summary>
    public void CaretToEnd() => m_start = m_end = m_text.Length;

    /// <summary>Takes away the chosen letters or else the one before the caret, and tells nobody.</summary>
    public bool DeleteBeforeCaret()
    {
        if (m_start == m_end)
            m_start = LetterBefore(m_end);
        return Replace("");
    }

    /// <summary>The same as the player's own key.</summary>
    public void Backspace()
    {
        if (DeleteBeforeCaret())
            Changed.Run(this);
    }

    public void Submit()
    {
        Submitted.Run(this);
        if (MainButton is { Running: true })
            MainButton.Click();
        else if (MainButton == null && Mark == InputMark.Wrong)
            // The form has just refused it: the player goes on in this line, and not in the next one.
            Selected = true;
        else if (Typing.After(this) is { } next)
            next.Selected = true;
    }

    protected internal override void OnCreated()
    {
        m_label = Object.Child("Label")?.Get<Label>();
        m_caret = Object.Child("Caret")?.Get<Widget>();
        m_selection = Object.Child("Selection")?.Get<Widget>();
        m_ink = m_label?.Color ?? Color.Black;
        m_area = Object.GetOrAdd<TouchArea>();
        m_area.Pressed += OnPressed;
    }

    protected internal override void OnDestroyed() => m_area.Pressed -= OnPressed;

    /// <summary>Does with a key or letter what the player means by it.</summary>
    internal void Take(KeyEvent happened)
    {
        NoticeSelection();
        if (happened.Change == KeyChange.Typed)
            TakeLetter(happened.Text);
        else
            Handle(happened);
        if (OnlyAtEnd)
            CaretToEnd();
    }

    private void TakeLetter(string letter)
    {
        if (char.IsControl(letter[0]) || NumbersOnly && !char.IsAsciiDigit(letter[0])
            || CharacterLimit > 0 && m_text.Length - Math.Abs(m_end - m_start) + letter.Length > CharacterLimit)
            return;
        Replace(letter);
        Changed.Run(this);
    }

    private void Handle(KeyEvent happened)
    {
        m_blink = 0;
        switch (happened.Key)
        {
            case Key.Backspace:
                Backspace();
                break;
            case Key.Delete when m_start != m_end || m_end < m_text.Length:
                if (m_start == m_end)
                    m_end = LetterAfter(m_end);
                Replace("");
                Changed.Run(this);
                break;
            case Key.Left:
                m_start = m_end = m_start != m_end ? Math.Min(m_start, m_end) : LetterBefore(m_end);
                break;
            case Key.Right:
                m_start = m_end = m_start != m_end ? Math.Max(m_start, m_end) : LetterAfter(m_end);
                break;
            case Key.Home:
                m_start = m_end = 0;
                break;
            case Key.End:
                CaretToEnd();
                break;
            case Key.Tab when happened.Change == KeyChange.Pressed:
                (Typing.After(this) ?? Typing.First(this)).Selected = true;
                break;
            case Key.Enter when happened.Change == KeyChange.Pressed:
                Submit();
                break;
        }
    }

    // Picture signs take several characters, and nothing may come between these.

    private int LetterAfter(int place) => place + StringInfo.GetNextTextElementLength(m_text, place);

    private int LetterBefore(int place)
    {
        var before = 0;
        for (var next = 0; next < place; next = LetterAfter(next))
            before = next;
        return before;
    }

    /// <summary>Puts something in the place of the chosen letters; false if that changes nothing.</summary>
    private bool Replace(string text)
    {
        var (from, to) = (Math.Min(m_start, m_end), Math.Max(m_start, m_end));
        if (from == to && text.Length == 0)
            return false;
        m_text = string.Concat(m_text.AsSpan(0, from), text, m_text.AsSpan(to));
        m_start = m_end = from + text.Length;
        m_blink = 0;
        return true;
    }

    /// <summary>A press in a line that is selected already moves the caret.</summary>
    private void OnPressed()
    {
        if (!m_wasSelected || m_label?.Font == null || Stage.Interface.PointerOn(m_label.Object) is not { } pointer)
            return;
        Measure();
        var place = m_first;
        while (place < m_text.Length && (PlaceOf(place) + PlaceOf(LetterAfter(place))) / 2 < pointer.X)
            place = LetterAfter(place);
        m_start = m_end = place;
        if (OnlyAtEnd)
            CaretToEnd();
        m_blink = 0;
    }

    // ---- How it looks

    /// <summary>The text as others may see it.</summary>
    private string Shown
    {
        get
        {
            if (!Password)
                return ReadingOrder ? Turned : m_text;
            if (m_dots.Length != m_text.Length)
                m_dots = new string('•', m_text.Length);
            return m_dots;
        }
    }

    /// <summary>Made anew only for another text.</summary>
    private string Turned
    {
        get
        {
            if (!ReferenceEquals(m_text, m_turnedFrom))
                (m_turnedFrom, m_turned) = (m_text, RightToLeft.Fix(m_text));
            return m_turned;
        }
    }

    void ILaidOut.Arrange()
    {
        var selected = NoticeSelection();
        m_blink = (m_blink + Stage.Clock.RealDelta) % (2 * BlinkSeconds);
        Object.Get<SpriteWidget>()?.ShowState(Mark switch { InputMark.Wrong => "-error", InputMark.Right => "-right", _ => selected ? "-focus" : "" }, "", Color.White);
        if (m_label == null)
            return;
        ShowText(m_label, selected);
        if (m_caret != null)
        {
            Show(m_caret, selected && m_start == m_end && m_blink < BlinkSeconds);
            m_caret.Object.LocalPosition = m_label.Object.LocalPosition with { X = m_label.Object.LocalPosition.X + CaretPlace() };
        }
        if (m_selection == null)
            return;
        Show(m_selection, selected && m_start != m_end);
        var (left, right) = (PlaceOf(Math.Max(m_first, Math.Min(m_start, m_end))), Math.Min(PlaceOf(Math.Max(m_start, m_end)), m_label.LocalRect.Right));
        m_selection.Size = m_selection.Size with { X = Math.Max(0, right - left) };
        m_selection.Object.LocalPosition = m_label.Object.LocalPosition with { X = m_label.Object.LocalPosition.X + (left + right) / 2 };
    }

    private bool NoticeSelection()
    {
        var selected = Selected && Running;
        if (selected && !m_wasSelected)
        {
            m_start = SelectAllOnFocus ? 0 : m_text.Length;
            m_end = m_text.Length;
            m_blink = 0;
        }
        return m_wasSelected = selected;
    }

    private static void Show(Widget widget, bool shows)
    {
        if (widget.Enabled != shows)
            widget.Enabled = shows;
    }

    private void ShowText(Label label, bool selected)
    {
        Measure();
        label.Color = m_text.Length == 0 ? DefaultColor : m_ink;
        var (first, end) = (0, m_text.Length);
        // One letter more than there is room for: the label cuts it off.
        if (!selected && m_isHebrew)
            first = Math.Max(0, FirstInView(end) - 1);
        else
        {
            // The caret stays in view, and no room stays empty. What was typed last stands on the left of Hebrew, so there
            // the beginning gives way on the right.
            if (selected && !GrowsLeft)
                first = Math.Clamp(m_first, FirstInView(m_end), Math.Min(m_end, FirstInView(end)));
            end = Math.Min(end, LastInView(first) + (m_isHebrew ? 0 : 1));
        }
        m_first = first;
        var shown = m_text.Length == 0 ? DefaultText : Shown.AsSpan(first..end);
        if (!shown.SequenceEqual(label.Text))
            label.Text = shown.ToString();
    }

    /// <summary>Measures a text once, however long it is.</summary>
    private void Measure()
    {
        var (text, font) = (Shown, m_label?.Font);
        if (ReferenceEquals(text, m_measured) && font == m_measuredWith)
            return;
        (m_measured, m_measuredWith) = (text, font);
        m_isHebrew = RightToLeft.IsMostlyHebrew(text);
        if (m_places.Length <= text.Length)
            m_places = new float[text.Length * 2 + 1];
        for (var i = 0; i < text.Length; i++)
            m_places[i + 1] = m_places[i] + (font?.Advance(text[i]) ?? 0);
    }

    /// <summary>As many letters as there is room for behind the first one.</summary>
    private int LastInView(int first) => PlaceAt(m_places[first] + Room);

    private int FirstInView(int last)
    {
        var from = m_places[last] - Room;
        var place = PlaceAt(from);
        return m_places[place] < from ? place + 1 : place;
    }

    private float Room => m_label!.Size.X / m_label.Points;

    /// <summary>The last letter that begins at a width or before it.</summary>
    private int PlaceAt(float width)
    {
        var place = Array.BinarySearch(m_places, 0, m_text.Length + 1, width);
        return place >= 0 ? place : Math.Max(0, ~place - 1);
    }

    /// <summary>In Hebrew the next letter goes to the left of all others.</summary>
    private bool GrowsLeft => m_end == m_text.Length && m_isHebrew;

    private float CaretPlace() => PlaceOf(GrowsLeft ? m_first : m_end);

    /// <summary>Where a letter begins, in the label's own space.</summary>
    private float PlaceOf(int letter)
    {
        var label = m_label!;
        var whole = m_text.Length == 0 ? 0 : label.PrintedSize.X;
        var before = (m_places[Math.Max(m_first, letter)] - m_places[m_first]) * label.Points;
        var rect = label.LocalRect;
        return before + (whole > rect.Width ? rect.X : label.Align switch
        {
            TextAlign.Left => rect.X,
            TextAlign.Right => rect.Right - whole,
            _ => rect.Center.X - whole / 2,
        });
    }
}
