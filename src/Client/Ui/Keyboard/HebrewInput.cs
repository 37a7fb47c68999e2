namespace Nuvra.Client.Ui;

/// <summary>
/// Brings texts of a right-to-left language into the order in which labels draw them. On a text field it lets only those
/// letters in that suit the field, and keeps what was typed in reading order.
/// </summary>
public class HebrewInput : Component
{
    /// <summary>Which letters a field takes.</summary>
    public enum InputTypes
    {
        Full = 0,
        HebrewOnly = 1,
        HebrewAndNumbersNoSpace = 2,
        HebrewAndNumbers = 3,
        NumbersOnly = 4,
        EmailCharacters = 5,
        EnglishOnly = 6,
        EnglishAndNumbers = 7,
    }

    private const string Hebrew = "he_IL";
    private const string English = "en_US";
    private const string EmailSymbols = "!#$%&'*+-./=?^_{|}~`";

    /// <summary>A label that grows with its text breaks it anew each time; after so many times it has settled.</summary>
    private const int Settlings = 4;

    [Field] private InputTypes m_inputType;
    [Field] private bool m_processHebrew = true;
    [Field] private bool m_validate = true;
    [Field] private bool m_autoResetOnScreenLoad = true;
    [Field] private bool m_hasOwnKeyboard;

    private TextInput? m_input;
    private string m_lastInputText = "";
    private string m_rawInput = "";

    /// <summary>What was typed, in reading order: this goes to servers.</summary>
    public string RawValue => m_rawInput;

    public InputTypes inputType => m_inputType;

    public bool validate
    {
        get => m_validate;
        set => m_validate = value;
    }

    /// <summary>Keeps the caret at the end, so that a typed letter is always the last one.</summary>
    public bool processHebrew
    {
        get => m_processHebrew;
        set => m_input!.OnlyAtEnd = m_processHebrew = value;
    }

    public bool autoResetOnScreenLoad => m_autoResetOnScreenLoad;

    /// <summary>Its screen brings a keyboard, so the shared one stays closed.</summary>
    public bool hasOwnKeyboard => m_hasOwnKeyboard;

    public TextInput? UIInput => m_input;

    /// <summary>Puts a text into the order of drawing. An English game has Hebrew ones, too: the names of other players.</summary>
    public static string HebrewFix(string text) => RightToLeft.Fix(text);

    /// <summary>Shows a text that is in the order of reading, as files and servers have it.</summary>
    public static void SetLabel(Label label, string? text) => SetLabelReversed(HebrewFix(text ?? ""), ref label);

    /// <summary>Shows a text that is in the order of drawing already, with its lines from top to bottom.</summary>
    public static void SetLabelReversed(string text, ref Label label)
    {
        // A label for one line has nothing to break, and may not have its width yet.
        if (IsHebrew && label.MaxLines != 1)
            for (var i = 0; i < Settlings; i++)
                label.Text = ReverseHebrewParagraph(text, label);
        else
            label.Text = text;
    }

    /// <summary>Breaks such a text in the order of reading, so that its first words stand on top.</summary>
    public static string ReverseHebrewParagraph(string text, Label label)
    {
        const int SpareHeight = 3;
        return RightToLeft.Fix(label.Wrap(RightToLeft.Fix(text), label.Size.Y * Math.Max(1, label.MaxLines) * SpareHeight, label.Align == TextAlign.Center));
    }

    public static bool IsHebrewCharacter(char letter) => letter is >= '\u05D0' and <= '\u05EA';
    public static bool IsEnglishCharacter(char letter) => char.IsAsciiLetter(letter);
    public static bool IsNumberCharacter(char letter) => char.IsDigit(letter);
    public static bool IsSpaceCharacter(char letter) => char.IsWhiteSpace(letter);
    public static bool IsLegalSymbolCharacter(char letter) => letter is '!' or '.' or '?';
    public static bool IsLegalNameSeperator(char letter) => letter == '_';
    public static bool IsEmailSymbolCharacter(char letter) => EmailSymbols.Contains(letter);
    public static bool IsDotOrAtCharacter(char letter) => letter is '@' or '.';

    /// <summary>All letters of the text suit the field.</summary>
    public bool IsValidated(string text) => !m_validate || text.All(Accepts);

    /// <summary>Puts a whole text in, given in reading order, whatever the field takes from the player.</summary>
    public void Fill(string text)
    {
        m_rawInput = text;
        ShowRawInput();
    }

    /// <summary>Forgets what was typed and leaves the field.</summary>
    public void Reset()
    {
        m_lastInputText = "";
        m_rawInput = "";
        if (m_input != null)
            m_input.Selected = false;
    }

    protected override void OnCreated()
    {
        m_input = Object.Require<TextInput>();
        m_input.Changed.Add(OnInputChange);
        // What was typed stays: a form is sent after its fields.
        m_input.Submitted.Add(() => m_input.Selected = false);
        m_input.SelectAllOnFocus = false;
        switch (Game.instance?.GetLocale())
        {
            case Hebrew:
                m_processHebrew = true;
                if (Object.Child("Label")?.Get<Label>() is { } label)
                    label.Align = TextAlign.Right;
                break;
            case English:
                m_processHebrew = true;
                m_inputType = m_inputType switch
                {
                    InputTypes.HebrewOnly => InputTypes.EnglishOnly,
                    InputTypes.HebrewAndNumbersNoSpace or InputTypes.HebrewAndNumbers => InputTypes.EnglishAndNumbers,
                    _ => m_inputType,
                };
                break;
        }
        m_input.OnlyAtEnd = m_processHebrew;
    }

    private static bool IsHebrew => Game.instance?.GetLocale() == Hebrew;

    private bool Accepts(char letter) => m_inputType switch
    {
        InputTypes.Full => IsHebrewCharacter(letter) || IsEnglishCharacter(letter) || IsNumberCharacter(letter) || IsSpaceCharacter(letter) || IsLegalSymbolCharacter(letter),
        InputTypes.HebrewOnly => IsHebrewCharacter(letter) || IsSpaceCharacter(letter) || IsLegalSymbolCharacter(letter),
        InputTypes.HebrewAndNumbersNoSpace => IsHebrewCharacter(letter) || IsNumberCharacter(letter) || IsLegalNameSeperator(letter),
        InputTypes.HebrewAndNumbers => IsHebrewCharacter(letter) || IsSpaceCharacter(letter) || IsNumberCharacter(letter),
        InputTypes.NumbersOnly => IsNumberCharacter(letter),
        InputTypes.EmailCharacters => IsEnglishCharacter(letter) || IsNumberCharacter(letter) || IsEmailSymbolCharacter(letter) || IsDotOrAtCharacter(letter),
        InputTypes.EnglishOnly => IsEnglishCharacter(letter) || IsSpaceCharacter(letter) || IsLegalSymbolCharacter(letter),
        _ => IsEnglishCharacter(letter) || IsNumberCharacter(letter) || IsLegalNameSeperator(letter),
    };

    private void OnInputChange()
    {
        var text = m_input!.Text;
        if (string.IsNullOrEmpty(text) || text == m_input.DefaultText)
        {
            m_rawInput = "";
            m_lastInputText = "";
        }
        else if (!m_validate || m_inputType is InputTypes.HebrewOnly or InputTypes.HebrewAndNumbersNoSpace or InputTypes.HebrewAndNumbers)
            TakeRightToLeft(text);
        else
            TakePlain(text);
    }

    /// <summary>The field shows the order of drawing, so only its last letter tells what was typed.</summary>
    private void TakeRightToLeft(string text)
    {
        var limit = m_input!.CharacterLimit;
        if (!IsValidated(text))
        {
            ShowRawInput();
            Refuse("ERROR_NOTIFICATION_POPUP__BAD_INPUT");
        }
        else if (text.Length < m_lastInputText.Length)
        {
            m_rawInput = m_rawInput[..^LastLetter(m_rawInput)];
            ShowRawInput();
        }
        else if (limit != 0 && text.Length > limit)
            m_input.Text = m_lastInputText;
        else if (limit == 0 || text != m_lastInputText)
        {
            m_rawInput += text[^LastLetter(text)..];
            ShowRawInput();
        }
    }

    private void TakePlain(string text)
    {
        var limit = m_input!.CharacterLimit;
        if (!IsValidated(text))
        {
            m_input.DeleteBeforeCaret();
            Refuse(m_inputType == InputTypes.EmailCharacters ? "ERROR_NOTIFICATION_POPUP__BAD_INPUT_EN" : "ERROR_NOTIFICATION_POPUP__BAD_INPUT");
        }
        else if (limit != 0 && text.Length > limit)
            m_input.Text = m_lastInputText;
        // What was refused must not come back later, nor be sent.
        m_rawInput = m_lastInputText = m_input.Text;
    }

    /// <summary>How many characters it takes: two for a picture sign.</summary>
    private static int LastLetter(string text) => text.Length > 1 && char.IsLowSurrogate(text[^1]) ? 2 : Math.Min(1, text.Length);

    /// <summary>In an English game only fields that take any name have Hebrew in them; the others are read as they stand.</summary>
    private void ShowRawInput() => m_input!.Text = m_lastInputText = IsHebrew || !m_validate ? HebrewFix(m_rawInput) : m_rawInput;

    /// <summary>Leaves the field and tells why, unless something else is being told. After that the player goes on writing.</summary>
    private void Refuse(string message)
    {
        Stage.Interface.Interrupted = m_input;
        if (PopupManager.Instance is { showing: false } popups)
            popups.Show("ErrorNotificationPopup", null, message, false);
    }
}
