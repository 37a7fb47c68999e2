namespace Nuvra.Engine;

/// <summary>What a coroutine waits for before it goes on.</summary>
public readonly struct Wait
{
    private Wait(float seconds, bool physics, Coroutine? other)
    {
        Time = seconds;
        Physics = physics;
        Other = other;
    }

    public static Wait NextFrame => default;
    public static Wait NextPhysicsStep => new(0, true, null);

    internal float Time { get; }
    internal bool Physics { get; }
    internal Coroutine? Other { get; }

    /// <summary>Game seconds, for instance the length of a clip.</summary>
    public static Wait Seconds(float seconds) => new(seconds, false, null);

    /// <summary>Until another one has ended.</summary>
    public static Wait For(Coroutine other) => new(0, false, other);
}

/// <summary>Steps with waits between them, such as a countdown.</summary>
public sealed class Coroutine
{
    internal Coroutine(Component owner, IEnumerator<Wait> steps)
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

/// <summary>Moves all coroutines on, in the order in which they began.</summary>
public sealed class Coroutines
{
    private readonly Stage m_stage;
    private readonly List<Coroutine> m_running = [];

    internal Coroutines(Stage stage) => m_stage = stage;

    /// <summary>Begins one at once; on an object that is switched off it ends at once.</summary>
    public Coroutine Run(Component owner, IEnumerator<Wait> steps)
    {
        var coroutine = new Coroutine(owner, steps);
        if (!owner.Object.Live)
        {
            coroutine.Stop();
            return coroutine;
        }
        m_running.Add(coroutine);
        Advance(coroutine);
        return coroutine;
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
            var coroutine = m_running[i];
            if (coroutine.Done || coroutine.Wait.Physics != physics)
                continue;
            if (coroutine.Wait.Other is { Done: false } || m_stage.Clock.Time < coroutine.Until)
                continue;
            Advance(coroutine);
        }
        m_running.RemoveAll(static coroutine => coroutine.Done);
    }

    private void Advance(Coroutine coroutine)
    {
        try
        {
            if (!coroutine.Steps.MoveNext())
            {
                coroutine.Stop();
                return;
            }
            coroutine.Wait = coroutine.Steps.Current;
            coroutine.Until = m_stage.Clock.Time + coroutine.Wait.Time;
        }
        catch (Exception fault)
        {
            m_stage.Log.Error($"[{coroutine.Owner.GetType().Name}] {coroutine.Owner.Object.Path}: a sequence failed: {fault}");
            coroutine.Stop();
        }
    }
}
