namespace Nuvra.Client.Social;

/// <summary>
/// One photo on the server. Its picture and thumbnail are fetched when somebody wants to show them, and let go by whoever
/// asked for them.
/// </summary>
public class Photo(PhotoModel model)
{
    public enum LoadState
    {
        Unloaded = 0,
        Loading = 1,
        Loaded = 2,
        Failed = 3,
    }

    private const string THUMBNAIL_SUFFIX = "_thumb";

    /// <summary>Pixels along a side. Our cameras take 1280; a small file of somebody else's making could fill the memory.</summary>
    private const int LARGEST = 2048;

    private readonly Side m_picture = new();
    private readonly Side m_thumbnail = new();

    /// <summary>One of its two pictures. Each download knows its own request, so that an old one never ends a new one.</summary>
    private sealed class Side
    {
        private WebRequest? m_request;

        public LoadState State { get; private set; }
        public Texture? Texture { get; private set; }

        public void Load(string address)
        {
            if (State is LoadState.Loading or LoadState.Loaded)
                return;
            State = LoadState.Loading;
            m_request = App.platform.Web.Get(address, answer =>
            {
                // Nobody wants it any more, or it was asked for anew.
                if (m_request != answer)
                    return;
                m_request = null;
                // A page that says what went wrong is no picture either.
                Texture = answer.Succeeded && PictureFile.Read(answer.Bytes, LARGEST) is { } picture ? new Texture(picture.WithMipmaps()) { IsFixed = true } : null;
                State = Texture != null ? LoadState.Loaded : LoadState.Failed;
            });
        }

        public void Unload()
        {
            m_request?.Cancel();
            m_request = null;
            Texture = null;
            State = LoadState.Unloaded;
        }
    }

    public PhotoModel data => model;
    public string guid => model.guid ?? "";
    public Texture? picture => m_picture.Texture;
    public Texture? thumbnail => m_thumbnail.Texture;
    public LoadState pictureState => m_picture.State;
    public LoadState thumbnailState => m_thumbnail.State;

    public void LoadPicture() => m_picture.Load(model.url);

    public void LoadThumbnail() => m_thumbnail.Load(model.url + THUMBNAIL_SUFFIX);

    public void UnloadPicture() => m_picture.Unload();

    public void UnloadThumbnail() => m_thumbnail.Unload();
}
