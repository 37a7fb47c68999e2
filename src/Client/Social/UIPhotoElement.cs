namespace Nuvra.Client.Social;

/// <summary>A small photo on a page of an album.</summary>
public class UIPhotoElement : Component, IPageItem
{
    [Bind] private Label m_label = null!;
    [Bind("Photo")] private PictureWidget m_texture = null!;
    [Bind] private RotatingLoader m_rotatingLoader = null!;
    private bool m_isLoading;

    public Photo Data { get; private set; } = null!;
    public PictureWidget Texture => m_texture;
    public string guid => Data.guid;

    /// <summary>As it is displayed.</summary>
    public string name => Object.Name;

    /// <param name="photo">What to show.</param>
    /// <param name="number">Its place in the album, from 1.</param>
    public void Init(Photo photo, int number)
    {
        Data = photo;
        Object.Name = m_label.Text = StringManager.Format("SCREEN_LUGGAGE__SMALL_PHOTO_LABEL", number);
        Show(null);
        SetLoaderEnabled(false);
    }

    public void LoadThumbnail()
    {
        Data.LoadThumbnail();
        m_isLoading = true;
        SetLoaderEnabled(true);
    }

    public void SetLoaderEnabled(bool isOn)
    {
        m_rotatingLoader.Object.Active = isOn;
        m_rotatingLoader.Init(1, isOn);
    }

    void IPageItem.LoadPicture()
    {
        if (Data.thumbnail == null)
            LoadThumbnail();
    }

    public void UnloadPicture()
    {
        Data.UnloadThumbnail();
        m_isLoading = false;
        Show(null);
    }

    protected override void OnFrameStep()
    {
        if (!m_isLoading || Data.thumbnailState is not (Photo.LoadState.Loaded or Photo.LoadState.Failed))
            return;
        m_isLoading = false;
        SetLoaderEnabled(false);
        Show(Data.thumbnail);
    }

    protected override void OnDestroyed() => Data?.UnloadThumbnail();

    private void Show(Texture? picture)
    {
        m_texture.Texture = picture;
        m_texture.Object.Active = picture != null;
    }
}
