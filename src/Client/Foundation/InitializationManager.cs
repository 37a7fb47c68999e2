namespace Nuvra.Client.Foundation;

/// <summary>How far one manager of a tag is.</summary>
public sealed class ManagerInitState
{
    public required ManagerBase manager { get; init; }

    /// <summary>Whether the manager was ready when the tag was last looked at.</summary>
    public bool done { get; set; }
}

/// <summary>How far the managers of a tag are.</summary>
public sealed class TagInitState
{
    public required string tag { get; init; }
    public required List<ManagerInitState> managerStates { get; init; }
    public bool done { get; set; }
    public bool isBlocked { get; set; }

    /// <summary>How many managers have been started.</summary>
    public int currentIndex { get; set; }

    public float progress => done || managerStates.Count == 0 ? 1 : currentIndex / (float)managerStates.Count;
}

/// <summary>Starts the managers of a tag by ascending priority and waits at each blocking one until it is ready.</summary>
public class InitializationManager : Component
{
    public const string DEFAULT_TAG = "default";

    private static InitializationManager? m_instance;

    [Field] private bool m_createGlobalInstance = true;
    private bool m_initializing;
    private readonly Dictionary<string, TagInitState> m_initState = [];
    private readonly List<TagInitState> m_unfinished = [];
    private float m_progress;

    /// <summary>Raised once when all managers of a tag are ready.</summary>
    public static event Action<string>? OnManagersInitialized;

    public static InitializationManager? Instance => m_instance;

    public bool done => !m_initializing;

    public bool initializing => m_initializing;

    /// <summary>Share of the managers that were started, over all tags, 0 to 1.</summary>
    public float progress => m_progress;

    protected override void OnCreated()
    {
        if (!m_createGlobalInstance)
            return;
        if (m_instance.Exists())
        {
            Object.Destroy();
            return;
        }
        m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    /// <summary>Starts all managers of a tag that are not ready. A tag that was started before is left alone unless asked otherwise.</summary>
    public void Init(string? tag, bool reinitialize)
    {
        var key = string.IsNullOrEmpty(tag) ? DEFAULT_TAG : tag;
        if (m_initState.TryGetValue(key, out var earlier))
        {
            if (!earlier.done)
                App.Log.Warning($"[InitializationManager] {key} initialization already in progress!");
            if (!reinitialize)
                return;
        }

        m_initializing = true;
        var managers = new List<ManagerInitState>();
        foreach (var manager in Stage.Lookup.All<ManagerBase>())
            if (!manager.initialized && (manager.tag == key || manager.tag.Length == 0 && key == DEFAULT_TAG))
                managers.Add(new ManagerInitState { manager = manager });
        managers.Sort(static (a, b) => ManagerBase.Sort(a.manager, b.manager));
        var state = new TagInitState { tag = key, managerStates = managers };
        m_initState[key] = state;
        Advance(state);
    }

    /// <summary>True for a tag that is done, or that was never started.</summary>
    public bool IsDone(string tag) => !m_initState.TryGetValue(tag, out var state) || state.done;

    /// <summary>Forgets the tags that are done, so that they can be started again.</summary>
    public void ClearCompleteTags()
    {
        foreach (var state in m_initState.Values.ToArray())
            if (state.done)
                m_initState.Remove(state.tag);
    }

    protected override void OnFrameStep()
    {
        if (!m_initializing)
            return;
        var sum = 0f;
        m_unfinished.Clear();
        foreach (var state in m_initState.Values)
        {
            sum += state.progress;
            if (!state.done)
                m_unfinished.Add(state);
        }
        m_progress = m_initState.Count == 0 ? 1 : sum / m_initState.Count;
        foreach (var state in m_unfinished)
            Advance(state);
        m_initializing = m_unfinished.Count > 0;
    }

    private static void Advance(TagInitState state)
    {
        if (state.done)
            return;
        if (state.isBlocked)
            state.isBlocked = IsHeldBack(state);
        while (state.currentIndex < state.managerStates.Count && !state.isBlocked)
        {
            var manager = state.managerStates[state.currentIndex].manager;
            // Counted first: a manager that starts further tags inside Init must not be started again.
            state.currentIndex++;
            state.isBlocked = manager.blocking;
            manager.Init();
        }

        var complete = true;
        foreach (var entry in state.managerStates)
        {
            entry.done = entry.manager.initialized;
            complete &= entry.done;
        }
        if (!complete)
            return;
        state.done = true;
        OnManagersInitialized?.Invoke(state.tag);
    }

    /// <summary>Looks at the blocking manager that was started last, as it stood in the previous step.</summary>
    private static bool IsHeldBack(TagInitState state)
    {
        for (var i = state.currentIndex - 1; i >= 0; i--)
            if (state.managerStates[i].manager.blocking)
                return !state.managerStates[i].done;
        return false;
    }
}
