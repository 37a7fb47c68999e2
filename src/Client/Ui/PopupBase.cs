using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>A dialog above the screen. All its buttons are wired, hidden ones too.</summary>
public abstract class PopupBase : Component
{
    /// <summary>Every popup is made at the start, whatever this says.</summary>
    public enum CreationMode
    {
        ON_INIT = 0,
        ON_SHOW = 1,
    }

    public enum DestructionMode
    {
        ON_HIDE = 0,
        NEVER = 1,
    }

    public enum State
    {
        HIDDEN = 0,
        APPEARING = 1,
        SHOWING = 2,
        DISAPPEARING = 3,
    }

    /// <summary>Whether the player said no, and what the popup's class gives back besides.</summary>
    public delegate void ClosedCallback(bool canceled, string[]? param);

    private const float APPEAR_ANIMATION_SCALE = 1.01f;
    private const float APPEARING_DURATION = 0.25f;
    private const float DISAPPEARING_DURATION = 0;
    private const string SHOW_SOUND_ID = "Sound/Menus/PopupOpen";
    private const string HIDE_SOUND_ID = "Sound/Menus/PopupClose";

    protected PopupManager? m_popupManager;
    protected Panel? m_panel;
    protected ClosedCallback? m_callback;
    private Button? m_mainButton;
    private State m_state;
    private Appearance m_appearance;
    private float m_timer;
    private bool m_initialized;

    /// <summary>What is heard when it appears: some popups bring good news, some bad.</summary>
    [Field] public string ShowSound { get; set; } = SHOW_SOUND_ID;

    protected State state => m_state;

    protected virtual string showSoundID => ShowSound;

    protected virtual string hideSoundID => HIDE_SOUND_ID;

    protected abstract void OnInit();

    /// <param name="param">For most popups a text's key and its arguments, separated by "|".</param>
    protected abstract void OnShow(string? param);

    protected abstract void OnHide();

    /// <summary>Each frame once the popup has appeared.</summary>
    protected abstract void OnUpdate();

    protected abstract void OnButtonClicked(string name);

    protected override void OnCreated()
    {
        m_panel = Object.Get<Panel>();
        m_popupManager = Stage.Lookup.First<PopupManager>();
        var buttons = Object.GetAll<Button>(withInactive: true);
        buttons.ForEach(button => button.Clicked.Add(OnClick));
        // A question waits for a click: it may cost something.
        if (!buttons.Exists(static button => button.Object.Name == "CancelButton"))
            m_mainButton = buttons.Find(static button => button.Object.Name is "OkButton" or "AcceptButton");
    }

    public virtual void Init()
    {
        if (m_initialized)
            return;
        OnInit();
        m_initialized = true;
    }

    public virtual void Show(ClosedCallback? callback, string? param, bool immediate)
    {
        m_callback = callback;
        OnShow(param);
        if (m_popupManager is { isRefused: true })
            return;
        m_appearance = Appearance.Now;
        Object.Active = true;
        SetState(immediate ? State.SHOWING : State.APPEARING);
        PlaySound(showSoundID);
    }

    public virtual void Hide(bool immediate)
    {
        if (m_state != State.HIDDEN)
            PlaySound(hideSoundID);
        SetState(State.HIDDEN);
    }

    public void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        if (state == State.HIDDEN)
        {
            OnHide();
            Object.Active = false;
        }
        else if (state != State.DISAPPEARING)
            Object.LocalScale = Vector3.One;
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        switch (m_state)
        {
            case State.APPEARING when m_timer >= APPEARING_DURATION:
                SetState(State.SHOWING);
                break;
            case State.APPEARING:
                Object.LocalScale = Vector3.One * Pulse.Apply(1, APPEAR_ANIMATION_SCALE, m_timer, APPEARING_DURATION, PulseType.BLIP_EARLY, PulseMode.CLAMP);
                break;
            case State.SHOWING when m_mainButton is { Running: true } && Stage.Input.WentDown(Key.Enter):
                m_mainButton.Click();
                break;
            case State.SHOWING:
                OnUpdate();
                break;
            case State.DISAPPEARING when m_timer >= DISAPPEARING_DURATION:
                SetState(State.HIDDEN);
                break;
        }
    }

    private void OnClick()
    {
        if (Stage.Interface.Sender is not Button clicked)
            return;
        // Nobody has read it yet: the second click of a double click may have been for the popup before. A choice is no answer.
        if (m_appearance.isNew && clicked.Object.Get<Toggle>() == null)
            return;
        var button = clicked.Object.Name;
        AnalyticsManager.Instance?.ReportEvent("popup_button_clicked", new() { ["screen"] = Object.Name, ["button"] = button });
        OnButtonClicked(button);
    }

    private static void PlaySound(string id) => SoundEffectManager.Instance?.Play(id);
}
