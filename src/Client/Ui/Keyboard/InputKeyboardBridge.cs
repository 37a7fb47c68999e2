namespace Nuvra.Client.Ui;

/// <summary>Opens the drawn keyboard for the text field that the player chose, with the letters that suit it.</summary>
public class InputKeyboardBridge : ManagerBase<InputKeyboardBridge>
{
    public enum State
    {
        Inactive = 0,
        Editing = 1,
    }

    private State m_state;
    private TextInput? m_selected;
    private bool m_isWaiting;

    public bool Active => m_state == State.Editing || m_selected != null;

    /// <summary>The field that is edited. It stays so while the player presses keys of the drawn keyboard.</summary>
    public TextInput? CurrentlySelectedInput => m_selected;

    protected override void OnInit()
    {
        SetState(State.Inactive);
        SetReady();
    }

    public static SoftKeyboard.KeyboardTypes InputToKeyboardType(HebrewInput.InputTypes inputType) => inputType switch
    {
        HebrewInput.InputTypes.HebrewOnly => SoftKeyboard.KeyboardTypes.Hebrew,
        HebrewInput.InputTypes.HebrewAndNumbersNoSpace or HebrewInput.InputTypes.HebrewAndNumbers => SoftKeyboard.KeyboardTypes.HebrewNumeric,
        HebrewInput.InputTypes.EmailCharacters => SoftKeyboard.KeyboardTypes.Email,
        HebrewInput.InputTypes.EnglishOnly => SoftKeyboard.KeyboardTypes.English,
        HebrewInput.InputTypes.EnglishAndNumbers => SoftKeyboard.KeyboardTypes.EnglishNumeric,
        _ => SoftKeyboard.KeyboardTypes.Full,
    };

    protected override void OnFrameStep()
    {
        WaitForPopups();
        CheckSelection();
        if (m_state == State.Editing && m_selected is not { Destroyed: false, Selected: true } && m_selected != Stage.Interface.Interrupted)
            SetState(State.Inactive);
    }

    /// <summary>A popup that comes while the player writes has the attention first; then the field has it back, with all that was typed.</summary>
    private void WaitForPopups()
    {
        var interrupted = Stage.Interface.Interrupted;
        if (interrupted == null && m_selected is { Destroyed: false, Selected: true } && IsBehindPopup(m_selected))
            Stage.Interface.Interrupted = m_selected;
        else if (interrupted != null && !IsBehindPopup(interrupted))
            interrupted.Selected = true;
        var isWaiting = m_selected != null && m_selected == Stage.Interface.Interrupted;
        if (isWaiting == m_isWaiting)
            return;
        m_isWaiting = isWaiting;
        // It would lie over the popup's buttons.
        if (isWaiting)
            KeyboardManager.instance?.Close();
        else if (m_selected is { Destroyed: false, Selected: true })
            SetState(State.Editing);
    }

    private static bool IsBehindPopup(TextInput field)
    {
        if (PopupManager.Instance is not { showing: true } popups)
            return false;
        var popup = popups.GetCurrentPopup()?.Object;
        var place = field.Object;
        while (place != null && place != popup)
            place = place.Parent;
        return place == null;
    }

    private void CheckSelection()
    {
        var chosen = Stage.Interface.Selected;
        if (chosen != null && KeepsField(chosen))
        {
            if (m_selected.Exists())
                m_selected.Selected = true;
            return;
        }
        if (chosen?.Get<TextInput>() is not { Enabled: true } field || field == m_selected || field.Object.Get<HebrewInput>() is { hasOwnKeyboard: true })
            return;
        m_selected = field;
        SetState(State.Editing);
    }

    /// <summary>Typing on the drawn keyboard, or choosing a sticker, does not end the writing.</summary>
    private static bool KeepsField(SceneObject chosen) =>
        chosen.Get<SoftKey>() != null || chosen.Name.Contains("EmojiToggleButton") || chosen.Name.Contains("emoticon_") || chosen.Name.Contains("KeyboardBackground");

    private void SetState(State next)
    {
        m_state = next;
        if (next == State.Inactive)
        {
            m_selected = null;
            KeyboardManager.instance?.Close();
            return;
        }
        // A field that takes every letter needs the keys of both languages.
        var type = m_selected!.Object.Get<HebrewInput>() is { validate: true } input ? input.inputType : HebrewInput.InputTypes.Full;
        if (type == HebrewInput.InputTypes.EmailCharacters)
            KeyboardManager.instance?.Open(InputToKeyboardType(type), SoftKeyboard.KeySets.Email);
        else
            KeyboardManager.instance?.Open(InputToKeyboardType(type));
    }
}
