using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>The drawn keyboard itself: groups of keys, of which each layout shows some.</summary>
public class SoftKeyboard : Component
{
    /// <summary>Layouts, one for each kind of text field.</summary>
    public enum KeyboardTypes
    {
        Hebrew = 0,
        HebrewNumeric = 1,
        Full = 2,
        English = 3,
        EnglishNumeric = 4,
        Email = 5,
    }

    /// <summary>The group of letters that shows.</summary>
    public enum KeySets
    {
        Hebrew = 0,
        English = 1,
        Characters = 2,
        Email = 3,
    }

    /// <summary>The row of digits; the keyboard is so much lower without it.</summary>
    private const float HEIGHT_OFFSET_NO_NUMBERS = 75;

    private const string HEBREW = "he_IL";
    private const string ENGLISH = "en_US";

    private static readonly Color s_capsColor = new(0.5f, 0.5f, 0.5f, 1);

    private readonly List<SoftKey> m_keys = [];
    private SceneObject? m_keyboardContainer;
    private SceneObject? m_hebrewKeys;
    private SceneObject? m_englishKeys;
    private SceneObject? m_numbers;
    private SceneObject? m_characters;
    private SceneObject? m_emailKeys;
    private SceneObject? m_languageKey;
    private SceneObject? m_charactersKey;
    private SoftKey? m_shiftKey;
    private SceneObject? m_spaceKey;
    private Widget? m_background;
    private SceneObject? m_hebrewSpecials;
    private SceneObject? m_englishSpecials;
    private KeyboardTypes m_keyboardType;
    private KeySets m_keySet;
    private KeySets m_lastLanguage;
    private float m_initialBackgroundHeight;
    private float m_height;

    public event Action<SoftKey>? SoftKeyPressedEvent;

    public bool EnglishCaps { get; private set; }

    /// <summary>Where the keyboard's owner keeps it while it is closed.</summary>
    public float OriginalHeight { get; set; }

    public KeyboardTypes keyboardType => m_keyboardType;

    public KeySets keySet => m_keySet;

    public void Init()
    {
        Binding.BindGameObject(this, ref m_keyboardContainer, "KeyboardContainer");
        Binding.BindGameObject(this, ref m_hebrewKeys, "Hebrew");
        Binding.BindGameObject(this, ref m_englishKeys, "English");
        Binding.BindGameObject(this, ref m_numbers, "Numbers");
        Binding.BindGameObject(this, ref m_characters, "Characters");
        Binding.BindGameObject(this, ref m_emailKeys, "EmailKeys");
        Binding.BindGameObject(this, ref m_languageKey, "LanguageKey");
        Binding.BindGameObject(this, ref m_charactersKey, "CharactersKey");
        Binding.BindGameObject(this, ref m_spaceKey, "Space");
        Binding.BindGameObject(this, ref m_hebrewSpecials, "HebrewOnlySpecials");
        Binding.BindGameObject(this, ref m_englishSpecials, "EnglishOnlySpecials");
        Binding.BindComponent(this, ref m_shiftKey, "Shift");
        Binding.BindComponent(this, ref m_background, "KeyboardBackground");
        m_initialBackgroundHeight = m_background!.Size.Y;
        Object.CollectAll(m_keys, withInactive: true);
        foreach (var key in m_keys)
        {
            key.Init();
            key.KeyPressedEvent += OnKeyPressed;
        }
        Reset();
    }

    /// <summary>Goes back to the letters of the game's language, and to small ones.</summary>
    public void Reset()
    {
        switch (Game.instance?.GetLocale())
        {
            case HEBREW:
                m_lastLanguage = KeySets.Hebrew;
                SetKeyboardType(KeyboardTypes.Hebrew);
                break;
            case ENGLISH:
                m_lastLanguage = KeySets.English;
                SetKeyboardType(KeyboardTypes.English);
                break;
        }
        EnglishCaps = false;
        UpdateCapsStatus();
    }

    public void SetKeyboardType(KeyboardTypes type)
    {
        var isHebrew = Game.instance?.GetLocale() == HEBREW;
        m_languageKey!.Active = type == KeyboardTypes.Full && isHebrew;
        m_charactersKey!.Active = type is KeyboardTypes.Email or KeyboardTypes.Full;
        m_hebrewSpecials!.Active = type == KeyboardTypes.Hebrew;
        m_englishSpecials!.Active = type == KeyboardTypes.English;
        m_spaceKey!.Active = type != KeyboardTypes.Email;
        m_emailKeys!.Active = type == KeyboardTypes.Email;
        m_numbers!.Active = type is not (KeyboardTypes.Hebrew or KeyboardTypes.English);
        SetKeySet(type switch
        {
            KeyboardTypes.Hebrew or KeyboardTypes.HebrewNumeric => KeySets.Hebrew,
            KeyboardTypes.Full => isHebrew ? KeySets.Hebrew : m_keySet,
            _ => KeySets.English,
        });
        AdjustHeight();
        m_keyboardType = type;
    }

    public void SetKeySet(KeySets set)
    {
        if (m_keySet is KeySets.Hebrew or KeySets.English)
            m_lastLanguage = m_keySet;
        m_hebrewKeys!.Active = set == KeySets.Hebrew;
        m_englishKeys!.Active = set == KeySets.English;
        m_characters!.Active = set == KeySets.Characters;
        m_keySet = set;
    }

    public void SetClosed(bool isClosed)
    {
        m_height = isClosed ? 0 : HEIGHT_OFFSET_NO_NUMBERS;
        AdjustHeight();
    }

    /// <summary>How far the keyboard comes up; -1 if it cannot be told.</summary>
    public float Height()
    {
        if (Object.Get<Panel>() != null)
            return m_background!.Size.Y;
        App.Log.Warning("Keyboard didn't find UIPanel component to calculate height.");
        return -1;
    }

    public void ToggleLanguage()
    {
        switch (m_keySet)
        {
            case KeySets.Hebrew:
                SetKeySet(KeySets.English);
                UpdateCapsStatus();
                break;
            case KeySets.English:
                SetKeySet(KeySets.Hebrew);
                break;
            case KeySets.Characters:
                SetKeySet(m_lastLanguage);
                break;
        }
    }

    public void ToggleCharacters() => SetKeySet(m_keySet == KeySets.Characters ? m_lastLanguage : KeySets.Characters);

    public void ToggleCaps()
    {
        if (m_keySet != KeySets.English)
            return;
        EnglishCaps = !EnglishCaps;
        UpdateCapsStatus();
    }

    private void OnKeyPressed(SoftKey key) => SoftKeyPressedEvent?.Invoke(key);

    private void UpdateCapsStatus()
    {
        m_shiftKey?.SetColor(EnglishCaps ? s_capsColor : Color.White);
        foreach (var key in m_keys)
            key.SetCaps(EnglishCaps);
    }

    private void AdjustHeight()
    {
        m_background!.Size = m_background.Size with { Y = m_initialBackgroundHeight - (m_numbers!.Active ? 0 : HEIGHT_OFFSET_NO_NUMBERS) };
        m_keyboardContainer!.LocalPosition = new Vector3(0, m_height, 0);
    }
}
