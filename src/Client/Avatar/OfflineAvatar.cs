using System.Numerics;
using Side = Nuvra.Client.Data.WearableTypeDataModel.Side;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Avatar;

/// <summary>An avatar that is drawn from what this device knows, without any server.</summary>
public class OfflineAvatar : Component
{
    private readonly Dictionary<AssetRequest, (Slot slot, Side side)> m_assetRequests = [];
    private Dictionary<string, CustomWearableItemModel.CustomItemLayer[]> m_cachedLayers = [];

    public string avatarName { get; private set; } = "";
    public AvatarVisual visual { get; private set; } = null!;
    public AvatarAnimation avatarAnimation { get; private set; } = null!;

    /// <summary>In its first clothes, the same that the server gives to whoever chooses this look.</summary>
    public static OfflineAvatar Create(AvatarModel.Gender gender, int skinTone, string name)
    {
        var avatar = Make(gender, skinTone, name);
        var clothes = $"avatar-model:First_{(gender == AvatarModel.Gender.Female ? "Girl" : "Boy")}_";
        avatar.Dress(new()
        {
            [Slot.Hair] = ($"{clothes}Hair", Side.Both), [Slot.TopBody] = ($"{clothes}TopBody", Side.Both),
            [Slot.LowerBody] = ($"{clothes}LowerBody", Side.Both), [Slot.Shoes] = ($"{clothes}Shoe", Side.Both),
        });
        return avatar;
    }

    private static OfflineAvatar Make(AvatarModel.Gender gender, int skinTone, string name)
    {
        var avatar = App.stage.Create($"OfflineAvatar({gender}/{skinTone})").Add<OfflineAvatar>();
        avatar.avatarName = name;
        (avatar.visual, avatar.avatarAnimation) = AvatarVisual.CreateOffline(avatar.Object, gender, skinTone);
        return avatar;
    }

    /// <summary>As it looked when it was last saved here.</summary>
    public static OfflineAvatar Create(StoredSession session)
    {
        var look = session.appearance;
        var avatar = Make(look.gender, look.skinTone, session.username);
        avatar.m_cachedLayers = look.customItems;
        avatar.Dress(look.items);
        return avatar;
    }

    public static OfflineAvatar Create(OfflineAvatar other)
    {
        var avatar = Make(other.visual.gender, other.visual.skinTone, other.avatarName);
        avatar.m_cachedLayers = other.m_cachedLayers;
        avatar.Dress(StoredAppearance.Of(other.visual).items);
        return avatar;
    }

    /// <summary>Puts on what shows; what lies below it stays away, the plain clothes as well.</summary>
    private void Dress(Dictionary<Slot, (string asset, Side side)> items)
    {
        var covered = items.Keys.SelectMany(AvatarVisual.VISIBILITY_GRAPH.GetAllChildren).ToHashSet();
        foreach (var slot in covered)
            visual.HideItem(slot);
        foreach (var (slot, (asset, side)) in items)
            if (!covered.Contains(slot) && PackageManager.instance?.GetAsset(asset) is { } request)
                m_assetRequests[request] = (slot, side);
        // At once: nobody must flash up in the plain ones while what they wear is in memory.
        TakeClothes();
    }

    protected override void OnFrameStep()
    {
        avatarAnimation.isInCar = visual.IsCarEquipped;
        TakeClothes();
    }

    private void TakeClothes()
    {
        foreach (var (request, (slot, side)) in m_assetRequests)
        {
            var prefab = request.Find<Template>();
            if (prefab == null && !request.isComplete)
                continue;
            m_assetRequests.Remove(request);
            if (prefab != null)
                Wear(slot, side, request, prefab);
        }
    }

    private void Wear(Slot slot, Side side, AssetRequest request, Template prefab)
    {
        var item = new AttachedItem(request.asset, prefab) { asset = request.asset, package = request.package };
        visual.AttachItemVisual(slot, item, side);
        if (item.obj.Count > 0 && m_cachedLayers.TryGetValue(request.asset, out var layers))
            item.obj[0].Add<AttachedCustomItem>().Init(layers);
        foreach (var thing in item.obj)
            thing.SetLayer(Object.Layer);
    }
}

/// <summary>A tile on which one chooses an avatar. The chosen one grows and is glad.</summary>
public class OfflineAvatarWidget : Component
{
    public enum State
    {
        NoAvatar = 0,
        Idle = 1,
        ToSelected = 2,
        Selected = 3,
        ToIdle = 4,
    }

    private const float SELECTED_SCALE = 1.3f;
    private const float SELECT_DURATION = 0.5f;
    private const float DESELECT_DURATION = 0.25f;

    private SceneObject? m_avatarContainer;
    private SpriteWidget? m_glowSprite;
    private SceneObject? m_shadow;
    private Label? m_nameLabel;
    private SceneObject? m_nameTagObject;
    private TouchArea? m_collider;
    private State m_state;
    private float m_timer;

    public OfflineAvatar? avatar { get; private set; }

    protected override void OnCreated()
    {
        Binding.BindGameObject(this, ref m_avatarContainer, "Container");
        Binding.BindComponent(this, ref m_glowSprite, "Glow");
        Binding.BindGameObject(this, ref m_shadow, "Shadow");
        Binding.BindComponent(this, ref m_nameLabel, "Label");
        Binding.BindGameObject(this, ref m_nameTagObject, "NameTag");
        m_collider = Object.GetAll<TouchArea>(withInactive: true).FirstOrDefault();
        m_nameTagObject!.Active = false;
        SetState(State.NoAvatar);
    }

    public void SetAvatar(OfflineAvatar? next)
    {
        ClearAvatar();
        avatar = next;
        if (next == null)
        {
            SetState(State.NoAvatar);
            return;
        }
        next.Object.SetParent(m_avatarContainer, Keep.Nothing);
        next.Object.SetLayer(m_avatarContainer!.Layer);
        m_nameTagObject!.Active = next.avatarName.Length > 0;
        m_nameLabel!.Text = HebrewInput.HebrewFix(next.avatarName);
        SetState(State.Idle);
    }

    public void ClearAvatar()
    {
        if (avatar == null)
            return;
        avatar.Object.Destroy();
        avatar = null;
        m_nameTagObject!.Active = false;
        if (m_state != State.NoAvatar)
            SetState(State.ToIdle);
    }

    public void SetSelected(bool selected, bool immediate)
    {
        if (m_state != State.NoAvatar)
            SetState(selected ? immediate ? State.Selected : State.ToSelected : immediate ? State.Idle : State.ToIdle);
    }

    public void SetClickable(bool state) => m_collider!.Enabled = state;

    public void Dance() => avatar?.avatarAnimation.PlayEmote("Dance1", true);

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        m_shadow!.Active = state != State.NoAvatar;
        m_glowSprite!.Object.Active = state > State.Idle;
        Grow(state is State.Selected or State.ToIdle ? 1 : 0);
        if (state is State.Idle or State.ToIdle)
            avatar?.avatarAnimation.PlayIdle(true);
        else if (state == State.ToSelected)
            avatar?.avatarAnimation.PlayEmote("Joy", true);
    }

    /// <summary>From 0, as large as the others, to 1.</summary>
    private void Grow(float part)
    {
        var scale = 1 + (SELECTED_SCALE - 1) * part;
        Object.LocalScale = new Vector3(scale, scale, 1);
        m_glowSprite!.Color = m_glowSprite.Color with { A = part };
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.ToSelected when m_timer >= SELECT_DURATION:
                SetState(State.Selected);
                break;
            case State.ToSelected:
                Grow(Easing.Apply(0, 1, m_timer, SELECT_DURATION, EasingType.OUT_QUADRATIC));
                break;
            case State.Selected when avatar is { avatarAnimation.isPlaying: false }:
                avatar.avatarAnimation.PlayIdle(true);
                break;
            case State.ToIdle when m_timer >= DESELECT_DURATION:
                SetState(avatar == null ? State.NoAvatar : State.Idle);
                break;
            case State.ToIdle:
                Grow(Easing.Apply(1, 0, m_timer, DESELECT_DURATION, EasingType.OUT_QUADRATIC));
                break;
        }
    }
}
