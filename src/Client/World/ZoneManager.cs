using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Builds a zone from its record, a step each frame, and further layers on top of it.</summary>
public class ZoneManager : ManagerBase<ZoneManager>
{
    public enum State
    {
        Inactive = 0,
        CreateRoomItems = 1,
        CreateZoneLayer = 2,
        CacheSpawnPoints = 3,
        Active = 4,
        Failed = 5,
    }

    /// <summary>A layer whose things are still on their way.</summary>
    private sealed class ZoneLayerCreationProcess
    {
        public required ZoneLayoutDataModel[] layout { get; init; }
        public required ZoneLayer layer { get; init; }
        public Action<ZoneLayer>? completeCallback { get; init; }
        public Dictionary<string, SceneObject> conditionGroups { get; } = [];
        public Queue<(ZoneLayoutAdd node, AssetRequest request)> assetRequests { get; } = new();
    }

    private const string DEFAULT_SPAWN_ID = "default";
    private const float MUSIC_FADE = 0.75f;

    private readonly List<ZoneLayerCreationProcess> m_layerCreation = [];

    /// <summary>Finished ones. Two may have the same name.</summary>
    private readonly List<ZoneLayer> m_layers = [];
    private readonly Dictionary<string, SpawnPoint> m_spawnPoints = [];
    private ZoneLayerCreationProcess? m_mainProcess;

    /// <summary>Packages that the zone lives off: its sounds come from there, too.</summary>
    private string[] m_packages = [];
    private State m_state;

    /// <summary>A game for two is played in its place.</summary>
    private bool m_hidden;

    public static event Action<ZoneModel>? OnZoneCreated;
    public static event Action? OnZoneDestroyed;

    /// <summary>A zone could not be built.</summary>
    public static event Action? OnZoneInitFailed;

    public bool ready => m_state == State.Active;

    public ZoneModel? data { get; private set; }

    public ZoneLayer? mainLayer => m_mainProcess?.layer;

    /// <summary>Whose room it is; none for a public zone.</summary>
    public AvatarModel? owner { get; private set; }

    public bool isPlayerRoom => owner != null;

    protected override void OnInit() => SetReady();

    // ---- What others ask for

    public void Setup(ZoneModel? zone, AvatarModel? roomOwner)
    {
        Teardown();
        owner = roomOwner;
        if (zone == null)
        {
            Fail();
            return;
        }
        data = zone;
        m_packages = PackageManager.instance!.HoldInstead(m_packages, zone.layout.OfType<ZoneLayoutAdd>().Select(static node => node.asset));
        m_mainProcess = ApplyLayoutLayer(zone.layout, zone.name ?? "", null, null, false);
        m_state = State.CreateZoneLayer;
    }

    private void Fail()
    {
        Teardown();
        m_state = State.Failed;
        OnZoneInitFailed?.Invoke();
    }

    /// <summary>Takes away all layers but the lasting ones; also those of a zone that was never finished.</summary>
    public void Teardown()
    {
        PlayerRoomManager.instance?.DestroyPlayerRoom();
        if (m_state is State.Inactive or State.Failed)
            return;
        foreach (var process in m_layerCreation.FindAll(static process => !process.layer.dontDestroy))
            Discard(process);
        foreach (var layer in m_layers.FindAll(static layer => !layer.dontDestroy))
            Remove(layer);
        m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];
        m_spawnPoints.Clear();
        Pathfinder.instance?.ClearNavMesh();
        data = null;
        m_mainProcess = null;
        var wasActive = m_state == State.Active;
        m_state = State.Inactive;
        if (wasActive)
            OnZoneDestroyed?.Invoke();
    }

    /// <summary>A place at a spawn point, or else at the zone's own one.</summary>
    public Vector3 GetSpawnPoint(string? spawnPoint)
    {
        if (!string.IsNullOrEmpty(spawnPoint))
        {
            if (m_spawnPoints.TryGetValue(spawnPoint, out var wanted))
                return wanted.GetSpawnPoint();
            App.Log.Warning($"[ZoneManager] Could not find spawn point named {spawnPoint}, trying to spawn at default!");
        }
        if (m_spawnPoints.TryGetValue(DEFAULT_SPAWN_ID, out var place))
            return place.GetSpawnPoint();
        App.Log.Warning($"[ZoneManager] Could not find default spawn point named {DEFAULT_SPAWN_ID}, spawning at 0,0,0!");
        return Vector3.Zero;
    }

    /// <summary>Adds a layer, which stands once the zone does.</summary>
    public void CreateZoneLayer(ZoneLayoutDataModel[] layout, string layerName, Action<ZoneLayer>? onComplete, SceneObject? parent, bool dontDestroyOnUnload) =>
        ApplyLayoutLayer(layout, layerName, onComplete, parent, dontDestroyOnUnload);

    public bool HasZoneLayer(string layerName) => m_layers.Exists(layer => layer.layerName == layerName) || m_layerCreation.Exists(process => process.layer.layerName == layerName);

    public void RemoveZoneLayer(string layerName)
    {
        if (m_layerCreation.FindLast(process => process.layer.layerName == layerName) is { } pending)
            Discard(pending);
        else if (m_layers.FindLast(layer => layer.layerName == layerName) is { } finished)
            Remove(finished);
    }

    private void Remove(ZoneLayer layer)
    {
        layer.Object.Destroy();
        m_layers.Remove(layer);
    }

    public void ShowZone() => SetHidden(false);

    /// <summary>Also what is still on its way.</summary>
    public void HideZone() => SetHidden(true);

    public void PlayZoneMusic()
    {
        if (!string.IsNullOrEmpty(data?.music))
            MusicManager.instance?.CrossFade(data.music, MUSIC_FADE);
    }

    private void SetHidden(bool isHidden)
    {
        m_hidden = isHidden;
        foreach (var layer in m_layers.Concat(m_layerCreation.Select(static process => process.layer)))
            layer.Object.Active = !isHidden;
    }

    private void Discard(ZoneLayerCreationProcess process)
    {
        process.layer.Object.Destroy();
        m_layerCreation.Remove(process);
    }

    // ---- Building, a step each frame

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.CreateZoneLayer when Advance(m_mainProcess!):
                m_layerCreation.Remove(m_mainProcess!);
                Pathfinder.instance?.BuildNavMesh();
                m_state = State.CacheSpawnPoints;
                if (owner != null)
                {
                    PlayerRoomManager.instance?.CreatePlayerRoom(owner, data!.name ?? "");
                    m_state = State.CreateRoomItems;
                }
                break;
            case State.CreateRoomItems when PlayerRoomManager.instance is not { ready: false }:
                m_state = State.CacheSpawnPoints;
                break;
            case State.CacheSpawnPoints:
                foreach (var point in Stage.Lookup.All<SpawnPoint>())
                    m_spawnPoints.TryAdd(point.id, point);
                m_state = State.Active;
                PlayZoneMusic();
                OnZoneCreated?.Invoke(data!);
                break;
            case State.Active:
                for (var i = 0; i < m_layerCreation.Count;)
                    if (Advance(m_layerCreation[i]))
                    {
                        var process = m_layerCreation[i];
                        m_layerCreation.RemoveAt(i);
                        process.completeCallback?.Invoke(process.layer);
                    }
                    else
                        i++;
                break;
        }
    }

    private ZoneLayerCreationProcess ApplyLayoutLayer(
        ZoneLayoutDataModel[] layout, string layerName, Action<ZoneLayer>? onComplete, SceneObject? parent, bool dontDestroyOnUnload)
    {
        var layer = ZoneLayer.Create(layerName, dontDestroyOnUnload, parent ?? Object);
        layer.Object.Active = !m_hidden;
        var process = new ZoneLayerCreationProcess { layout = layout, layer = layer, completeCallback = onComplete };
        m_layerCreation.Add(process);
        foreach (var node in layout)
            switch (node)
            {
                case ZoneLayoutAdd add when !layer.objects.ContainsKey(add.id):
                    process.assetRequests.Enqueue((add, PackageManager.instance!.GetAsset(add.asset)));
                    break;
                case ZoneLayoutSpawn spawn:
                    var point = CreateZoneGameObject(spawn.id, spawn.position.ToVector3(), layer, layer.spawnsContainer).Add<SpawnPoint>();
                    (point.id, point.radius) = (spawn.id, spawn.radius);
                    break;
                case ZoneLayoutCamera camera:
                    CreateZoneGameObject(camera.id, camera.transform.translate.ToVector3(), layer, layer.camerasContainer).AttachCameraTrigger(camera);
                    break;
            }
        return process;
    }

    /// <summary>True once everything of the layer stands.</summary>
    private bool Advance(ZoneLayerCreationProcess process)
    {
        // In the order of the layout: what comes later may lean on what comes before.
        while (process.assetRequests.TryPeek(out var next))
        {
            if (!next.request.isComplete)
                return false;
            process.assetRequests.Dequeue();
            if (next.request.isPackageLost && process == m_mainProcess)
            {
                // Without it there would be a city with nothing in it.
                Fail();
                return false;
            }
            Place(process.layer, next.node, next.request);
        }
        ApplyUpdateLayer(process);
        ApplyEventsLayer(process);
        m_layers.Add(process.layer);
        return true;
    }

    private void Place(ZoneLayer layer, ZoneLayoutAdd node, AssetRequest request)
    {
        if (request.result is not Template template)
        {
            App.Log.Warning($"[ZoneManager]Could not load resource `{node.asset}` referenced by object `{node.id}`");
            App.Log.Warning($"[ZoneManager]Internal Error: `{request.errorMessage}`");
            return;
        }
        if (layer.objects.ContainsKey(node.id))
            return;
        var made = template.Make(Stage, layer.objectsContainer);
        made.Name = node.id;
        made.FromTransformModel(node.transform);
        layer.objects.Add(node.id, made);
    }

    private static void ApplyUpdateLayer(ZoneLayerCreationProcess process)
    {
        foreach (var node in process.layout.OfType<ZoneLayoutInteractiveObject>())
            if (process.layer.objects.TryGetValue(node.id, out var thing))
            {
                if (node.hasCollider)
                    thing.AttachCollider(node.collider);
                var interactive = thing.Add<PlacedObject>();
                (interactive.eventName, interactive.interactionRadius, interactive.pivotOffset) = (node.eventName, node.radius, node.pivotOffset.ToVector3());
            }
            else
                App.Log.Warning($"[ZoneManager]Could not attach interactive object because object doesn't exist `{node.id}`");
    }

    /// <summary>All groups first, wherever they stand, so that each condition finds its own.</summary>
    private void ApplyEventsLayer(ZoneLayerCreationProcess process)
    {
        var layer = process.layer;
        foreach (var node in process.layout.OfType<ZoneLayoutConditionGroup>())
            if (process.conditionGroups.ContainsKey(node.id))
                App.Log.Warning($"[ZoneManager] Trying to create duplicate condition group {node.id}");
            else
            {
                var made = process.conditionGroups[node.id] = CreateZoneGameObject(node.id, Vector3.Zero, layer, layer.eventsContainer);
                var group = made.Add<ConditionGroup>();
                (group.eventName, group.operand) = (node.eventName, node.op);
            }
        foreach (var node in process.layout)
            switch (node)
            {
                case ZoneLayoutAction action:
                    if (ActionBaseMapping.AttachAction(CreateZoneGameObject(action.id, Vector3.Zero, layer, layer.eventsContainer), action) == null)
                        App.Log.Warning($"[ZoneManager] Nothing comes of the action {action.id}, for there is no '{action.type}'");
                    break;
                case ZoneLayoutCondition condition when process.conditionGroups.TryGetValue(condition.group, out var group):
                    if (ConditionBaseMapping.AttachCondition(condition.id == condition.group ? group : CreateZoneGameObject(condition.id, Vector3.Zero, layer, group), condition) == null)
                        App.Log.Warning($"[ZoneManager] The condition {condition.id} does not count, for there is no '{condition.type}'");
                    break;
                case ZoneLayoutCondition condition:
                    App.Log.Warning($"[ZoneManager] Trying to attach condition {condition.id} ({condition.type}) to unknown group {condition.group}");
                    break;
            }
    }

    private SceneObject CreateZoneGameObject(string id, Vector3 position, ZoneLayer layer, SceneObject container)
    {
        while (layer.objects.ContainsKey(id))
        {
            App.Log.Warning($"[ZoneManager] WARNING!!! Trying to create a zone gameobject with DUPLICATE ID {id} - renaming to {id}1");
            id += "1";
        }
        var made = Stage.Create(id, container);
        made.Position = position;
        layer.objects.Add(id, made);
        return made;
    }
}
