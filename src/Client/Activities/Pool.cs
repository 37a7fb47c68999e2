namespace Nuvra.Client.Activities;

/// <summary>An object pool: copies of one object, below a parent that shows, that are switched on and off instead of made and destroyed while a game runs.</summary>
public sealed class Pool<T>(T original, SceneObject parent) where T : Component
{
    private readonly List<T> m_all = [];

    /// <summary>Those that are out, in the order in which they were made.</summary>
    public IEnumerable<T> Taken => m_all.Where(static thing => thing.Object.Active);

    /// <summary>Makes copies before they are needed.</summary>
    public void Fill(int count)
    {
        while (m_all.Count < count)
            Make();
    }

    /// <summary>Switches one on. It goes back by switching its object off.</summary>
    public T Take()
    {
        var free = m_all.Find(static thing => !thing.Object.Active) ?? Make();
        free.Object.Active = true;
        return free;
    }

    /// <summary>Takes all back.</summary>
    public void Clear()
    {
        foreach (var thing in m_all)
            thing.Object.Active = false;
    }

    private T Make()
    {
        var made = original.Object.Copy(parent);
        made.Active = false;
        m_all.Add(made.Require<T>());
        return m_all[^1];
    }
}
