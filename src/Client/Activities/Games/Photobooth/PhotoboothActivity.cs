using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Photobooth;

/// <summary>The player's figure poses before a picture, with whatever one likes around it; a photo of that costs coins.</summary>
public class PhotoboothActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Initializing = 1,
        Loading = 2,
        InitReadyAvatar = 3,
        ActivityReady = 4,
        Idle = 5,
        Exit = 6,
        TakingPhoto = 7,
        AfterPhoto = 8,
    }

    private const string COINS = "coins";
    private static readonly Vector2 STICKER_SIZE = new(200);

    [Bind("3DCamera")] private Camera m_3DCamera = null!;
    [Bind] private SceneObject m_avatarContainer = null!;
    [Bind] private SceneObject m_decorationsContainer = null!;
    [Bind] private SceneObject m_stickersContainer = null!;
    [Bind("FrameBackground")] private PictureWidget m_background = null!;
    [Bind] private PhotoboothScreen m_photoboothScreen = null!;
    private readonly List<CameraEffect> m_cameraEffects = [];
    private State m_state;
    private RemotePaperdollAvatar? m_avatar;
    private Texture? m_defaultTexture;

    /// <summary>-1 for none.</summary>
    private int m_cameraEffectIndex = -1;
    private int m_avatarPoseIndex;
    private int m_decorationDepth;
    private int m_spriteDepth;
    private int m_photosSuccesfullyTaken;

    public PhotoBoothConfig photoBoothConfig { get; private set; } = new(null);

    public State state => m_state;

    protected override string reportName => "photobooth";

    protected override void Init(XDocument config)
    {
        photoBoothConfig = new PhotoBoothConfig(config.Root);
        m_state = State.Initializing;
        m_menuManager!.SetScreen("PhotoboothScreen");
        m_avatarPoseIndex = Stage.Random.Range(0, photoBoothConfig.AvatarPoses.Length);
        m_cameraEffects.AddRange(m_3DCamera.Object.GetAll<CameraEffect>());
        m_defaultTexture = m_background.Texture;
        SetState(State.Loading);
    }

    protected override void ReportAnalyticsActivityComplete(bool aborted) =>
        Report($"{reportName}_activity_end", new() { ["activity_id"] = definition.id, ["pictures_taken_count"] = m_photosSuccesfullyTaken });

    // ---- States

    private void SetState(State state)
    {
        m_state = state;
        switch (state)
        {
            case State.Loading when Player.instance?.avatar is { } own:
                m_avatar = RemotePaperdollAvatar.Create(own.guid);
                m_avatar.AttachPaperdoll(m_avatarContainer, m_avatarContainer.Layer);
                break;
            case State.Loading:
                App.Log.Warning("[PhotoboothActivity] Player class not ready");
                break;
            case State.InitReadyAvatar:
                // From now on it does only what it is told.
                m_avatar!.avatarAnimation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
                TogglePose();
                break;
            case State.ActivityReady:
                DispatchLoadingComplete();
                CheckLimit();
                break;
            case State.TakingPhoto:
                Shoot();
                break;
            case State.AfterPhoto:
                m_photoboothScreen.HideLoader();
                TellOutcome();
                DispatchInAppPurchaseMade();
                m_photosSuccesfullyTaken++;
                break;
            case State.Exit:
                DispatchActivityComplete(aborted: true);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Loading when m_avatar is { ready: true, visual: { ready: true } look } && look.Object.Parent == m_avatar.Object:
                SetState(State.InitReadyAvatar);
                break;
            case State.InitReadyAvatar:
                SetState(State.ActivityReady);
                break;
            case State.ActivityReady or State.AfterPhoto:
                SetState(State.Idle);
                break;
        }
        if (Stage.Input.WentDown(Key.R))
            Reset();
    }

    public void TakePhoto() => SetState(State.TakingPhoto);

    public void Exit() => SetState(State.Exit);

    // ---- The photo

    private void Shoot()
    {
        PlaySound("picture-feedback");
        PlaySound("Menu-nuvracam-cam-click");
        var picture = ScreenshotController.TakeScreenshot(m_3DCamera, photoBoothConfig.ScreenShotWidth, photoBoothConfig.ScreenShotHeight);
        var (payer, price) = (Player.instance?.avatar?.data, photoBoothConfig.PhotoPrice);
        payer?.SubtractCurrency(COINS, price);
        PhotosManager.instance!.UploadPhoto(picture, photoBoothConfig.LocationName, photoBoothConfig.ZoneGroup, success =>
        {
            if (!success)
            {
                App.Log.Warning("[PhotosobothActivty] Photo upload failed.");
                payer?.AddCurrency(COINS, price);
            }
            // The photo is there for good, so the price must be, too; and a price that came back may have been saved as paid.
            if (price > 0)
                Player.instance?.Save();
            // The player may have left long ago.
            if (Destroyed || m_state != State.TakingPhoto)
                return;
            m_photoboothScreen.HideLoader();
            SetState(success ? State.AfterPhoto : State.Idle);
        });
    }

    private void TellOutcome()
    {
        if (PhotosManager.instance!.limitState is PhotosManager.LimitState.FirstWarning or PhotosManager.LimitState.SecondWarning)
            PhotosManager.ShowPhotoLimitPopup("MAX_PHOTOS_WARNING_PHOTOBOOTH");
        else if (!CheckLimit())
            PopupManager.Instance?.Show("OkNotificationPopup", null, "OK_NOTIFICATION_POPUP__MESSAGE_PHOTO_SAVED_SUCCESSFULLY_PHOTOBOOTH_LABEL", false);
    }

    /// <summary>Says so if there is no room for another photo.</summary>
    private bool CheckLimit()
    {
        if (PhotosManager.instance is not { limitState: PhotosManager.LimitState.Full } photos)
            return false;
        photos.CheckLimitPopupConditions();
        m_photoboothScreen.DisablePhotoButton();
        return true;
    }

    // ---- What is in it

    public void ResetPhotobooth() => Reset();

    protected override void Reset()
    {
        m_background.Texture = m_defaultTexture;
        m_decorationsContainer.DestroyChildren();
        m_stickersContainer.DestroyChildren();
        SetCameraEffect(-1);
        m_avatarPoseIndex = 0;
        ShowPose();
        SetAvatarPosition(0);
        SetAvatarRotation(0);
    }

    public void SetBackground(Texture? texture) => m_background.Texture = texture;

    public void SpawnDecoration(PictureWidget widget) =>
        Stage.Create($"decoration: {widget.Object.Name}", m_decorationsContainer).Add<PhotoboothDraggableItem>().Init(widget, m_decorationDepth++);

    public void SpawnSticker(SpriteWidget sprite) =>
        Stage.Create($"sticker: {sprite.Name}", m_stickersContainer).Add<PhotoboothDraggableItem>().Init(sprite, STICKER_SIZE, m_spriteDepth++);

    public void TogglePose()
    {
        m_avatarPoseIndex = (m_avatarPoseIndex + 1) % photoBoothConfig.AvatarPoses.Length;
        ShowPose();
    }

    private void ShowPose() => m_avatar?.visual.avatarAnimation?.CrossFade(photoBoothConfig.AvatarPoses[m_avatarPoseIndex]);

    /// <summary>After the last effect comes none.</summary>
    public void ToggleCameraEffect() => SetCameraEffect(m_cameraEffectIndex + 1 < m_cameraEffects.Count ? m_cameraEffectIndex + 1 : -1);

    private void SetCameraEffect(int index)
    {
        m_cameraEffectIndex = index;
        for (var i = 0; i < m_cameraEffects.Count; i++)
            m_cameraEffects[i].Enabled = i == index;
    }

    /// <param name="p">From -0.5 to 0.5.</param>
    public void SetAvatarPosition(float p)
    {
        if (m_avatar != null)
            m_avatar.Object.LocalPosition = new Vector3(photoBoothConfig.HorizontalWidth * p, 0, 0);
    }

    /// <param name="r">From -0.5 to 0.5.</param>
    public void SetAvatarRotation(float r)
    {
        if (m_avatar != null)
            m_avatar.Object.LocalEuler = new Vector3(0, photoBoothConfig.MaximumRotationDegrees * r, 0);
    }
}
