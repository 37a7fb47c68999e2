using System.Numerics;
using BuffType = Nuvra.Client.Economy.BuffsManager.BuffData.BuffType;
using Side = Nuvra.Client.Data.WearableTypeDataModel.Side;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Avatar;

/// <summary>Something worn. A catalogue's item is known by its name, one that a player designed by its id.</summary>
public sealed class AttachedItem(string guid, Template prefab)
{
    public string guid { get; } = guid;
    public string? ownerId { get; internal set; }

    /// <summary>What it is made from.</summary>
    public Template prefab { get; } = prefab;

    /// <summary>Where it is worn: one object, or one for each hand, ear or foot.</summary>
    public List<SceneObject> obj { get; } = [];

    public Side side { get; internal set; }
    public string asset { get; init; } = "";
    public string package { get; init; } = "";
}

/// <summary>A worn item that moves when it is used, together with whoever wears it.</summary>
public sealed record AnimatedItem(List<SceneObject> objects, string? itemClip, string? itemIdleClip, string? avatarClip, string guid);

/// <summary>Builds an avatar's body, dresses it, and shows of its clothes what is not covered by others.</summary>
public class AvatarVisual : Component
{
    public enum State
    {
        Inactive = 0,
        Initializing = 1,
        Ready = 2,
    }

    /// <summary>An item whose record or model is on its way.</summary>
    private sealed class ItemVisualRequest(ItemRequest itemRequest)
    {
        public ItemRequest itemRequest { get; } = itemRequest;
        public AssetRequest? assetRequest { get; set; }

        /// <summary>What is painted on a player's design.</summary>
        public AssetRequest?[]? pictures { get; set; }
    }

    private sealed record LocatorDefinition(SceneObject? leftLocator, SceneObject? rightLocator);

    private const string DEFAULT_GUID = "default";

    /// <summary>Of a bald head.</summary>
    private const float LOWEST_TOP = 1.5f;

    /// <summary>The cloth of a garment that a player designed. Each one has a copy.</summary>
    public static readonly Material CUSTOM_ITEM_BASE_MATERIAL = new() { Surface = Surface.Unlit, Outline = 0.0085f, CastsShadow = false };

    /// <summary>What is printed on it.</summary>
    public static readonly Material CUSTOM_ITEM_LAYER_MATERIAL = new() { Surface = Surface.Transparent, CastsShadow = false };

    internal static readonly AvatarVisibilityGraph VISIBILITY_GRAPH = new();
    private static readonly Slot[] REQUIRED_SLOTS = [Slot.TopBody, Slot.LowerBody, Slot.Hair, Slot.Shoes];

    /// <summary>Where things hang on the body, the left place first. What is in no such slot bends with the body.</summary>
    private static readonly Dictionary<Slot, string[]> SLOT_TO_LOCATOR = new()
    {
        [Slot.CostumeHead] = ["LOC_Head"], [Slot.Hair] = ["LOC_Hair"], [Slot.Hat] = ["LOC_Head"], [Slot.HairProp] = ["LOC_Hair"],
        [Slot.Earring] = ["LOC_Ear_L", "LOC_Ear_R"], [Slot.FullMask] = ["LOC_Eye"], [Slot.ShortMask] = ["LOC_Eye"], [Slot.Sunglasses] = ["LOC_Eye"],
        [Slot.Mustache] = ["LOC_Head"], [Slot.Bracelet] = ["LOC_Wrist_L", "LOC_Wrist_R"], [Slot.Shoes] = ["LOC_Foot_L", "LOC_Foot_R"], [Slot.Back] = ["LOC_Back"],
    };

    private readonly Dictionary<Slot, AttachedItem> m_attachedItems = [];
    private readonly Dictionary<string, ItemVisualRequest> m_itemRequests = [];
    private readonly Dictionary<Slot, LocatorDefinition> m_locators = [];

    /// <summary>Where the places on the body are while it stands, in its own measure.</summary>
    private readonly Dictionary<SceneObject, Matrix4x4> m_standing = [];

    private readonly List<CustomWearableItemModel> m_customItems = [];
    private State m_state;
    private SceneObject m_root = null!;
    private SceneObject? m_body;
    private SceneObject? m_hairHalf;
    private SceneObject? m_hairFull;

    public bool ready => m_state == State.Ready;

    /// <summary>Something that it will wear is still on its way.</summary>
    public bool dressing => m_itemRequests.Count > 0;

    public AvatarModel.Gender gender { get; private set; }
    public int skinTone { get; private set; }
    public bool hidden { get; private set; }
    public SceneObject? head { get; private set; }
    public ClipPlayer? avatarAnimation { get; private set; }

    /// <summary>The signs of boosts. In the world they go with the name.</summary>
    public SceneObject? buffs { get; private set; }
    public AnimatedItem? animatedItem { get; private set; }

    /// <summary>Metres from the ground to the highest thing worn.</summary>
    public float top { get; private set; } = LOWEST_TOP;
    public bool hasAnimatedItem => animatedItem != null;
    public IReadOnlyDictionary<Slot, AttachedItem> allAttachedItems => m_attachedItems;
    public IReadOnlyList<CustomWearableItemModel> attachedCustomItems => m_customItems;
    public Dictionary<BuffType, SceneObject> buffIndicators { get; } = [];
    public bool IsCarEquipped => IsSlotEquipped(Slot.Car);

    protected override void OnCreated() => m_root = Stage.Create("Root", Object);

    // ---- Building

    public void InitializeVisual(AvatarModel avatar) => Build(avatar.gender, avatar.skinTone, avatar.inventory.wearable);

    /// <summary>From the short record of another player.</summary>
    public void InitializePartialVisual(AvatarPartialVisual avatar) => Build(avatar.gender, avatar.skinTone, avatar.wearable ?? []);

    /// <summary>Gives somebody a figure that is drawn without any server, in plain clothes only.</summary>
    public static (AvatarVisual Visual, AvatarAnimation Animation) CreateOffline(SceneObject owner, AvatarModel.Gender gender, int skinTone)
    {
        var look = owner.Stage.Create("Visual", owner);
        var (visual, animation) = (look.Add<AvatarVisual>(), look.Add<AvatarAnimation>());
        animation.Init();
        visual.InitializeOffline(gender, skinTone);
        return (visual, animation);
    }

    /// <summary>A body in plain clothes only, ready at once.</summary>
    public void InitializeOffline(AvatarModel.Gender ofGender, int ofSkinTone)
    {
        CreateBody(ofGender, ofSkinTone);
        SetReady();
    }

    private void Build(AvatarModel.Gender ofGender, int ofSkinTone, InventoryWearableItemModel[] wearables)
    {
        CreateBody(ofGender, ofSkinTone);
        foreach (var item in wearables)
            if (item.equipped)
                AttachItem(item);
        m_state = State.Initializing;
    }

    private void CreateBody(AvatarModel.Gender ofGender, int ofSkinTone)
    {
        gender = ofGender;
        skinTone = ofSkinTone;
        m_body = AvatarBodyManager.instance?.CreateAvatarBody(gender, skinTone);
        if (m_body == null)
            return;
        foreach (var name in SLOT_TO_LOCATOR.Values.SelectMany(static names => names))
            if (m_body.Find(name) is { } place)
                m_standing[place] = place.World;
        m_body.SetParent(m_root, Keep.Nothing);
        avatarAnimation = m_body.GetAll<ClipPlayer>(withInactive: true).FirstOrDefault();
        avatarAnimation?.Stop();
        foreach (var (slot, names) in SLOT_TO_LOCATOR)
            m_locators[slot] = new LocatorDefinition(m_body.Find(names[0]), names.Length > 1 ? m_body.Find(names[1]) : null);
        head = m_body.Find("LOC_Head");
        buffs = m_body.Find("Buffs");
        ValidateRequiredItems();
        UpdateHairMode();
        MeasureTop();
    }

    private void SetReady()
    {
        m_state = State.Ready;
        m_root.SetLayer(Layers.Avatar);
        buffIndicators.Clear();
        if (buffs == null)
            return;
        buffs.GetOrAdd<FigureSign>();
        foreach (var (type, name) in (ReadOnlySpan<(BuffType, string)>)[(BuffType.XPBoost, "BuffType1"), (BuffType.SpeedBoost, "BuffType2"), (BuffType.CoinBoost, "BuffType3")])
            if (buffs.Child(name) is { } indicator)
                buffIndicators[type] = indicator;
    }

    // ---- Fetching items

    public void AttachItem(InventoryWearableItemModel item)
    {
        if (item.custom)
            AttachCustomItem(item.guid ?? "", item.ownerId ?? "");
        else
            AttachItem(item.guid ?? "");
    }

    public void AttachItem(string name)
    {
        if (m_itemRequests.ContainsKey(name) || ItemManager.instance?.RequestItem(name) is not { } itemRequest)
            return;
        var request = new ItemVisualRequest(itemRequest);
        m_itemRequests.Add(name, request);
        // At once: who changes clothes must not flash up in the plain ones.
        Advance(name, request);
    }

    public void AttachCustomItem(string itemId, string ownerId)
    {
        var key = $"{itemId}_owner:{ownerId}";
        if (!m_itemRequests.ContainsKey(key) && ItemManager.instance is { } items)
            m_itemRequests.Add(key, new ItemVisualRequest(items.RequestCustomItem(itemId, ownerId)));
    }

    protected override void OnFrameStep()
    {
        foreach (var (key, request) in m_itemRequests)
            Advance(key, request);
        if (m_state == State.Initializing && m_itemRequests.Count == 0)
            SetReady();
    }

    private void Advance(string key, ItemVisualRequest request)
    {
        if (!request.itemRequest.isComplete)
            return;
        // A record may come without a type: then nobody knows where it is worn.
        var model = request.itemRequest.state == AsyncState.Success ? request.itemRequest.result as WearableItemModel : null;
        if (model?.typeData != null)
            request.assetRequest ??= PackageManager.instance!.GetAsset(model.asset);
        var prefab = request.assetRequest?.Find<Template>();
        if (prefab == null && request.assetRequest is { isComplete: false })
            return;
        // Before that it would be seen in plain white.
        if (model is CustomWearableItemModel design && !AttachedCustomItem.AreHere(request.pictures ??= AttachedCustomItem.Request(design.layers)))
            return;
        // Off the list first: what fails now would fail again in each frame, and its wearer never be ready.
        m_itemRequests.Remove(key);
        if (prefab != null)
            Wear(model!, request.assetRequest!, prefab);
    }

    private void Wear(WearableItemModel model, AssetRequest request, Template prefab)
    {
        var custom = model as CustomWearableItemModel;
        var item = new AttachedItem(custom?.guid ?? model.name, prefab) { asset = request.asset, package = request.package, ownerId = custom?.ownerId };
        AttachItemVisual(model.typeData.slot, item, model.typeData.side);
        UpdateItemVisibility();
        if (IsAnimated(model))
        {
            if (animatedItem is { } earlier)
                RemoveItem(earlier.guid);
            animatedItem = new AnimatedItem(item.obj, model.animationActive, model.animationIdle, model.animationAvatar, item.guid);
        }
        if (custom == null || item.obj.Count == 0)
            return;
        App.Log.Info($"[AvatarVisual] Initializing custom item: {custom.name}");
        item.obj[0].Add<AttachedCustomItem>().Init(custom.layers);
        if (!m_customItems.Contains(custom))
            m_customItems.Add(custom);
    }

    // ---- Wearing

    private void MeasureTop()
    {
        top = LOWEST_TOP;
        foreach (var (slot, item) in m_attachedItems)
            if (slot is not (Slot.Bracelet or Slot.Car or Slot.Root))
                foreach (var thing in item.obj)
                    // As if the figure stood: it may jump just now, and games and screens show it in other sizes, and tilted.
                    if (thing.Active && Matrix4x4.Invert(thing.Parent!.World, out var toPlace))
                        foreach (var part in thing.GetAll<MeshRenderer>())
                            // What hangs on a bone knows only there how high that is; what is sewn to the body knows it itself.
                            top = Math.Max(top, part.Skeleton != null ? part.LocalBounds.Max.Y : part.LocalBounds.Transform(part.Object.World * toPlace * m_standing[thing.Parent]).Max.Y);
    }

    /// <summary>Puts a loaded item on, in place of what is worn there. What cannot be worn changes nothing.</summary>
    public void AttachItemVisual(Slot slot, AttachedItem item, Side side)
    {
        if (!SLOT_TO_LOCATOR.ContainsKey(slot) && !Sew(item))
            return;
        TakeOff(slot);
        item.side = side;
        var places = m_locators.GetValueOrDefault(slot);
        if (side is Side.Left or Side.Both)
            Hang(item, places?.leftLocator, Vector3.One);
        if (side is Side.Right or Side.Both)
            Hang(item, places?.rightLocator, new Vector3(-1, 1, 1));
        m_attachedItems[slot] = item;
        if (slot == Slot.Hair && item.obj.Count > 0)
            (m_hairFull, m_hairHalf) = (item.obj[0].Find("Full"), item.obj[0].Find("Half"));
        if (slot is Slot.Hair or Slot.Hat)
            UpdateHairMode();
    }

    private void Hang(AttachedItem item, SceneObject? locator, Vector3 scale)
    {
        if (locator == null)
            return;
        var made = item.prefab.Make(Stage, locator);
        made.SetLocal(Vector3.Zero, Quaternion.Identity, scale);
        made.SetLayer(m_root.Layer);
        item.obj.Add(made);
    }

    /// <summary>Takes the item's mesh onto the body's own bones.</summary>
    private bool Sew(AttachedItem item)
    {
        var copy = item.prefab.Make(Stage);
        var renderer = copy.GetAll<MeshRenderer>(withInactive: true).Find(static found => found.Mesh is { Bones.Count: > 0 });
        if (renderer != null)
        {
            var worn = Stage.Create(copy.Name, m_root);
            var sewn = worn.Add<MeshRenderer>();
            (sewn.Mesh, sewn.Materials, sewn.Skeleton) = (renderer.Mesh, renderer.Materials, m_body);
            item.obj.Add(worn);
        }
        else
            App.Log.Warning($"[AvatarVisual]Item is not a valid skinnable object ( asset: `{copy.Name})");
        copy.Destroy();
        return renderer != null;
    }

    private void TakeOff(Slot slot)
    {
        if (!m_attachedItems.Remove(slot, out var item))
            return;
        if (item.guid == animatedItem?.guid)
            animatedItem = null;
        foreach (var thing in item.obj)
            thing.Destroy();
    }

    /// <summary>Takes an item off, or does without it if it is still on its way.</summary>
    public void RemoveItem(string guid)
    {
        foreach (var (key, request) in m_itemRequests)
            if (request.itemRequest.guid == guid)
                m_itemRequests.Remove(key);
        foreach (var (slot, item) in m_attachedItems)
            if (item.guid == guid)
            {
                RemoveItem(slot);
                return;
            }
    }

    public void RemoveItem(Slot slot)
    {
        TakeOff(slot);
        ValidateRequiredItems();
        UpdateHairMode();
        UpdateItemVisibility();
    }

    /// <summary>Nobody goes without hair, top, trousers and something on the feet. No garment looks like these plain ones: it would seem to stay on.</summary>
    private void ValidateRequiredItems()
    {
        foreach (var slot in REQUIRED_SLOTS)
            if (!IsSlotEquipped(slot) && AvatarBodyManager.instance?.GetDefaultClothing(gender, slot) is { } prefab)
                AttachItemVisual(slot, new AttachedItem(DEFAULT_GUID, prefab), Side.Both);
    }

    private void UpdateHairMode()
    {
        if (!m_hairFull.Exists() || !m_hairHalf.Exists())
            return;
        var hasHat = IsSlotEquipped(Slot.Hat);
        m_hairFull.Active = !hasHat;
        m_hairHalf.Active = hasHat;
    }

    // ---- What shows

    /// <summary>The signs of boosts float beside the figure in the world, but on a screen they would hang in the air.</summary>
    public void ShowBuffs(bool isVisible)
    {
        if (buffs != null)
            buffs.Active = isVisible;
    }

    public void Show()
    {
        m_root.Active = !(hidden = false);
        // What was put on while nothing showed has not been measured.
        MeasureTop();
    }

    public void Hide() => m_root.Active = !(hidden = true);

    /// <summary>Leaves it out of a picture, while it goes on walking and talking.</summary>
    public void LeaveOut(bool isLeftOut)
    {
        if (hidden || m_root.Active != isLeftOut)
            return;
        m_root.Active = !isLeftOut;
        if (!isLeftOut)
            MeasureTop();
    }

    public void ShowItem(Slot slot) => SetItemVisible(slot, true);

    public void HideItem(Slot slot) => SetItemVisible(slot, false);

    public bool IsSlotEquipped(Slot slot) => m_attachedItems.ContainsKey(slot);

    /// <summary>The worn slots that cover a worn one, the nearest first.</summary>
    public Slot[] GetOccluders(Slot slot) => IsSlotEquipped(slot) ? GetCovers(slot) : [];

    /// <summary>The worn slots that would cover whatever is put on there, the nearest first.</summary>
    public Slot[] GetCovers(Slot slot) => Array.FindAll(VISIBILITY_GRAPH.GetAncestors(slot), IsSlotEquipped);

    public bool IsOccluded(Slot slot)
    {
        if (!IsSlotEquipped(slot))
            return false;
        // Asked each frame, so nothing is allocated.
        for (var cover = VISIBILITY_GRAPH.GetParent(slot); cover is { } above; cover = VISIBILITY_GRAPH.GetParent(above))
            if (IsSlotEquipped(above))
                return true;
        return false;
    }

    private void UpdateItemVisibility()
    {
        foreach (var slot in m_attachedItems.Keys)
            SetItemVisible(slot, !IsOccluded(slot));
        MeasureTop();
    }

    private void SetItemVisible(Slot slot, bool isVisible)
    {
        if (m_attachedItems.GetValueOrDefault(slot) is { } item)
            foreach (var thing in item.obj)
                thing.Active = isVisible;
    }

    // ---- Animated items

    /// <summary>Of such items, a figure wears only one at a time.</summary>
    public static bool IsAnimated(ItemModel model) => !string.IsNullOrEmpty(model.animationAvatar) || !string.IsNullOrEmpty(model.animationActive);

    public bool isAnimatedItemClip(string clip) => animatedItem?.avatarClip == clip;

    /// <summary>Lets the worn item and its wearer do what the item is for.</summary>
    public void PlayAnimatedItem()
    {
        if (animatedItem is not { } item)
        {
            App.Log.Warning("[AvatarVisual] No animated item cached.");
            return;
        }
        if (string.IsNullOrEmpty(item.avatarClip))
            App.Log.Warning("[AvatarVisual] No avatar animation clip defined.");
        else if (avatarAnimation is { } body && body.Has(item.avatarClip))
            body.CrossFade(item.avatarClip);
        else
        {
            App.Log.Warning($"[AvatarVisual] Could not find avatar animation name: {item.avatarClip}");
            return;
        }

        var thing = item.objects.FirstOrDefault();
        var player = thing.Exists() ? thing.GetAll<ClipPlayer>(withInactive: true).FirstOrDefault() : null;
        var fault = string.IsNullOrEmpty(item.itemClip) ? "No item animation clip defined."
            : item.objects.Count == 0 ? "No animated objects GameObjects cached."
            : !thing.Exists() ? "Could not find animated object."
            : player == null ? "Could not find object animation."
            : !player.Has(item.itemClip) ? $"Could not find item animation name: {item.itemClip}"
            : !player.Has(item.itemIdleClip ?? "") ? $"Could not find item idle animation name: {item.itemIdleClip}"
            : null;
        if (fault != null)
        {
            App.Log.Warning($"[AvatarVisual] {fault}");
            return;
        }
        player!.Play(item.itemClip!);
        player.Queue(item.itemIdleClip!);
    }
}
