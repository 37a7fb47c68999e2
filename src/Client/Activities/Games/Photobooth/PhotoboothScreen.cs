using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Photobooth;

/// <summary>All that one can do in the booth: what goes into the picture, and the photo itself.</summary>
public class PhotoboothScreen : MenuScreen
{
    public enum Page
    {
        None = 0,
        Backgrounds = 1,
        Decorations = 2,
        Poses = 3,
        Stickers = 4,
        Effects = 5,
    }

    private readonly Dictionary<Page, SceneObject> m_contentPages = [];
    [Bind] private SceneObject m_backgroundSelection = null!;
    [Bind] private SceneObject m_decorationSelection = null!;
    [Bind] private SceneObject m_stickerSelection = null!;
    [Bind] private SceneObject m_loadingOverlay = null!;
    [Bind] private SceneObject m_backButton = null!;
    [Bind] private SceneObject m_avatarControls = null!;
    [Bind] private Slider m_avatarPosition = null!;
    [Bind] private Slider m_avatarRotation = null!;
    [Bind] private ScrollView m_stickersList = null!;
    [Bind] private Grid m_stickerPagesGrid = null!;
    [Bind] private Label m_photoButtonPriceLabel = null!;
    [Bind] private Button m_photoButton = null!;
    [Bind] private SpriteWidget m_backgroundsBackground = null!;
    [Bind] private SpriteWidget m_decorationsBackground = null!;
    [Bind] private SpriteWidget m_stickersBackground = null!;
    [Bind("Underlay")] private SceneObject m_underlay = null!;
    [Field] private Template m_pagePrefab = null!;
    [Field] private Template m_stickerPrefab = null!;
    private PhotoboothActivity m_activity = null!;
    private Page m_currentPage;

    private static bool isAlbumFull => PhotosManager.instance is { limitState: PhotosManager.LimitState.Full };

    protected override void OnInit()
    {
        m_activity = (PhotoboothActivity)ActivityBase.current!;
        m_contentPages[Page.Backgrounds] = m_backgroundSelection;
        m_contentPages[Page.Decorations] = m_decorationSelection;
        m_contentPages[Page.Stickers] = m_stickerSelection;
        m_avatarPosition.Changed.Replace(() => m_activity.SetAvatarPosition(0.5f - m_avatarPosition.Value));
        m_avatarRotation.Changed.Replace(() => m_activity.SetAvatarRotation(m_avatarRotation.Value - 0.5f));
    }

    protected override void OnShow(string? param, string? guid)
    {
        var config = m_activity.photoBoothConfig;
        m_photoButtonPriceLabel.Text = config.PhotoPrice.ToString(CultureInfo.InvariantCulture);
        m_backgroundsBackground.Color = config.BackgroundsBackgroundColor;
        m_decorationsBackground.Color = config.DecorationsBackgroundColor;
        m_stickersBackground.Color = config.StickersBackgroundColor;
        foreach (var sprite in m_underlay.GetAll<SpriteWidget>(withInactive: true))
            sprite.Color = config.UnderlayColor;
        m_photoButton.Enabled = !isAlbumFull;
        HideLoader();
        ShowPage(Page.None);
    }

    public void HideLoader() => m_loadingOverlay.Active = false;

    public void DisablePhotoButton() => m_photoButton.Enabled = false;

    public void ShowPage(Page page)
    {
        foreach (var (kind, content) in m_contentPages)
            content.Active = kind == page;
        m_backButton.Active = m_contentPages.ContainsKey(page);
        m_avatarControls.Active = page == Page.Poses;
        if (page == Page.Stickers)
            CreateStickers();
        m_currentPage = page;
    }

    private void TogglePage(Page page) => ShowPage(m_currentPage == page ? Page.None : page);

    // ---- Buttons

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton":
                m_activity.Exit();
                break;
            case "BackButton":
                ShowPage(Page.None);
                break;
            case "PhotoButton":
                AskForPhoto();
                break;
            // The second click would close the page that the first one opened.
            case "ChooseBackgroundButton" or "ChooseDecorationButton" or "ChooseStickersButton" when Stage.Interface.IsSecondClick:
                break;
            case "ChooseBackgroundButton":
                TogglePage(Page.Backgrounds);
                break;
            case "ChooseDecorationButton":
                TogglePage(Page.Decorations);
                break;
            case "ChooseStickersButton":
                TogglePage(Page.Stickers);
                break;
            case "ChoosePoseButton":
                ShowPage(Page.Poses);
                m_activity.TogglePose();
                break;
            case "CameraEffectsButton":
                ShowPage(Page.Effects);
                m_activity.ToggleCameraEffect();
                break;
            case "ResetButton":
                ShowPage(Page.None);
                m_activity.ResetPhotobooth();
                break;
            default:
                Choose(name.Trim(), Stage.Interface.Sender!.Object);
                ShowPage(Page.None);
                break;
        }
    }

    private void Choose(string name, SceneObject chosen)
    {
        if (name.Contains("decoration", StringComparison.OrdinalIgnoreCase))
            m_activity.SpawnDecoration(chosen.GetAll<PictureWidget>()[0]);
        else if (name.Contains("backgroundtexture", StringComparison.OrdinalIgnoreCase))
            m_activity.SetBackground(chosen.GetAll<PictureWidget>()[0].Texture);
        else if (name.Contains("emoticon", StringComparison.OrdinalIgnoreCase))
            m_activity.SpawnSticker(chosen.GetAll<SpriteWidget>()[^1]);
    }

    private void AskForPhoto()
    {
        var price = m_activity.photoBoothConfig.PhotoPrice;
        if (isAlbumFull)
            PhotosManager.instance!.CheckLimitPopupConditions();
        else if (price > 0 && Player.instance?.avatar?.data?.HasCurrency("coins", price) != true)
            PopupManager.Instance?.Show("OkNotificationPopup", null, "OK_NOTIFICATION_POPUP__MESSAGE_NOT_ENOUGH_MONEY_FOR_PHOTOBOOTH_PICTURE_LABEL", false);
        else
            PopupManager.Instance?.Show("OkCancelPopup", OnAnswered, $"OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_ARE_YOU_SURE_YOU_WANT_TO_TAKE_A_PHOTOBOOTH_PICTURE_TEMPLATE_LABEL|{price}", false);
    }

    private void OnAnswered(bool canceled, string[]? param)
    {
        if (canceled)
            App.Log.Info("Cancelled");
        else if (m_activity is { Destroyed: false, state: PhotoboothActivity.State.Idle })
        {
            m_loadingOverlay.Active = true;
            m_activity.TakePhoto();
        }
    }

    // ---- Stickers

    /// <summary>Those that the player owns, on pages of their own.</summary>
    private void CreateStickers()
    {
        var pages = m_stickerPagesGrid.Object;
        pages.DestroyChildren();
        var perPage = m_activity.photoBoothConfig.StickersPerPage;
        var stickers = Player.instance?.avatar?.data?.inventory.emoticons ?? [];
        Grid? page = null;
        for (var i = 0; i < stickers.Length; i++)
        {
            if (page == null || perPage > 0 && i % perPage == 0)
            {
                var made = m_pagePrefab.Make(Stage, pages);
                made.Name = $"Sticker Page {pages.Children.Count}";
                made.LocalScale = Vector3.One;
                page = made.Require<Grid>();
            }
            AddSticker(stickers[i], page.Object);
        }
        foreach (var made in pages.Children)
            made.Require<Grid>().Arrange();
        m_stickerPagesGrid.Arrange();
        m_stickersList.ToStart();
    }

    private void AddSticker(string id, SceneObject page)
    {
        var made = m_stickerPrefab.Make(Stage, page);
        made.Name = id;
        var sprite = made.GetAll<SpriteWidget>()[^1];
        (sprite.Atlas, sprite.Name) = (EmoticonManager.instance?.pictures, id);
        RegisterButton(made.Require<Button>());
    }
}
