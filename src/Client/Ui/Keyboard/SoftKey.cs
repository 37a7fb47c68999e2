namespace Nuvra.Client.Ui;

/// <summary>
/// One key of the drawn keyboard. The name of its object says what it does: a single letter types that letter, a longer
/// name is a task of its own.
/// </summary>
public class SoftKey : Component
{
    public const string EMAIL_KEY = "EmailKey";
    public const string DOT_KEY = "DotKey";
    public const string COM_KEY = "ComKey";
    public const string MAIL_DOMAIN_KEY = "MailDomainKey";

    private string m_value = "";
    private Button? m_button;
    private Label? m_label;
    private SceneObject? m_hoverCopy;

    public event Action<SoftKey>? KeyPressedEvent;

    public string value => m_value;

    public bool isCharacter => Object.Name.Length == 1;

    public void Init()
    {
        m_value = Object.Name;
        Binding.BindComponent(this, ref m_label, "Label");
        Binding.BindComponent(this, ref m_button);
        Binding.BindGameObject(this, ref m_hoverCopy, "ClickHighlight");
        if (isCharacter)
            SetLabel(m_value);
        else if (m_value is not (EMAIL_KEY or DOT_KEY or COM_KEY or MAIL_DOMAIN_KEY))
            SetLabel("");
        if (m_hoverCopy != null)
            m_hoverCopy.Active = false;
        if (m_button == null)
            return;
        m_button.Clicked.Add(OnKeyClicked);
        m_button.Area.Pressed += () => OnPress(true);
        m_button.Area.Released += () => OnPress(false);
    }

    public void SetLabel(string text)
    {
        if (m_label != null)
            m_label.Text = text;
    }

    /// <summary>Makes a letter large or small; it types what it shows.</summary>
    public void SetCaps(bool isUpper)
    {
        if (!isCharacter)
            return;
        m_value = isUpper ? m_value.ToUpperInvariant() : m_value.ToLowerInvariant();
        SetLabel(m_value);
    }

    public void SetColor(Color color)
    {
        if (m_button != null)
            m_button.Normal = m_button.Hover = color;
    }

    public void OnKeyClicked() => KeyPressedEvent?.Invoke(this);

    /// <summary>Shows the letter large above the finger that covers it.</summary>
    public void OnPress(bool isPressed)
    {
        if (!isCharacter || m_hoverCopy == null)
            return;
        m_hoverCopy.Active = isPressed;
        if (isPressed && m_hoverCopy.Child("Letter")?.Get<Label>() is { } letter)
            letter.Text = m_value;
    }
}
