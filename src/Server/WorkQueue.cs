using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>For a thread that does one thing after the other. Any other may add to it.</summary>
internal sealed class WorkQueue
{
    private readonly Channel<Action> m_work = Channel.CreateUnbounded<Action>();

    /// <summary>What comes when nothing else waits: one thing of each who wants it, and then the next of each.</summary>
    private readonly Queue<(object Owner, Queue<Action> Work)> m_lowPriority = [];

    /// <summary>The same queues, by whose they are.</summary>
    private readonly Dictionary<object, Queue<Action>> m_lowPriorityOf = [];

    /// <param name="work">What is to happen.</param>
    /// <param name="lowPriorityOwner">Who wants so much that it comes when nothing else waits; none for all others.</param>
    public void Add(Action work, object? lowPriorityOwner = null)
    {
        if (lowPriorityOwner != null)
            lock (m_lowPriority)
            {
                if (!m_lowPriorityOf.TryGetValue(lowPriorityOwner, out var queue))
                    m_lowPriority.Enqueue((lowPriorityOwner, m_lowPriorityOf[lowPriorityOwner] = queue = []));
                queue.Enqueue(work);
            }
        // The other queue wakes nobody.
        m_work.Writer.TryWrite(lowPriorityOwner != null ? static () => { } : work);
    }

    public void Complete() => m_work.Writer.TryComplete();

    /// <summary>Works until the queue is complete and empty.</summary>
    public void Run(Action<Exception> onFault)
    {
        while (m_work.Reader.WaitToReadAsync().AsTask().Result)
            while ((m_work.Reader.TryRead(out var work) ? work : TakeLowPriority()) is { } next)
            {
                try
                {
                    next();
                }
                catch (Exception fault)
                {
                    onFault(fault);
                }
            }
    }

    private Action? TakeLowPriority()
    {
        lock (m_lowPriority)
        {
            if (!m_lowPriority.TryDequeue(out var first))
                return null;
            var work = first.Work.Dequeue();
            if (first.Work.Count > 0)
                m_lowPriority.Enqueue(first);
            else
                m_lowPriorityOf.Remove(first.Owner);
            return work;
        }
    }
}
