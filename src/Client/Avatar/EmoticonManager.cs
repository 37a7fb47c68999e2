/*
 * Loads the sticker list, the album and the shared assets, then lends out pooled displays. OnInit
 * enters Init, which sends the list and album requests; the next frame step enters Requesting,
 * which asks for the display template and the pictures, and Idle follows when both are complete.
 * The two chains run side by side: SetReady waits for the list and album answers, not for the
 * assets. ShowEmoticon takes an Unused display or makes one, and the display runs itself from
 * there.
 */
namespace Nuvra.Client.Avatar;

/// <summary>Knows all stickers and the album, and shows the stickers that avatars play.</summary>
public class EmoticonManager : ManagerBase<EmoticonManager>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Requesting = 2,
        Idle = 3,
    }

    private const string ALBUM = "emoticons_album";
    private const int ALBUM_REQUESTS = 0;
    private const int LIST_REQUESTS = 1;

    /// <summary>
    /// Holds busy and finished displays alike; a display's own state tells which it is.
    /// </summary>
    private readonly List<Emoticon> m_emoticonsPool = [];
    private string[] m_held = [];
    private Dictionary<string, EmoticonModel>? m_emoticons;
    private Template? m_display;
    private AssetRequest? m_assetRequest;
    private AssetRequest? m_picturesRequest;
    private State m_state;

    /// <summary>None before it has arrived.</summary>
    public EmoticonCatalogModel? EmoticonAlbum { get; private set; }

    /// <summary>All stickers by their names, as they are when they do not move.</summary>
    public Atlas? pictures { get; private set; }

    internal List<Emoticon> emoticonsPool => m_emoticonsPool;

    /// <summary>
    /// Indexed by ALBUM_REQUESTS and LIST_REQUESTS. The counters go up before each request and are
    /// compared with these after a failure, so 3 allows three repeats, four requests in all.
    /// </summary>
    protected override int[] getMaximumRequestAttempts => [3, 3];

    /// <summary>Where something lies that belongs to the stickers; a sticker's moving pictures go by its name.</summary>
    public static string AssetId(string asset) => $"emoticons-{Game.instance?.GetLocale(toLowerCase: true)}:{asset}";

    protected override void OnInit() => SetState(State.Init);

    /// <summary>
    /// Null for an unknown name and also while the list has not arrived.
    /// </summary>
    public EmoticonModel? GetEmoticon(string name) => m_emoticons?.GetValueOrDefault(name);

    /// <summary>Lets a sticker rise over an avatar. Nothing shows as long as the pictures are on their way.</summary>
    public void ShowEmoticon(SceneObject transformToFollow, string name)
    {
        if (m_display == null)
            return;
        var display = m_emoticonsPool.Find(static display => display.state == Emoticon.State.Unused);
        if (display == null)
        {
            display = m_display.Make(Stage, Object).Require<Emoticon>();
            m_emoticonsPool.Add(display);
        }
        // Must follow at once for a new display, which is not yet Unused and would otherwise never
        // be given out.
        display.Init(transformToFollow, name);
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Init:
                SetState(State.Requesting);
                break;
            // Both requests were made on entering this state. A failed one still leads to Idle but
            // leaves null: without the template ShowEmoticon does nothing.
            case State.Requesting when m_assetRequest!.isComplete && m_picturesRequest!.isComplete:
                m_display = m_assetRequest.result as Template;
                pictures = m_picturesRequest.result as Atlas;
                SetState(State.Idle);
                break;
            // A lone display is kept for reuse even when finished. From two on, finished ones are
            // destroyed: three with two finished leave one, two both finished leave none.
            case State.Idle when m_emoticonsPool.Count > 1:
                m_emoticonsPool.RemoveAll(static display =>
                {
                    if (display.state != Emoticon.State.Unused)
                        return false;
                    display.Object.Destroy();
                    return true;
                });
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        if (next == State.Init)
        {
            // Both results are cleared before either request goes out, because each answer takes a
            // non-null result of the other as a sign that it has arrived.
            m_emoticons = null;
            EmoticonAlbum = null;
            m_requestCounter = new int[2];
            RequestList();
            RequestAlbum();
        }
        else if (next == State.Requesting)
        {
            // They show in the bar and over heads all the time.
            m_held = PackageManager.instance!.HoldInstead(m_held, [AssetId("stickers")]);
            m_assetRequest = PackageManager.instance!.GetAsset(AssetId("Emoticon"));
            m_picturesRequest = PackageManager.instance!.GetAsset(AssetId("stickers"));
        }
    }

    private void RequestList()
    {
        m_requestCounter[LIST_REQUESTS]++;
        EmoticonAPI.GetEmoticons(OnEmoticonListReceived);
    }

    private void RequestAlbum()
    {
        m_requestCounter[ALBUM_REQUESTS]++;
        EmoticonAPI.GetCatalog(ALBUM, OnCatalogReceived);
    }

    private void OnEmoticonListReceived(bool success, EmoticonModel[]? emoticons)
    {
        m_emoticons = [];
        if (!success)
        {
            App.Log.Error("[EmoticonManager] Error getting emoticons list.");
            // Counts 1 to 3 ask again. The fourth failure falls through, and a null array then
            // counts as empty, so a missing list does not block the game as a missing album does.
            if (m_requestCounter[LIST_REQUESTS] <= getMaximumRequestAttempts[LIST_REQUESTS])
            {
                // Not inside this answer: without a connection it would come at once, again and again.
                Stage.Post(RequestList);
                return;
            }
        }
        // When two stickers share a name, the first is kept and the later one only logged.
        foreach (var emoticon in emoticons ?? [])
            if (!m_emoticons.TryAdd(emoticon.name, emoticon))
                App.Log.Warning($"[EmoticonManager] Emoticon already exists in dictionary: {emoticon.name}");
        // The answers may come in either order; the one that finds the other's result in place
        // reports ready.
        if (EmoticonAlbum != null)
            SetReady();
    }

    private void OnCatalogReceived(bool success, EmoticonCatalogModel? album)
    {
        const string FAULT = "[EmoticonManager] Error getting emoticons album data.";
        if (!success)
        {
            App.Log.Error(FAULT);
            // Three repeats as for the list, but the fourth failure shows the disconnect popup and
            // SetReady is not called from here.
            if (m_requestCounter[ALBUM_REQUESTS] > getMaximumRequestAttempts[ALBUM_REQUESTS])
                PopupManager.Instance?.ShowDisconnectPopup(FAULT);
            else
                Stage.Post(RequestAlbum);
            return;
        }
        EmoticonAlbum = album;
        if (m_emoticons != null)
            SetReady();
    }
}
