namespace Nuvra.Client.Activities;

/// <summary>Shows the screens of one mini-game, one at a time, and knows the way back.</summary>
public class ActivitiesMenuManager : ManagerBase
{
    /// <summary>The managers inside a game.</summary>
    private const string INIT_TAG = "activity";

    private readonly Dictionary<string, MenuScreen> m_menuScreens = [];
    private readonly Stack<string> m_navigationStack = [];

    private static ActivitiesMenuManager? m_instance;

    public static ActivitiesMenuManager? Instance => m_instance;

    public string currentScreenName => m_navigationStack.TryPeek(out var top) ? top : "";

    /// <summary>Makes all screens of a game known to its manager, and starts what managers it has.</summary>
    internal static ActivitiesMenuManager? StartWith(Component game)
    {
        var manager = game.Object.GetAll<ActivitiesMenuManager>().FirstOrDefault();
        foreach (var screen in game.Object.GetAll<MenuScreen>(withInactive: true))
            screen.RegisterScreenWithManager();
        game.Object.GetAll<InitializationManager>().FirstOrDefault()?.Init(INIT_TAG, false);
        return manager;
    }

    protected override void OnInit()
    {
        foreach (var screen in m_menuScreens.Values)
        {
            screen.Init();
            screen.Hide();
        }
        SetReady();
    }

    protected override void CreateGlobalInstance()
    {
        if (!m_instance.Exists())
            m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    public void Register(string name, MenuScreen? menuScreen)
    {
        if (menuScreen != null && name.Length > 0)
            m_menuScreens.TryAdd(name, menuScreen);
    }

    public void SetScreen(string name, bool resetNavigation = false) => SetScreen(name, "", resetNavigation, null);

    /// <inheritdoc cref="MenuManager.SetScreen(string, string?, bool, string?)"/>
    public void SetScreen(string name, string? param, bool resetNavigation, string? guid)
    {
        if (GetScreen(name) is not { } screen)
        {
            App.Log.Error($"Trying to navigate to an unregistered screen ('{name}')");
            return;
        }
        GetCurrentScreen()?.Hide();
        screen.Show(param, guid);
        if (resetNavigation)
            m_navigationStack.Clear();
        m_navigationStack.Push(name);
    }

    /// <summary>Goes back one screen; false if there is none.</summary>
    public bool Back()
    {
        if (m_navigationStack.Count < 2)
            return false;
        GetCurrentScreen()?.Hide();
        m_navigationStack.Pop();
        GetCurrentScreen()?.Show("", null);
        return true;
    }

    public bool CanUseBack() => true;

    public MenuScreen? GetScreen(string name) => m_menuScreens.GetValueOrDefault(name);

    public MenuScreen? GetCurrentScreen() => GetScreen(currentScreenName);
}
