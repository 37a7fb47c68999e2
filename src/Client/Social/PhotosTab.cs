namespace Nuvra.Client.Social;

/// <summary>An album: small photos on pages, and one at a time whole. Only what one sees is fetched.</summary>
public class PhotosTab : LuggageTabAbstract
{
    public enum State
    {
        Multiple = 0,
        Single = 1,
        Destroying = 2,
        Creating = 3,
        Created = 4,
    }

    private const int NUMBER_OF_PHOTOS_PER_PAGE = 12;

    /// <summary>In the order of the album, of which they are the beginning while it is being laid out.</summary>
    private readonly List<UIPhotoElement> m_photoElements = [];
    [Bind] private SceneObject m_multiple = null!;
    [Bind] private SceneObject m_single = null!;
    [Bind] private SceneObject m_albumLoader = null!;
    [Bind] private SceneObject m_emptyAlbum = null!;
    [Bind] private Label m_emptyLabel = null!;
    [Bind] private SceneObject m_takePhotoButton = null!;
    [Bind("PagesGrid")] private PageStrip m_pages = null!;
    [Bind] private Label m_photoCountLabel = null!;
    [Bind] private PictureWidget m_photoBig = null!;
    [Bind("PhotoBigLoader")] private RotatingLoader m_photoBigLoader = null!;
    [Bind] private Label m_photoNameLabel = null!;
    [Bind] private Label m_photoCityNameLabel = null!;
    [Bind] private SceneObject m_left = null!;
    [Bind] private SceneObject m_right = null!;
    [Bind] private SceneObject m_delete = null!;
    private State m_state = State.Created;
    private string m_avatarGUID = "";
    private AsyncRequest<Photo[]>? m_photosRequest;
    private Photo[] m_photos = [];
    private int m_currentPhotoIndex;
    private UIPhotoElement? m_currentFullScreenPicture;

    /// <summary>Is copied for each photo.</summary>
    public Template? PhotoPrefab { get; set; }

    private static string? ownGuid => Player.instance?.avatar?.guid;

    private bool isOwn => m_avatarGUID == ownGuid;

    public override void Init(string? param, CurrentAvatar? avatar)
    {
        RegisterChildButtons();
        m_avatarGUID = avatar?.data?.guid ?? ownGuid ?? "";
        RefreshPhotosData();
        PhotosManager.instance?.CheckLimitPopupConditions();
    }

    /// <summary>Fetches the album anew.</summary>
    public void RefreshPhotosData()
    {
        SetState(State.Destroying);
        SetState(State.Creating);
    }

    /// <summary>Who turned the page needs no pictures of it.</summary>
    protected override void OnDisabled() => DestroyPages();

    private void SetState(State state)
    {
        m_state = state;
        m_multiple.Active = state == State.Multiple;
        m_single.Active = state == State.Single;
        m_albumLoader.Active = state == State.Creating;
        switch (state)
        {
            case State.Multiple:
                ClosePicture();
                m_pages.Show(m_pages.current, atOnce: true);
                break;
            case State.Single:
                var (back, on) = ReadingDirection.Sign > 0 ? (m_left, m_right) : (m_right, m_left);
                back.Active = m_currentPhotoIndex > 0;
                on.Active = m_currentPhotoIndex < m_photos.Length - 1;
                m_photoNameLabel.Text = m_currentFullScreenPicture!.name;
                m_photoCityNameLabel.Text = HebrewInput.HebrewFix(m_currentFullScreenPicture.Data.data.location ?? "");
                ShowBigLoader(true);
                break;
            case State.Destroying:
                DestroyPages();
                break;
            case State.Creating:
                m_delete.Active = isOwn;
                m_photosRequest = PhotosManager.instance?.GetPhotosForUser(m_avatarGUID);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_photosRequest is { isComplete: true } request && PhotoPrefab != null)
        {
            m_photosRequest = null;
            CreateAlbum(request.result);
        }
        else if (m_photoElements.Count < m_photos.Length)
            AddPage();
        if (m_photoBigLoader.Object.Active && m_currentFullScreenPicture is { Data: { pictureState: Photo.LoadState.Loaded or Photo.LoadState.Failed } photo })
        {
            ShowBigLoader(false);
            m_photoBig.Texture = photo.picture;
            m_photoBig.Object.Active = photo.picture != null;
        }
    }

    // ---- The album

    private void CreateAlbum(Photo[]? photos)
    {
        m_photos = photos ?? [];
        m_pages.Reserve(m_photos.Length);
        AddPage();
        SetState(State.Created);
        SetState(State.Multiple);
        ShowCount();
        m_emptyAlbum.Active = m_photos.Length == 0;
        m_takePhotoButton.Active = isOwn && photos != null;
        StringManager.SetText(m_emptyLabel, photos == null ? "SCREEN_LUGGAGE__ALBUM_UNKNOWN" : isOwn ? "SCREEN_LUGGAGE__OWN_ALBUM_EMPTY" : "SCREEN_LUGGAGE__ALBUM_EMPTY");
    }

    /// <summary>One in each frame, lest a large album keep its owner waiting.</summary>
    private void AddPage()
    {
        var end = Math.Min(m_photoElements.Count + NUMBER_OF_PHOTOS_PER_PAGE, m_photos.Length);
        var page = m_photoElements.Count / NUMBER_OF_PHOTOS_PER_PAGE;
        while (m_photoElements.Count < end)
        {
            var number = m_photoElements.Count;
            var made = PhotoPrefab!.Make(Stage, m_pages.Object);
            var element = made.Require<UIPhotoElement>();
            element.Init(m_photos[number], number + 1);
            made.Require<Button>().Clicked.Add(OnButtonClick);
            m_pages.Add(made, number);
            m_photoElements.Add(element);
        }
        // Somebody may be there already.
        if (m_state == State.Multiple && page == m_pages.current)
            m_pages.Show(page);
    }

    private void DestroyPages()
    {
        ClosePicture();
        m_photosRequest = null;
        m_photos = [];
        m_photoElements.Clear();
        m_pages.Clear();
        m_emptyAlbum.Active = false;
        ShowCount();
    }

    private void ShowCount() => m_photoCountLabel.Text = StringManager.Format("SCREEN_LUGGAGE__PHOTO_LABEL", m_photos.Length);

    // ---- One photo

    private void OpenPicture(UIPhotoElement element)
    {
        App.Log.Info($"Photo clicked: {element.guid}");
        ClosePicture();
        m_currentFullScreenPicture = element;
        element.Data.LoadPicture();
        m_currentPhotoIndex = m_photoElements.IndexOf(element);
        SetState(State.Single);
    }

    private void ClosePicture()
    {
        m_photoBig.Texture = null;
        m_photoBig.Object.Active = false;
        m_currentFullScreenPicture?.Data.UnloadPicture();
        m_currentFullScreenPicture = null;
    }

    private void ShowBigLoader(bool isOn)
    {
        m_photoBigLoader.Object.Active = isOn;
        m_photoBigLoader.Init(1, isOn);
    }

    // ---- Buttons

    public override void OnButtonClick()
    {
        if (Stage.Interface.Sender?.Object is not { } clicked)
            return;
        if (clicked.Get<UIPhotoElement>() is { } element)
            OpenPicture(element);
        else if (clicked.Name is "Left" or "Right")
            Turn(clicked.Name == "Left" ? -1 : 1);
        else if (clicked.Name == "PhotoBackButton")
            SetState(State.Multiple);
        else if (clicked.Name == "TakePhotoButton")
            MenuManager.Instance?.SetScreen("SelfieCamScreen", true);
        else if (clicked.Name == "Share" && m_currentFullScreenPicture != null)
            MenuManager.Instance?.SetScreen("MailScreen", $"LuggageScreenPhotosTab:{m_currentFullScreenPicture.guid}", false, null);
        else if (clicked.Name == "Delete" && m_currentFullScreenPicture != null && isOwn)
            AskBeforeDeleting(m_currentFullScreenPicture.Data);
    }

    private void Turn(int way)
    {
        SoundEffectManager.Instance?.Play("Menu Move left Or Right");
        if (m_state != State.Single)
        {
            m_pages.Turn(way);
            return;
        }
        var next = (m_currentPhotoIndex + ReadingDirection.Sign * way + m_photos.Length) % m_photos.Length;
        while (m_photoElements.Count <= next)
            AddPage();
        OpenPicture(m_photoElements[next]);
    }

    private void AskBeforeDeleting(Photo photo) => PopupManager.Instance?.Show(
        "OkCancelPopup",
        (canceled, _) =>
        {
            if (canceled)
                return;
            PhotosManager.instance?.Delete(photo);
            if (Running)
                RefreshPhotosData();
        },
        "OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_ARE_YOU_SURE_YOU_WANT_TO_DELETE_PHOTO", false);
}
