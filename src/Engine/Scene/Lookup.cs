namespace Nuvra.Engine;

/// <summary>
/// Finds live objects and components in the whole stage, from the top of the hierarchy down. Answers are kept until
/// the hierarchy changes, so asking every frame costs nothing.
/// </summary>
public sealed class Lookup
{
    private readonly Stage m_stage;
    private readonly Dictionary<string, List<SceneObject>> m_byName = [];
    private readonly Dictionary<string, List<SceneObject>> m_byTag = [];
    private readonly Dictionary<Type, object> m_byType = [];
    private bool m_known;

    internal Lookup(Stage stage) => m_stage = stage;

    /// <summary>The first live object of exactly this name.</summary>
    public SceneObject? ByName(string name)
    {
        var found = Keep(m_byName, name, static (thing, name) => thing.Name == name);
        return found.Count > 0 ? found[0] : null;
    }

    public SceneObject? ByTag(string tag)
    {
        var found = AllByTag(tag);
        return found.Count > 0 ? found[0] : null;
    }

    public IReadOnlyList<SceneObject> AllByTag(string tag) => Keep(m_byTag, tag, static (thing, tag) => thing.Tag == tag);

    /// <summary>The first live component of a class or one derived from it.</summary>
    public T? First<T>() where T : class
    {
        var found = All<T>();
        return found.Count > 0 ? found[0] : null;
    }

    public IReadOnlyList<T> All<T>() where T : class
    {
        ForgetOld();
        if (m_byType.TryGetValue(typeof(T), out var kept))
            return (List<T>)kept;
        var found = new List<T>();
        foreach (var root in m_stage.Scenes.Roots())
            root.CollectAll(found);
        m_byType[typeof(T)] = found;
        return found;
    }

    /// <summary>Grows when objects come, go, or change their names or switches, so that what is made from them can be kept.</summary>
    internal int Version { get; private set; }

    /// <summary>Says that objects came, went, or changed their names or switches.</summary>
    internal void Change()
    {
        m_known = false;
        Version++;
    }

    private List<SceneObject> Keep(Dictionary<string, List<SceneObject>> kept, string key, Func<SceneObject, string, bool> fits)
    {
        ForgetOld();
        if (kept.TryGetValue(key, out var found))
            return found;
        found = [];
        foreach (var root in m_stage.Scenes.Roots())
            Collect(root, key, fits, found);
        return kept[key] = found;
    }

    private static void Collect(SceneObject place, string key, Func<SceneObject, string, bool> fits, List<SceneObject> found)
    {
        if (!place.Live)
            return;
        if (fits(place, key))
            found.Add(place);
        foreach (var child in place.ChildList)
            Collect(child, key, fits, found);
    }

    private void ForgetOld()
    {
        if (m_known)
            return;
        m_byName.Clear();
        m_byTag.Clear();
        m_byType.Clear();
        m_known = true;
    }
}
