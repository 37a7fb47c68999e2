using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>The work queue of a thread that does one thing after the other.</summary>
internal sealed class Turns
{
    private readonly Channel<Action> m_turns = Channel.CreateUnbounded<Action>();

    /// <summary>What comes when nothing else waits: one thing of each who wants it, and then the next of each.</summary>
    private readonly Queue<(object Whose, Queue<Action> Turns)> m_patient = [];

    /// <summary>The same queues, by whose they are.</summary>
    private readonly Dictionary<object, Queue<Action>> m_patientOf = [];

    /// <summary>Lets something happen when its turn comes.</summary>
    /// <param name="turn">What is to happen.</param>
    /// <param name="patient">Who wants so much that it comes when nothing else waits; none for all others.</param>
    public void Add(Action turn, object? patient = null)
    {
        if (patient != null)
            lock (m_patient)
            {
                if (!m_patientOf.TryGetValue(patient, out var turns))
                    m_patient.Enqueue((patient, m_patientOf[patient] = turns = []));
                turns.Enqueue(turn);
            }
        // The other queue wakes nobody.
        m_turns.Writer.TryWrite(patient != null ? static () => { } : turn);
    }

    public void End() => m_turns.Writer.TryComplete();

    /// <summary>Takes one after the other, until the end.</summary>
    public void Work(Action<Exception> onFault)
    {
        while (m_turns.Reader.WaitToReadAsync().AsTask().Result)
            while ((m_turns.Reader.TryRead(out var turn) ? turn : TakePatient()) is { } next)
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

    private Action? TakePatient()
    {
        lock (m_patient)
        {
            if (!m_patient.TryDequeue(out var first))
                return null;
            var turn = first.Turns.Dequeue();
            if (first.Turns.Count > 0)
                m_patient.Enqueue(first);
            else
                m_patientOf.Remove(first.Whose);
            return turn;
        }
    }
}
