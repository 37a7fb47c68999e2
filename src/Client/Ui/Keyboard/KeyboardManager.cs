using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>
/// Slides the drawn keyboard up while a text field is edited, and turns its keys into edits of that field. It stands at
/// the lower edge of the window, and all heights are interface units above that.
/// </summary>
/// <remarks>It moves before the HUD, which stands on it: otherwise there would be a gap between the two.</remarks>
[Order(-1)]
public class KeyboardManager : ManagerBase<KeyboardManager>
{
    public enum States
    {
        RequestKeyboard = 0,
        InitKeyboard = 1,
        Open = 2,
        Opening = 3,
        Closing = 4,
        FastClose = 5,
        Closed = 6,
    }

    private const string KEYBOARD = "ui_sharedart:Prefabs/Keyboard";
    private const string MAIL_DOMAIN = "nuvra.com";
    private const float OPENING_DURATION = 0.5f;
    private const float CLOSING_DURATION = 0.3f;

    /// <summary>What stands on the keyboard overlaps its edge by so much.</summary>
    private const float EDGE = 2;

    private SoftKeyboard? m_keyboard;
    private States m_state;
    private float m_keyboardPosition;
    private float m_timer;
    private float m_closedHeight;
    private float m_openHeight;
    private float m_heightTarget;
    private AssetRequest? m_request;

    public States state => m_state;

    protected override void OnInit()
    {
        SetState(States.RequestKeyboard);
        SetReady();
    }

    public void Open(SoftKeyboard.KeyboardTypes keyboardType, SoftKeyboard.KeySets keySet)
    {
        if (m_keyboard == null)
            return;
        m_keyboard.Reset();
        m_keyboard.SetKeySet(keySet);
        Open(keyboardType);
    }

    public void Open(SoftKeyboard.KeyboardTypes keyboardType)
    {
        if (m_keyboard == null)
            return;
        m_keyboard.SetKeyboardType(keyboardType);
        SetState(States.Opening);
    }

    public void Close()
    {
        if (m_keyboard != null)
            SetState(States.Closing);
    }

    /// <summary>Without the slide.</summary>
    public void FastClose()
    {
        if (m_keyboard != null)
            SetState(States.FastClose);
    }

    /// <summary>How far the keyboard has come up, for what must stay above it.</summary>
    public float DeltaFromClosedHeight() => m_keyboard == null ? 0 : Math.Abs(m_closedHeight - KeyboardHeight) - EDGE;

    private float KeyboardHeight
    {
        get => m_keyboard!.Object.LocalPosition.Y;
        set => m_keyboard!.Object.LocalPosition = m_keyboard.Object.LocalPosition with { Y = value };
    }

    protected override void OnFrameStep()
    {
        if (!m_initialized)
            return;
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case States.RequestKeyboard when m_request is { isComplete: true }:
                TakeKeyboard(m_request);
                break;
            case States.Opening:
                Slide(OPENING_DURATION, States.Open);
                break;
            case States.Closing:
                Slide(CLOSING_DURATION, States.Closed);
                break;
        }
    }

    private void SetState(States next)
    {
        m_state = next;
        m_timer = 0;
        switch (next)
        {
            case States.RequestKeyboard:
                m_request = PackageManager.instance!.GetAsset(KEYBOARD);
                break;
            case States.Opening:
                m_keyboard!.SetClosed(false);
                m_heightTarget = m_openHeight;
                m_keyboardPosition = KeyboardHeight;
                break;
            case States.Closing:
                m_keyboard!.SetClosed(true);
                m_heightTarget = m_closedHeight;
                m_keyboardPosition = KeyboardHeight;
                break;
            case States.FastClose:
                m_keyboard!.SetClosed(true);
                KeyboardHeight = m_closedHeight;
                SetState(States.Closed);
                break;
        }
    }

    private void TakeKeyboard(AssetRequest request)
    {
        // Only once: without a keyboard there is nothing more to do, and the computer's own works all the same.
        m_request = null;
        if (request.result is Template template)
            InitKeyboard(template);
        else
            App.Log.Warning($"[KeyboardManager] Error fetching prefab: {request.errorMessage}");
    }

    private void InitKeyboard(Template template)
    {
        SetState(States.InitKeyboard);
        var made = template.Make(Stage, Object);
        made.SetLocal(Object.LocalPosition, Quaternion.Identity, Object.LocalScale);
        m_keyboard = made.Require<SoftKeyboard>();
        m_closedHeight = m_keyboard.OriginalHeight = Object.LocalPosition.Y;
        m_keyboard.Init();
        m_keyboard.SoftKeyPressedEvent += OnKeyPressed;
        m_openHeight = m_keyboard.OriginalHeight + m_keyboard.Height();
        FastClose();
    }

    private void Slide(float duration, States end)
    {
        KeyboardHeight = Easing.Apply(m_keyboardPosition, m_heightTarget, m_timer, duration, EasingType.LINEAR);
        if (m_timer >= duration)
            SetState(end);
    }

    private void OnKeyPressed(SoftKey key)
    {
        if (InputKeyboardBridge.instance?.CurrentlySelectedInput is not { Destroyed: false } field)
            return;
        // A click that is shorter than a frame still has the key chosen, and the field could not be left.
        field.Selected = true;
        if (key.isCharacter)
        {
            Append(field, key.value);
            return;
        }
        switch (key.value)
        {
            case "Enter":
                field.Submit();
                // A form that refuses a text at once has the player go on in the same line.
                if (!field.Running || !field.Selected)
                    Close();
                break;
            case "BackSpace":
                field.Backspace();
                break;
            case "LanguageKey":
                m_keyboard!.ToggleLanguage();
                break;
            case "CharactersKey":
                m_keyboard!.ToggleCharacters();
                break;
            case "Shift":
                m_keyboard!.ToggleCaps();
                break;
            case "Space":
                Append(field, " ");
                break;
            case SoftKey.EMAIL_KEY:
                Append(field, "@");
                break;
            case SoftKey.DOT_KEY:
                Append(field, ".");
                break;
            case SoftKey.COM_KEY:
                Append(field, ".com");
                break;
            case SoftKey.MAIL_DOMAIN_KEY:
                Append(field, $"@{MAIL_DOMAIN}");
                break;
        }
    }

    /// <summary>Writes as if it had been typed, so that the field checks it.</summary>
    private static void Append(TextInput field, string text) => field.Change(field.Text + text);
}
