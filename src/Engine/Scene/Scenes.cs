namespace Nuvra.Engine;

/// <summary>A group of topmost objects that are loaded and unloaded together.</summary>
public sealed class Scene
{
    internal Scene(string name) => Name = name;

    public string Name { get; }
    public IReadOnlyList<SceneObject> Roots => RootList;
    internal List<SceneObject> RootList { get; } = [];
}

/// <summary>A scene on its way. Its objects come at the end of the frame in which it was asked for.</summary>
public sealed class SceneLoad
{
    internal SceneLoad(string name) => Name = name;

    public string Name { get; }
    public float Progress => Done ? 1 : 0;
    public bool Done { get; internal set; }
}

/// <summary>The scenes that are loaded side by side. New topmost objects go into the active one.</summary>
public sealed class Scenes
{
    private readonly Stage m_stage;
    private readonly List<Scene> m_scenes = [new("Start")];
    private readonly List<SceneObject> m_roots = [];
    private readonly Queue<Action> m_waiting = new();

    /// <summary>Holds what outlives all others.</summary>
    private readonly Scene m_lasting = new("Lasting");

    internal Scenes(Stage stage)
    {
        m_stage = stage;
        Active = m_scenes[0];
    }

    public IReadOnlyList<Scene> Loaded => m_scenes;

    public Scene Active { get; private set; }

    /// <summary>Loads the built-in template "Scenes/(name)" as a scene beside the others and makes it the active one.</summary>
    public SceneLoad Load(string name)
    {
        var load = new SceneLoad(name);
        m_waiting.Enqueue(() =>
        {
            var scene = new Scene(name);
            m_scenes.Add(scene);
            Active = scene;
            var template = m_stage.Assets.BuiltIn<Template>($"Scenes/{name}");
            if (template == null)
                m_stage.Log.Error($"[Scenes] There is no scene '{name}'; an empty one stands in for it");
            else
            {
                // The template's top object only holds the scene's own topmost objects together.
                var holder = template.Make(m_stage);
                foreach (var root in holder.Children.ToArray())
                    root.SetParent(null);
                holder.Destroy();
            }
            load.Done = true;
        });
        return load;
    }

    /// <summary>Destroys the objects of the scene at a place in <see cref="Loaded"/>, after any load under way.</summary>
    public void Unload(int index)
    {
        var scene = m_scenes[index];
        m_waiting.Enqueue(() =>
        {
            foreach (var root in scene.RootList.ToArray())
                root.Destroy();
            m_scenes.Remove(scene);
            if (Active == scene)
                Active = m_scenes.Count > 0 ? m_scenes[^1] : m_lasting;
        });
    }

    /// <summary>Lets a topmost object outlive its scene; on any other object this does nothing.</summary>
    public void KeepForever(SceneObject thing)
    {
        if (thing.Parent != null || thing.OwnScene == null || thing.OwnScene == m_lasting)
            return;
        thing.LeaveSiblings();
        thing.OwnScene = m_lasting;
        m_lasting.RootList.Add(thing);
        m_stage.Lookup.Change();
    }

    /// <summary>All topmost objects: first the lasting ones, then scene after scene.</summary>
    internal List<SceneObject> Roots()
    {
        m_roots.Clear();
        m_roots.AddRange(m_lasting.RootList);
        foreach (var scene in m_scenes)
            m_roots.AddRange(scene.RootList);
        return m_roots;
    }

    internal void Step()
    {
        while (m_waiting.TryDequeue(out var work))
            work();
    }
}
