/*
 * Fills one album entry from the sticker's model and from what the album's owner has. Init sets
 * everything that is known at once, including the still picture; for a moving sticker it also asks
 * for the atlas, and OnFrameStep starts the animation when that request completes. EmoticonManager
 * must have its sticker list before Init, or the lookup throws.
 */
using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>A sticker in the album. One that the album's owner does not have yet is only an outline.</summary>
public class EmoticonCatalogItem : Component
{
    private const float FRAMES_PER_SECOND = 15;

    private static readonly Color OWNED_COLOR = Color.White;
    /// <summary>
    /// 17 / 255 is about 0.07 in each channel, nearly black, at full alpha.
    /// </summary>
    private static readonly Color NOT_OWNED_COLOR = new(17 / 255f, 17 / 255f, 17 / 255f, 1);

    private static readonly Dictionary<EmoticonModel.Rarity, string> RARITIES = new()
    {
        [EmoticonModel.Rarity.Common] = "Stickers_guide_common",
        [EmoticonModel.Rarity.Uncommon] = "Stickers_guide_ uncommon",
        [EmoticonModel.Rarity.Rare] = "Stickers_guide_rare",
        [EmoticonModel.Rarity.Legendary] = "Stickers_guide_legendery",
    };

    [Bind] private SpriteWidget m_emoticon = null!;
    [Bind] private Toggle m_selectToggle = null!;
    [Bind] private SpriteWidget m_rarity = null!;
    [Bind] private SceneObject m_shadow = null!;
    [Bind] private SceneObject m_glow = null!;
    private EmoticonModel? m_itemModel;
    private AssetRequest? m_atlasRequest;

    public EmoticonModel? data => m_itemModel;

    public string spriteName => m_emoticon.Name;

    /// <exception cref="InvalidOperationException">There is no such sticker.</exception>
    public void Init(EmoticonCatalogItemModel entry, SceneObject parent, AvatarModel avatarModel, bool isSpecial)
    {
        App.Log.Info($"Initializing bundle: {entry.id} with parent: {parent.Name}");
        Object.SetParent(parent);
        Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        // Throws before m_itemModel is assigned, but the object already hangs under its parent by
        // then.
        m_itemModel = EmoticonManager.instance?.GetEmoticon(entry.value)
            ?? throw new InvalidOperationException($"[EmoticonCatalogItem] Could not find model data for emoticon: {entry.value}");
        var name = m_itemModel.name;
        Object.Name = $"Emoticon: {name}";
        m_emoticon.Atlas = EmoticonManager.instance.pictures;
        m_emoticon.Name = name;

        var isOwned = avatarModel.HasEmoticon(name);
        m_emoticon.Color = isOwned ? OWNED_COLOR : NOT_OWNED_COLOR;
        m_selectToggle.Value = isOwned && avatarModel.SelectedEmoticon(name);
        m_selectToggle.Object.Active = isOwned;
        // The toggle shows the owner's choice to anyone, but takes touches only when the album
        // belongs to the local player, judged by comparing guids.
        m_selectToggle.Object.Require<TouchArea>().Enabled = isOwned && avatarModel.guid == Player.instance?.avatar?.data?.guid;
        m_shadow.Active = isOwned;
        m_glow.Active = isSpecial;
        // A rarity without an entry in RARITIES throws here, so a new rarity needs a line there
        // too.
        m_rarity.Name = RARITIES[m_itemModel.rarity];
        if (m_itemModel.animated)
            m_atlasRequest = PackageManager.instance!.GetAsset(EmoticonManager.AssetId(m_itemModel.spriteName));
    }

    protected override void OnFrameStep()
    {
        // Passes only for a request that exists and is complete; a still sticker never makes one.
        if (m_atlasRequest is not { isComplete: true } request)
            return;
        // Cleared before use so that the answer is handled once, not on each frame step. On
        // failure the still picture stays.
        m_atlasRequest = null;
        if (request.result is Atlas atlas)
        {
            var animation = m_emoticon.Object.GetOrAdd<SpriteAnimation>();
            animation.FramesPerSecond = FRAMES_PER_SECOND;
            animation.Play(atlas);
        }
        else
            App.Log.Warning($"[EmoticonCatalogItem] Failed loading atlas: {request.package}:{request.asset}");
    }
}
