namespace Nuvra.Client.Net;

/// <summary>
/// A way from a worker thread into the game: an action that a worker posts runs in the next frame, in the order
/// of posting.
/// </summary>
public class MainThreadProxy : Component
{
    private static MainThreadProxy? _instance;
    private static volatile bool _hasTask;

    private readonly Queue<Action> m_queue = new();
    private readonly Lock m_lock = new();

    /// <summary>Makes sure that the proxy exists. Only the game's own thread may call this.</summary>
    public static void Prepare() => GetInstance();

    public static MainThreadProxy GetInstance()
    {
        if (!_instance.Exists())
        {
            var holder = App.stage.Create(nameof(MainThreadProxy));
            App.stage.Scenes.KeepForever(holder);
            _instance = holder.Add<MainThreadProxy>();
        }
        return _instance;
    }

    /// <summary>Any thread may call this once the proxy exists.</summary>
    public static void ExecuteOnMainThread(Action action) => GetInstance().EnqueueTask(action);

    public void EnqueueTask(Action action)
    {
        lock (m_lock)
        {
            m_queue.Enqueue(action);
            _hasTask = true;
        }
    }

    protected override void OnFrameStep()
    {
        if (!_hasTask)
            return;
        lock (m_lock)
        {
            // An action that fails leaves the queue first; the others then run in the next frame.
            while (m_queue.TryDequeue(out var action))
                action();
            _hasTask = false;
        }
    }
}
