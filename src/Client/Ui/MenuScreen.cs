namespace Nuvra.Client.Ui;

/// <summary>
/// A full-screen page. Its buttons are wired by themselves: <see cref="OnButtonClicked"/> gets the name of the clicked
/// button's object. Buttons that are hidden when the screen is made are wired with <see cref="RegisterButton"/>.
/// </summary>
public abstract class MenuScreen : Component
{
    /// <summary>When a screen's object is made. Its template comes at the start, or for the zone's screens with the first zone.</summary>
    public enum CreationMode
    {
        ON_INIT = 0,
        ON_SHOW = 1,
        IN_ZONE = 2,
        NEVER = 3,
    }

    public enum DestructionMode
    {
        NEVER = 0,
        ON_QUIT = 1,
        ON_HIDE = 2,
    }

    /// <summary>How the names of buttons end that lead back.</summary>
    private static readonly string[] WAYS_OUT = ["ExitButton", "CloseButton", "BackButton", "Back", "Close"];

    protected MenuManager? m_menuManager;
    protected Panel? m_panel;
    private bool m_initialized;
    private Appearance m_appearance;

    public static event Action<MenuScreen>? OnMenuScreenShown;
    public static event Action<MenuScreen>? OnMenuScreenHidden;

    /// <summary>The screen, and the name of its button, after the screen itself has answered the click.</summary>
    public static event Action<MenuScreen, string>? OnMenuButtonPressed;

    public bool initialized => m_initialized;

    protected bool isNew => m_appearance.isNew;

    /// <summary>Prepares the screen, once.</summary>
    protected virtual void OnInit() { }

    /// <summary>Fills the screen before it becomes visible.</summary>
    protected virtual void OnShow(string? param, string? guid) { }

    /// <summary>Also runs once right after the screen was made, before it was ever shown.</summary>
    protected virtual void OnHide() { }

    protected virtual void OnButtonClicked(string name) { }

    /// <summary>Closes what is open by the button that the player would press; false if there is none.</summary>
    public virtual bool OnEscape()
    {
        // No finger reaches the way out, either, while an answer is on its way.
        if (Object.GetAll<PleaseWaitOverlay>().Count > 0)
            return true;
        var exit = Object.GetAll<Button>().Find(static button => button.Running && Array.Exists(WAYS_OUT, button.Object.Name.EndsWith));
        exit?.Click();
        return exit != null;
    }

    /// <summary>False keeps the screen: it deals with going back itself.</summary>
    public virtual bool OnBackNavigation() => true;

    protected override void OnCreated()
    {
        m_panel = Object.Get<Panel>();
        m_menuManager = Stage.Lookup.First<MenuManager>();
        foreach (var button in Object.GetAll<Button>())
            RegisterButton(button);
    }

    public virtual void Init()
    {
        OnInit();
        m_initialized = true;
    }

    public virtual void Show(string? param, string? guid)
    {
        ResetHebrewInputs();
        m_appearance = Appearance.Now;
        OnShow(param, guid);
        Object.Active = true;
        OnMenuScreenShown?.Invoke(this);
    }

    public virtual void Hide()
    {
        OnHide();
        Object.Active = false;
        OnMenuScreenHidden?.Invoke(this);
    }

    /// <summary>Wires a button that was made after the screen.</summary>
    public void RegisterButton(Button button) => button.Clicked.Add(OnClick);

    /// <summary>Makes the screen known to the running mini-game.</summary>
    public void RegisterScreenWithManager() => Stage.Lookup.First<ActivitiesMenuManager>()?.Register(Object.Name, this);

    public void ResetHebrewInputs()
    {
        foreach (var input in Object.GetAll<HebrewInput>(withInactive: true))
            if (input.autoResetOnScreenLoad)
            {
                input.Reset();
                input.UIInput?.ShowDefault();
            }
    }

    /// <summary>Answers the button that is being clicked.</summary>
    public void OnClick()
    {
        if (Stage.Interface.Sender is not Button clicked)
            return;
        var button = clicked.Object.Name;
        AnalyticsManager.Instance?.ReportEvent("menu_button_clicked", new() { ["screen"] = Object.Name, ["button"] = button });
        OnButtonClicked(button);
        OnMenuButtonPressed?.Invoke(this, button);
    }

    /// <summary>Leads back from this screen, but not from another one that the player has come to since.</summary>
    protected void GoBack()
    {
        if (m_menuManager?.GetCurrentScreen() == this)
            m_menuManager.Back();
    }

    /// <summary>Puts a text on a label.</summary>
    protected void SetText(string label, string id)
    {
        Label? found = null;
        Binding.BindComponent(this, ref found, label);
        StringManager.SetText(found, id);
    }

    /// <summary>The same for a text that may take several lines.</summary>
    protected void SetTextReversed(string label, string id)
    {
        Label? found = null;
        Binding.BindComponent(this, ref found, label);
        if (found != null)
            HebrewInput.SetLabelReversed(StringManager.Format(id), ref found);
    }
}
