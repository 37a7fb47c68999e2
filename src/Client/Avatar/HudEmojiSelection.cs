using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>The bar of stickers: those that the player chose from the album, in the order in which they were earned.</summary>
public class HudEmojiSelection : SlidingBar
{
    private Grid? m_iconsGrid;
    private Button? m_albumButton;
    private Action<string>? m_onEmoticonClicked;
    private AssetRequest? m_entryRequest;
    private Template? m_entry;

    protected override float VisibleHeight => 95;

    protected override float HiddenHeight => -45;

    public void Init(Action<string> onEmoticonClicked)
    {
        Init("EmojiScrollList", "EmojiScrollLeft", "EmojiScrollRight", "EmojiScrollList");
        Binding.BindComponent(this, ref m_iconsGrid, "AnimationIconsGrid");
        Binding.BindComponent(this, ref m_albumButton, "EmojiAlbumButton");
        m_albumButton!.Clicked.Add(OpenEmojiAlbum);
        m_onEmoticonClicked = onEmoticonClicked;
    }

    protected override void OnEnabled() => AvatarModel.OnEmoticonAdded += OnEmoticonAdded;

    protected override void OnDisabled() => AvatarModel.OnEmoticonAdded -= OnEmoticonAdded;

    protected override void OnFrameStep()
    {
        base.OnFrameStep();
        // Not before their pictures are there: each entry takes its own when it is made.
        if (m_entryRequest == null && EmoticonManager.instance is { pictures: not null })
            m_entryRequest = PackageManager.instance!.GetAsset(EmoticonManager.AssetId("UIEmoticon"), found =>
            {
                m_entry = found as Template;
                if (this.Exists())
                    UpdateList();
            });
    }

    /// <summary>Some are earned in the world, without another screen from which the player would come back.</summary>
    private void OnEmoticonAdded(string? avatar, string name) => UpdateList();

    /// <summary>Shows what is in the player's bar now.</summary>
    public void UpdateList()
    {
        m_iconsGrid!.Object.DestroyChildren();
        CreateEmojiList();
        m_iconsGrid.ArrangeLater();
    }

    private void CreateEmojiList()
    {
        if (m_entry == null || Player.instance?.avatar?.data is not { } avatar)
            return;
        var grid = m_iconsGrid!.Object;
        var stickers = Array.FindAll(avatar.inventory.emoticons, avatar.SelectedEmoticon);
        foreach (var name in stickers)
        {
            var entry = m_entry.Make(Stage, grid);
            entry.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
            entry.Name = name;
            entry.Require<UIStickerElement>().Init(name);
            entry.Require<Button>().Clicked.Add(() => m_onEmoticonClicked!(name));
        }
        // Only a list that is longer than its window can go in a circle without a gap.
        var size = m_iconsGrid.Cell.X;
        if (stickers.Length * size > grid.GetAbove<ScrollView>()!.Size.X + size)
            grid.GetOrAdd<EndlessList>().ItemSize = size;
        else if (grid.Get<EndlessList>() is { } circle)
            grid.Remove(circle);
    }

    private static void OpenEmojiAlbum()
    {
        SoundEffectManager.Instance?.Play("Passport Menu open");
        Player.instance?.avatar?.Stop();
        MenuManager.Instance?.SetScreen("LuggageScreen", "Stickers", false, null);
    }
}
