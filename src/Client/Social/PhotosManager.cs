namespace Nuvra.Client.Social;

/// <summary>Sends and deletes the player's photos, fetches everybody's, and says when the album is nearly full.</summary>
public class PhotosManager : ManagerBase<PhotosManager>
{
    public enum LimitState
    {
        Normal = 0,
        FirstWarning = 1,
        SecondWarning = 2,
        Full = 3,
    }

    public delegate void PhotoUploaded();
    public delegate void PhotoUploadFailed();

    private const int THUMBNAIL_WIDTH = 240;
    private const int THUMBNAIL_HEIGHT = 150;
    private const float COMPRESSION_QUALITY = 0.5f;

    private int m_photosCount;
    private int m_maximumPhotoLimit;
    private float m_firstWarningThreshold;
    private float m_secondWarningThreshold;
    private AsyncRequest<Photo[]>? m_photosRequest;

    public static event PhotoUploaded? OnPhotoUploaded;
    public static event PhotoUploadFailed? OnPhotoUploadFailed;

    public LimitState limitState => GetLimitState(m_photosCount, m_maximumPhotoLimit, m_firstWarningThreshold, m_secondWarningThreshold);

    /// <summary>The first warning comes at one number of photos only, the second one stays.</summary>
    public static LimitState GetLimitState(int count, int limit, float first, float second)
    {
        var part = (float)count / limit;
        return part < first ? LimitState.Normal
            : part == first ? LimitState.FirstWarning
            : part > first && part < second ? LimitState.Normal
            : count >= limit ? LimitState.Full
            : LimitState.SecondWarning;
    }

    protected override void OnInit()
    {
        if (Player.instance is not { } player)
        {
            SetReady();
            return;
        }
        player.OnAvatarReady = OnAvatarReady;
        if (player.avatar != null)
            OnAvatarReady(player.avatar);
    }

    private void OnAvatarReady(PlayerAvatar avatar)
    {
        m_maximumPhotoLimit = Config.Instance?.GetValue("photo_limit_max", int.MaxValue) ?? int.MaxValue;
        m_firstWarningThreshold = Config.Instance?.GetValue("photo_limit_percent_limit_1st", 1f) ?? 1;
        m_secondWarningThreshold = Config.Instance?.GetValue("photo_limit_percent_limit_2nd", 1f) ?? 1;
        m_photosRequest = GetPhotosForUser(avatar.guid);
    }

    protected override void OnFrameStep()
    {
        if (m_photosRequest is not { isComplete: true } request)
            return;
        if (request.state == AsyncState.Error)
            App.Log.Warning("[PhotosManager] Could not load user photos.");
        OnPhotoCountReceived(request.result?.Length ?? 0);
    }

    public void OnPhotoCountReceived(int count)
    {
        m_photosCount = count;
        m_photosRequest = null;
        SetReady();
    }

    /// <param name="picture">What was photographed.</param>
    /// <param name="locationName">Where, as the album tells it.</param>
    /// <param name="zoneGroup">The city of that.</param>
    /// <param name="onSent">Hears of this very photo whether it arrived.</param>
    public void UploadPhoto(Picture picture, string locationName, string zoneGroup, Action<bool>? onSent = null)
    {
        var bytes = ScreenshotController.GetBytes(picture, picture.Width, picture.Height, lossy: true, COMPRESSION_QUALITY);
        var thumbnail = ScreenshotController.GetBytes(picture, THUMBNAIL_WIDTH, THUMBNAIL_HEIGHT, lossy: true, COMPRESSION_QUALITY);
        var script = new PhotoModel { location = locationName, zoneGroup = zoneGroup }.WriteScriptData();
        PhotoAPI.UploadPhotoBinary(bytes, thumbnail, PhotoModel.PictureType.Photo, script, success =>
        {
            m_photosCount += success ? 1 : 0;
            onSent?.Invoke(success);
            if (success)
                OnPhotoUploaded?.Invoke();
            else
                OnPhotoUploadFailed?.Invoke();
        });
    }

    /// <summary>Deletes one of the player's own.</summary>
    public void Delete(Photo photo)
    {
        if (photo.data.owner != Player.instance?.avatar?.guid)
            return;
        photo.UnloadPicture();
        photo.UnloadThumbnail();
        PhotoAPI.Delete(photo.guid, success => m_photosCount -= success ? 1 : 0);
    }

    public AsyncRequest<Photo> GetPhoto(string photoGuid)
    {
        var request = new AsyncRequest<Photo> { state = AsyncState.Running };
        PhotoAPI.GetPhoto(photoGuid, (success, model) => End(request, success, success ? new Photo(model!) : null));
        return request;
    }

    /// <summary>All photos of an avatar, in the server's order.</summary>
    public AsyncRequest<Photo[]> GetPhotosForUser(string userGuid)
    {
        var request = new AsyncRequest<Photo[]> { state = AsyncState.Running };
        PhotoAPI.GetPhotosForUser(userGuid, (success, models) => End(request, success, success ? [.. models!.Select(static model => new Photo(model))] : null));
        return request;
    }

    private static void End<T>(AsyncRequest<T> request, bool success, T? result) where T : class
    {
        if (success)
            request.Resolve(result);
        else
            request.Reject(null);
    }

    public void CheckLimitPopupConditions()
    {
        if (limitState != LimitState.Normal)
            ShowPhotoLimitPopup(limitState switch
            {
                LimitState.FirstWarning => "MAX_PHOTOS_1ST_WARNING",
                LimitState.SecondWarning => "MAX_PHOTOS_2ND_WARNING",
                _ => "MAX_PHOTOS_LIMIT",
            });
    }

    public static void ShowPhotoLimitPopup(string message) => PopupManager.Instance?.Show("OkNotificationPopup", null, message, false);
}
