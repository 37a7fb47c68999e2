namespace Nuvra.Client.Foundation;

/// <summary>
/// A long-lived service of the client. It does not start itself: <see cref="InitializationManager"/> starts the managers
/// of a tag in the order of their priorities, and each says with <see cref="SetReady"/> when its start is complete.
/// </summary>
public abstract class ManagerBase : Component
{
    /// <summary>Order within the tag, lowest first.</summary>
    [Field] protected int m_initializationPriority;

    /// <summary>The managers after this one wait until it is ready.</summary>
    [Field] protected bool m_initializationBlocking;

    [Field] protected bool m_createGlobalInstance = true;

    /// <summary>The group it is started with; an empty one counts as "default".</summary>
    [Field] protected string m_initizalizationTag = "";

    protected bool m_initialized;

    /// <summary>Attempts so far, one slot for each kind of server request that the manager repeats.</summary>
    protected int[] m_requestCounter = new int[1];

    public bool initialized => m_initialized;

    public int initializationPriority => m_initializationPriority;

    internal bool blocking => m_initializationBlocking;

    internal string tag => m_initizalizationTag;

    /// <summary>The most attempts for each slot of <see cref="m_requestCounter"/>.</summary>
    protected virtual int[] getMaximumRequestAttempts => [3];

    /// <summary>Begins the manager's work, which may end at once or in a later frame.</summary>
    protected abstract void OnInit();

    /// <summary>Stores the manager in its class's static instance.</summary>
    protected abstract void CreateGlobalInstance();

    public void Init()
    {
        OnInit();
        if (m_createGlobalInstance)
            CreateGlobalInstance();
    }

    public void SetReady() => m_initialized = true;

    public static int Sort(ManagerBase? a, ManagerBase? b) =>
        a == null || b == null ? 0 : a.m_initializationPriority.CompareTo(b.m_initializationPriority);
}

/// <summary>A manager of which there is one, known to everybody by its class: <c>Player.instance</c>.</summary>
public abstract class ManagerBase<T> : ManagerBase where T : ManagerBase<T>
{
    public static T? instance { get; private set; }

    protected override void CreateGlobalInstance() => instance = (T)this;

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }
}
