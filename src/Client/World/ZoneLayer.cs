using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Everything that one layout placed in a zone: the zone's own, or what a mission adds.</summary>
public class ZoneLayer : Component
{
    public string layerName => Object.Name;

    /// <summary>It stays when the player goes elsewhere.</summary>
    public bool dontDestroy { get; set; }

    /// <summary>By the ids of the layout.</summary>
    public Dictionary<string, SceneObject> objects { get; } = [];

    public SceneObject eventsContainer { get; private set; } = null!;
    public SceneObject spawnsContainer { get; private set; } = null!;
    public SceneObject camerasContainer { get; private set; } = null!;
    public SceneObject objectsContainer { get; private set; } = null!;

    /// <summary>For what a tour brings along: layouts put nothing there.</summary>
    public SceneObject tutorialContainer { get; private set; } = null!;

    public static ZoneLayer Create(string name, bool dontDestroyOnUnload, SceneObject parent)
    {
        var layer = App.stage.Create(name, parent).Add<ZoneLayer>();
        layer.dontDestroy = dontDestroyOnUnload;
        layer.eventsContainer = App.stage.Create("Events", layer.Object);
        layer.spawnsContainer = App.stage.Create("Spawns", layer.Object);
        layer.camerasContainer = App.stage.Create("Cameras", layer.Object);
        layer.objectsContainer = App.stage.Create("Objects", layer.Object);
        layer.tutorialContainer = App.stage.Create("Tutorial", layer.Object);
        return layer;
    }
}

/// <summary>A place where avatars appear.</summary>
public class SpawnPoint : Component
{
    public string id { get; set; } = "";

    /// <summary>Nobody appears exactly on somebody else.</summary>
    public float radius { get; set; }

    public Vector3 GetSpawnPoint()
    {
        var scatter = Stage.Random.InCircle() * radius;
        return Object.Position + new Vector3(scatter.X, 0, scatter.Y);
    }
}
