namespace Nuvra.Engine;

/// <summary>What a timed sequence waits for before it goes on.</summary>
public readonly struct Wait
{
    private Wait(float seconds, bool physics, Sequence? other)
    {
        Time = seconds;
        Physics = physics;
        Other = other;
    }

    public static Wait NextFrame => default;
    public static Wait NextPhysicsStep => new(0, true, null);

    internal float Time { get; }
    internal bool Physics { get; }
    internal Sequence? Other { get; }

    /// <summary>Game seconds, for instance the length of a clip.</summary>
    public static Wait Seconds(float seconds) => new(seconds, false, null);

    /// <summary>Until another sequence has ended.</summary>
    public static Wait For(Sequence other) => new(0, false, other);
}

/// <summary>A coroutine: steps with waits between them, such as a countdown.</summary>
public sealed class Sequence
{
    internal Sequence(Component owner, IEnumerator<Wait> steps)
    {
        Owner = owner;
        Steps = steps;
    }

    public bool Done { get; private set; }

    internal Component Owner { get; }
    internal IEnumerator<Wait> Steps { get; }
    internal Wait Wait { get; set; }
    internal float Until { get; set; }

    public void Stop()
    {
        if (Done)
            return;
        Done = true;
        Steps.Dispose();
    }
}

/// <summary>Moves all timed sequences on, in the order in which they began.</summary>
public sealed class Sequences
{
    private readonly Stage m_stage;
    private readonly List<Sequence> m_running = [];

    internal Sequences(Stage stage) => m_stage = stage;

    /// <summary>Begins a sequence at once; on an object that is switched off it ends at once.</summary>
    public Sequence Run(Component owner, IEnumerator<Wait> steps)
    {
        var sequence = new Sequence(owner, steps);
        if (!owner.Object.Live)
        {
            sequence.Stop();
            return sequence;
        }
        m_running.Add(sequence);
        Advance(sequence);
        return sequence;
    }

    public void StopAll(Component owner)
    {
        for (var i = 0; i < m_running.Count; i++)
            if (m_running[i].Owner == owner)
                m_running[i].Stop();
    }

    internal void Step(bool physics)
    {
        var count = m_running.Count;
        for (var i = 0; i < count; i++)
        {
            var sequence = m_running[i];
            if (sequence.Done || sequence.Wait.Physics != physics)
                continue;
            if (sequence.Wait.Other is { Done: false } || m_stage.Clock.Time < sequence.Until)
                continue;
            Advance(sequence);
        }
        m_running.RemoveAll(static sequence => sequence.Done);
    }

    private void Advance(Sequence sequence)
    {
        try
        {
            if (!sequence.Steps.MoveNext())
            {
                sequence.Stop();
                return;
            }
            sequence.Wait = sequence.Steps.Current;
            sequence.Until = m_stage.Clock.Time + sequence.Wait.Time;
        }
        catch (Exception fault)
        {
            m_stage.Log.Error($"[{sequence.Owner.GetType().Name}] {sequence.Owner.Object.Path}: a sequence failed: {fault}");
            sequence.Stop();
        }
    }
}
