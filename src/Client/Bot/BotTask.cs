namespace Nuvra.Bot;

/// <summary>One small thing that an automated player does. The same object does it again and again.</summary>
public abstract class BotTask
{
    /// <summary>Seconds since it began, or since its present phase did.</summary>
    protected float m_timer;

    public bool done { get; private set; }

    public abstract string taskName { get; }

    protected static PlayerAvatar? avatar => Player.instance?.avatar;

    protected abstract void OnRun();

    /// <summary>Once a frame, from the one after <see cref="OnRun"/> on.</summary>
    protected abstract void OnUpdate();

    public void Start()
    {
        done = false;
        m_timer = 0;
        OnRun();
    }

    /// <summary>One frame; true when it is done.</summary>
    public bool Update()
    {
        m_timer += App.Clock.Delta;
        OnUpdate();
        return done;
    }

    protected void Done() => done = true;

    /// <summary>Presses a button of the open screen as a player would; false if there is none of that name.</summary>
    public static bool Press(string button)
    {
        var found = Utils.FindGameObject(MenuManager.Instance?.GetCurrentScreen()?.Object, button, ignoreCase: true);
        found?.Send("OnClick");
        return found != null;
    }

    protected static T Draw<T>(IReadOnlyList<T> list) => list[App.stage.Random.Range(0, list.Count)];
}
