using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>A piece of furniture in a player's room: it loads itself, follows the pointer while it is edited, and turns red where it may not stay.</summary>
public class RoomItem : Component
{
    public enum State
    {
        LoadingData = 0,
        LoadingAsset = 1,
        Ready = 2,
        Error = 3,
    }

    public enum EditState
    {
        Inactive = 0,

        /// <summary>The press that chose it has not ended yet.</summary>
        Initial = 1,
        Idle = 2,
        Dragged = 3,
    }

    public enum DisplayState
    {
        Normal = 0,
        Invalid = 1,
    }

    public const string LAYER_NAME = "RoomItem";

    /// <summary>Degrees.</summary>
    private const float ROTATION_STEP_SIZE = 10;

    /// <summary>Metres by which its box is smaller on each side than what it stands for: things side by side do not touch.</summary>
    private const float TOLERANCE = 0.01f;

    /// <summary>Metres above the avatar's feet at which a new piece looks for a wall.</summary>
    private const float WALL_HEIGHT = 1.5f;

    /// <summary>Metres before a wall at which there has to be floor.</summary>
    private const float EDGE = 0.05f;

    /// <summary>Metres above the feet at which furniture is in somebody's way, which a rug is not.</summary>
    private const float KNEES = 0.3f;

    /// <summary>Metres from a piece at which one touches it, and at which one stands beside it.</summary>
    private const float ELBOWS = 0.3f;
    private const float BESIDE = 0.5f;

    /// <summary>It is multiplied with a piece's own colours: this turns the darkest of them red, too, and leaves a little of their shades.</summary>
    private static readonly Color INVALID_COLOR = new(8, 0.2f, 0.2f);

    private static Material? s_highlightMaterial;

    private readonly Highlight m_renderers = new();

    /// <summary>What it touches while it is edited.</summary>
    private readonly List<Collider> m_invalidCollisions = [];
    private ItemRequest? m_itemRequest;
    private AssetRequest? m_assetRequest;
    private string[] m_packages = [];
    private BoxCollider? m_collider;
    private State m_state;
    private EditState m_editState;
    private DisplayState m_displayState;
    private Vector3 m_initialPosition;
    private bool m_useInitialPosition;

    /// <summary>Pixels from the pointer to where the piece goes.</summary>
    private Vector2 m_grip;

    public InventoryRoomItemModel item { get; private set; } = null!;
    public ItemModel? data { get; private set; }
    public RoomTypeDataModel? typeData { get; private set; }

    /// <summary>The model.</summary>
    public SceneObject? obj { get; private set; }

    public bool complete => m_state is State.Ready or State.Error;
    public bool error => m_state == State.Error;
    public bool validPosition => m_invalidCollisions.Count == 0;

    /// <summary>It can be pointed at and touched. Otherwise it costs the room nothing while it stands.</summary>
    public bool touchable
    {
        set => m_collider?.Enabled = value;
    }

    // The outermost points of its box, as if it were not turned.
    public Vector3 top => Edge(Vector3.UnitY);
    public Vector3 bottom => Edge(-Vector3.UnitY);
    public Vector3 left => Edge(-Vector3.UnitX);
    public Vector3 right => Edge(Vector3.UnitX);

    private bool isOnWall => typeData?.placement == RoomTypeDataModel.Placement.Wall;

    public static RoomItem Create(InventoryRoomItemModel entry)
    {
        var made = App.stage.Create(entry.guid ?? "").Add<RoomItem>();
        made.Init(entry);
        return made;
    }

    public void Init(InventoryRoomItemModel entry)
    {
        item = entry;
        m_state = State.LoadingData;
        m_itemRequest = ItemManager.instance?.RequestItem(entry.guid);
    }

    /// <summary>Where a new piece begins; it hangs itself on a wall near that place if it belongs on one.</summary>
    public void SetInitialPosition(Vector3 origin) => (m_initialPosition, m_useInitialPosition) = (origin, true);

    /// <summary>Who stands there stands in the midst of it.</summary>
    public bool Surrounds(Vector3 feet)
    {
        if (m_collider is not { Bounds: var box })
            return false;
        var elbows = new Vector3(ELBOWS, 0, ELBOWS);
        var knees = feet with { Y = KNEES };
        return Vector3.Clamp(knees, box.Min - elbows, box.Max + elbows) == knees;
    }

    /// <summary>Where one can step to from there: to the side of it, the one in the middle of the room first, or before it.</summary>
    public Vector3[] FindPlacesBeside(Vector3 feet)
    {
        var box = m_collider!.Bounds;
        var (left, right) = (feet with { X = box.Min.X - BESIDE }, feet with { X = box.Max.X + BESIDE });
        return [box.Center.X > 0 ? left : right, box.Center.X > 0 ? right : left, feet with { Z = box.Max.Z + BESIDE }];
    }

    protected override void OnDestroyed() => m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingData when m_itemRequest is not { isComplete: false }:
                TakeData(m_itemRequest?.result);
                break;
            case State.LoadingAsset when m_assetRequest!.isComplete:
                TakeAsset(m_assetRequest.result as Template);
                break;
        }
        if (m_editState == EditState.Inactive)
            return;
        StepEditing();
        FindContacts();
    }

    // ---- Loading

    private void TakeData(ItemModel? record)
    {
        m_itemRequest = null;
        data = record;
        typeData = (record as RoomItemModel)?.typeData;
        if (typeData == null)
        {
            m_state = State.Error;
            return;
        }
        m_packages = PackageManager.instance!.HoldInstead(m_packages, [record!.asset]);
        m_assetRequest = PackageManager.instance.GetAsset(record.asset);
        m_state = State.LoadingAsset;
    }

    private void TakeAsset(Template? model)
    {
        m_assetRequest = null;
        if (model == null)
        {
            m_state = State.Error;
            return;
        }
        obj = model.Make(Stage, Object);
        Object.FromTransformModel(item.transform);
        SetupHitbox();
        InitialPlacement();
        m_renderers.Remember(Object);
        m_state = State.Ready;
    }

    private void SetupHitbox()
    {
        Object.LocalScale = Vector3.One;
        Utils.SetLayerRecursive(Object, Layers.RoomItem);
        m_collider = Object.GetAll<BoxCollider>(withInactive: true).FirstOrDefault();
        if (m_collider == null)
        {
            m_collider = Object.Add<BoxCollider>();
            if (Object.GetAll<MeshRenderer>(withInactive: true).Find(static renderer => renderer.Mesh != null) is { } shown)
                (m_collider.Center, m_collider.Size) = (shown.LocalBounds.Center, shown.LocalBounds.Size);
        }
        m_collider.Size = Vector3.Max(m_collider.Size - new Vector3(2 * TOLERANCE), new Vector3(TOLERANCE));
    }

    private void InitialPlacement()
    {
        if (!m_useInitialPosition)
            return;
        // Whoever stands in the foreground has the strip there, and the walls beside the picture: then it begins in the middle of the room.
        if (!TryPlaceNear(m_initialPosition) && !TryPlaceNear(Vector3.Zero))
            Object.Position = m_initialPosition;
    }

    private bool TryPlaceNear(Vector3 start)
    {
        var eyes = start + new Vector3(0, WALL_HEIGHT, 0);
        if (isOnWall)
            return TryPlaceOnWall(eyes, -Vector3.UnitZ) || TryPlaceOnWall(eyes, -Vector3.UnitX) || TryPlaceOnWall(eyes, Vector3.UnitX);
        Object.Position = start;
        return IsWithinReach(start);
    }

    private bool TryPlaceOnWall(Vector3 origin, Vector3 direction)
    {
        if (!FindSurface(new Ray(origin, direction), out var hit) || hit.Collider.Object.Tag != Tags.RoomWall || !IsWithinReach(hit.Point))
            return false;
        HangAt(hit);
        return true;
    }

    private void HangAt(RayHit hit)
    {
        Object.Position = hit.Point;
        Object.Rotation = Poses.LookAlong(hit.Normal, Object.Up);
    }

    private bool FindSurface(Ray ray, out RayHit hit) => Stage.Physics.Raycast(ray, out hit, layers: Layers.Mask(Layers.RoomCollision));

    // ---- Editing

    /// <param name="immediate">It can be dragged at once; otherwise the press that chose it has to end first.</param>
    public void StartEditing(bool immediate) => SetEditState(immediate ? EditState.Idle : EditState.Initial);

    public void StopEditing()
    {
        m_invalidCollisions.Clear();
        SetEditState(EditState.Inactive);
        SetDisplayState(DisplayState.Normal);
    }

    public void SetEditState(EditState state) => (m_editState, m_grip) = (state, Vector2.Zero);

    /// <summary>The pointer holds something beside it, and takes it along from where it is.</summary>
    public void TakeAlong()
    {
        SetEditState(EditState.Dragged);
        if (Stage.Cameras.Main?.ToScreen(Object.Position) is { } place)
            m_grip = new Vector2(place.X, place.Y) - Stage.Input.Pointer;
    }

    private void StepEditing()
    {
        switch (m_editState)
        {
            case EditState.Initial or EditState.Dragged when Stage.Input.PointerWentUp:
                SetEditState(EditState.Idle);
                break;
            // After a quick tap nothing is held any more.
            case EditState.Idle when Stage.Interface.WorldWentDown && Stage.Input.PointerIsDown && m_collider != null && RayThroughPointer() is { } ray && m_collider.Raycast(ray, float.MaxValue, out _):
                SetEditState(EditState.Dragged);
                break;
            case EditState.Dragged when RayThroughPointer() is { } ray && FindSurface(ray, out var hit):
                Follow(hit);
                break;
        }
    }

    private Ray? RayThroughPointer() => Stage.Cameras.Main?.RayThrough(Stage.Input.Pointer + m_grip);

    /// <summary>
    /// Whatever is left behind the strip or beside the picture can never be touched again. The piece's own controls go along with it,
    /// and do not count.
    /// </summary>
    private bool IsWithinReach(Vector3 place)
    {
        if (Stage.Cameras.Main?.ToScreen(place) is not { } shown)
            return true;
        var pixel = new Vector2(shown.X, shown.Y);
        var isCovered = Stage.Interface.AreaAt(pixel) is { } area && area.Object.GetAbove<RoomItemWidget>() == null;
        return !isCovered && pixel == Vector2.Clamp(pixel, Vector2.Zero, Stage.Size);
    }

    private void Follow(RayHit hit)
    {
        var isWall = hit.Collider.Object.Tag == Tags.RoomWall;
        if (isWall && !FacesRoom(hit))
            return;
        // Not down the floor's own edge, at the lower end of the picture.
        var place = isOnWall ? hit.Point : hit.Point with { Y = 0 };
        if (!IsWithinReach(place))
            return;
        if (isOnWall && isWall)
            HangAt(hit);
        else if (!isOnWall && (isWall || hit.Collider.Object.Tag == Tags.RoomFloor))
            Object.Position = place;
    }

    /// <summary>The edges of a wall, in a window or towards the camera, hold nothing.</summary>
    private bool FacesRoom(RayHit wall) =>
        FindSurface(new Ray(wall.Point + wall.Normal * EDGE, -Vector3.UnitY), out var below) && below.Collider.Object.Tag == Tags.RoomFloor;

    public void RotateCW() => Rotate(ROTATION_STEP_SIZE);

    public void RotateCCW() => Rotate(-ROTATION_STEP_SIZE);

    private void Rotate(float degrees) => Object.Turn(isOnWall ? new Vector3(0, 0, degrees) : new Vector3(0, degrees, 0));

    // ---- What it touches

    private void FindContacts()
    {
        m_invalidCollisions.Clear();
        var colliders = Stage.Lookup.All<Collider>();
        for (var i = 0; i < colliders.Count && m_collider != null; i++)
            if (colliders[i] is { Running: true } other && IsInTheWay(other) && m_collider.Touches(other) && other.Object.GetAbove<RoomItem>() != this)
                m_invalidCollisions.Add(other);
        SetDisplayState(validPosition ? DisplayState.Normal : DisplayState.Invalid);
    }

    /// <summary>Other furniture and walls. What hangs on a wall keeps a finger's width from it, so its own one is none.</summary>
    private static bool IsInTheWay(Collider other) => other.Object.Layer == Layers.RoomItem || other.Object.Tag == Tags.RoomWall;

    public void SetDisplayState(DisplayState state)
    {
        if (state == m_displayState)
            return;
        m_displayState = state;
        if (state == DisplayState.Invalid)
            m_renderers.Cover(s_highlightMaterial ??= new Material { Surface = Surface.Unlit, Color = INVALID_COLOR });
        else
            m_renderers.Uncover();
    }

    private Vector3 Edge(Vector3 side) => Object.Position + (m_collider == null ? Vector3.Zero : m_collider.Center + side * m_collider.Size / 2);
}
