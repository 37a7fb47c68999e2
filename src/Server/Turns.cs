using System.Collections.Concurrent;
using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>What waits for a thread that does one thing after the other.</summary>
internal sealed class Turns
{
    private readonly Channel<Action> m_turns = Channel.CreateUnbounded<Action>();
    private readonly ConcurrentQueue<Action> m_patient = new();

    /// <summary>Lets something happen when its turn comes.</summary>
    /// <param name="turn">What is to happen.</param>
    /// <param name="isPatient">It comes when nothing else waits.</param>
    public void Add(Action turn, bool isPatient = false)
    {
        if (isPatient)
            m_patient.Enqueue(turn);
        // The other queue wakes nobody.
        m_turns.Writer.TryWrite(isPatient ? static () => { } : turn);
    }

    public void End() => m_turns.Writer.TryComplete();

    /// <summary>Takes one after the other, until the end.</summary>
    public void Work(Action<Exception> onFault)
    {
        while (m_turns.Reader.WaitToReadAsync().AsTask().Result)
            while (m_turns.Reader.TryRead(out var turn) || m_patient.TryDequeue(out turn))
            {
                try
                {
                    turn();
                }
                catch (Exception fault)
                {
                    onFault(fault);
                }
            }
    }
}
