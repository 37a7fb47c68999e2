using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>Something that plays for a moment and is then free for the next.</summary>
public interface IPooledEffect
{
    bool ready { get; }

    /// <param name="path">Of its template among the built-in assets, without an ending.</param>
    void Init(string path);

    void Stop();
}

/// <summary>Reads a list of effects, makes as many of each as the list says, and makes more when all are playing.</summary>
internal sealed class EffectPools<T>(Component owner) where T : Component, IPooledEffect, new()
{
    private readonly Dictionary<string, string> m_paths = [];
    private readonly Dictionary<string, List<T>> m_pools = [];

    /// <summary>False where the list cannot be read; nothing is made then.</summary>
    public bool Read(string path, string list, string what)
    {
        var sizes = new Dictionary<string, int>();
        try
        {
            foreach (var node in (XMLHelper.LoadResource(path) ?? throw new XmlException("There is no such file")).Elements(list).Elements())
            {
                var id = XMLHelper.GetAttributeString(node, "id", "")!;
                if (m_paths.TryAdd(id, XMLHelper.GetAttributeString(node, "path", "")!))
                    sizes[id] = XMLHelper.GetAttributeInt(node, "cacheSize", 1);
                else
                    App.Log.Warning($"Multiple definitions found for {what.TrimEnd('s')} ID '{id}'");
            }
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException)
        {
            App.Log.Warning($"Failed to load {what} definitions from '{path}' ({fault.Message})");
            return false;
        }
        foreach (var (id, size) in sizes)
            Cache(id, Math.Max(1, size));
        return true;
    }

    /// <summary>Makes more instances and gives back the last of them.</summary>
    public T? Cache(string id, int count)
    {
        if (count <= 0 || !m_paths.TryGetValue(id, out var path))
            return null;
        if (!m_pools.TryGetValue(id, out var pool))
            m_pools[id] = pool = [];
        for (var i = 0; i < count; i++)
        {
            var effect = owner.Stage.Create(id, owner.Object).Add<T>();
            effect.Init(path);
            pool.Add(effect);
        }
        return pool[^1];
    }

    public T? GetFree(string id, bool create)
    {
        if (!m_pools.TryGetValue(id, out var pool))
            return null;
        // Whoever was destroyed took with it what played below it.
        Cache(id, pool.RemoveAll(static effect => effect.Destroyed));
        return pool.Find(static effect => effect.ready) ?? (create ? Cache(id, 1) : null);
    }

    public void Stop()
    {
        foreach (var pool in m_pools.Values)
            foreach (var effect in pool)
                if (!effect.Destroyed)
                    effect.Stop();
    }
}
