namespace Nuvra.Client.Social;

/// <summary>Offers our own postcards first, and then all photos of the player.</summary>
public class ChoosePostcardPopup : MailChooser
{
    public delegate void OnPostcardChosen(string imageType, string imageGUID);

    [Field] private Template m_defaultMailImagePrefab = null!;
    [Bind] private Label m_choosePostcardLabel = null!;
    [Bind] private SceneObject m_loadingRotator = null!;

    private AsyncRequest<Photo[]>? m_serverRequest;

    public event OnPostcardChosen? OnPostcardChosenEvent;

    public override void OnInit() => HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_MAIL_CHOOSE_POSTCARD"), ref m_choosePostcardLabel);

    public override void OnShow()
    {
        m_serverRequest = PhotosManager.instance?.GetPhotosForUser(Player.instance?.avatar?.guid ?? "");
        m_loadingRotator.Active = true;
    }

    protected override void OnFrameStep()
    {
        if (m_serverRequest is not { isComplete: true } request)
            return;
        m_serverRequest = null;
        m_loadingRotator.Active = false;
        if (request.result != null)
            CreatePages(request.result);
    }

    private void CreatePages(Photo[] photos)
    {
        var first = CreateTile(0);
        var presets = first.PresetCount;
        for (var i = 0; i < presets + photos.Length; i++)
        {
            var tile = i == 0 ? first : CreateTile(i);
            if (i < presets)
                tile.SetPreset(i + 1);
            else
                tile.SetPhoto(photos[i - presets]);
        }
        m_pages.Show(0, atOnce: true);
    }

    private DefaultMailImage CreateTile(int number)
    {
        var tile = m_defaultMailImagePrefab.Make(Stage, Object).Require<DefaultMailImage>();
        m_pages.Add(tile.Object, number);
        tile.PostcardClickedEvent += OnPostcardClicked;
        return tile;
    }

    private void OnPostcardClicked(string imageType, string imageGUID)
    {
        SoundEffectManager.Instance?.Play("mail-buttons");
        OnPostcardChosenEvent?.Invoke(imageType, imageGUID);
    }
}

/// <summary>A postcard to choose.</summary>
public class DefaultMailImage : Component, IPageItem
{
    public delegate void PostcardClicked(string imageType, string imageGUID);

    /// <summary>Postcard 1 first.</summary>
    [Field] private List<Texture> m_presetThumbs = [];
    [Field] private Texture m_defaultImage = null!;
    [Bind] private PictureWidget m_image = null!;
    [Bind] private SceneObject m_rotatingLoader = null!;

    private string m_imageType = "";
    private string m_imageGUID = "";
    private Photo? m_photo;

    public event PostcardClicked? PostcardClickedEvent;

    public int PresetCount => m_presetThumbs.Count;

    /// <param name="number">From 1, as letters name it.</param>
    public void SetPreset(int number)
    {
        Identify(MailMessageManager.DEFAULT_IMAGE_TYPE, $"{number}");
        m_image.Texture = m_presetThumbs[number - 1];
        m_rotatingLoader.Active = false;
    }

    public void SetPhoto(Photo photo)
    {
        Identify(MailMessageManager.CUSTOMIZED_IMAGE, photo.guid);
        m_photo = photo;
        m_image.Texture = m_defaultImage;
    }

    public void LoadPicture() => m_photo?.LoadThumbnail();

    public void UnloadPicture()
    {
        if (m_photo == null)
            return;
        m_photo.UnloadThumbnail();
        m_image.Texture = m_defaultImage;
    }

    protected override void OnCreated() => Object.Require<Button>().Clicked.Add(() => PostcardClickedEvent?.Invoke(m_imageType, m_imageGUID));

    protected override void OnDestroyed() => m_photo?.UnloadThumbnail();

    protected override void OnFrameStep()
    {
        if (m_photo == null)
            return;
        m_rotatingLoader.Active = m_photo.thumbnailState is Photo.LoadState.Loading;
        m_image.Texture = m_photo.thumbnail ?? m_defaultImage;
    }

    private void Identify(string imageType, string imageGUID)
    {
        (m_imageType, m_imageGUID) = (imageType, imageGUID);
        Object.Name = $"Thumb_{imageGUID}";
    }
}
