using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>
/// A camera before the player's own figure: it can be aimed, zoomed and turned round, and sends what it sees to the album.
/// Its part of the window has the shape of a photo, so that both show the same.
/// </summary>
[Order(100)]
public class CameraWidget : Component
{
    /// <summary>1 would be aiming with a finger, which is a mouse here.</summary>
    public enum States
    {
        SelfieIdle = 0,
        SelfieAdjustMouse = 2,
        ZoomChange = 3,
        FlippedView = 4,
        Uploading = 5,
    }

    public delegate void PictureTaken(string zoneName, string zoneGroup);

    private const float CAMERA_MOVEMENT_MAX_SPEED = 100;
    private const float CAMERA_MOVEMENT_SMOOTH_MOUSE = 0.0001f;
    private const float MIN_LOOKAT_HEIGHT = 0.2f;
    private const float MAX_LOOKAT_HEIGHT = 1.9f;
    private const float HORIZONTAL_LOOKAT_RANGE = 1;
    private const float DEFAULT_ZOOM_VALUE = -2;
    private const float FLASH_BLINK_DURATION = 3;
    private const int SCREENSHOT_SIZE_W = 1280;
    private const int SCREENSHOT_SIZE_H = 800;

    /// <summary>Metres from the figure to the middle of what the camera sees once it looks away from it.</summary>
    private const float BEHIND_FIGURE = 3;

    /// <summary>Metres before the figure where others still fit into the picture: nearer to the camera, one head would fill it.</summary>
    private const float ROOM_BEFORE_FIGURE = 0.3f;

    /// <summary>Who stands before the figure, and not so many metres to the side, would hide its face.</summary>
    private const float BESIDE_FIGURE = 0.5f;

    /// <summary>Metres to the nearest face that fits, when the camera looks away from the figure.</summary>
    private const float NEAREST_FACE = 1;

    /// <summary>Speeds are given for so many frames a second.</summary>
    private const float FRAMES = 60;

    private static readonly Vector3 NO_POSITION = Vector3.One;

    [Field] private float m_cameraHeightOffset = 1;
    [Field] private float m_cameraTargetVerticalOffset = 1;

    [Bind] private Camera m_photoCamera = null!;
    [Bind] private Slider m_zoomSlider = null!;
    [Bind("ExitCamera")] private Button m_exitButton = null!;
    [Bind] private Button m_shootButton = null!;
    [Bind] private Button m_flipCamButton = null!;
    [Bind("Thumb")] private Button m_zoomThumb = null!;
    [Bind("LoadingSpinner")] private SpinnerWidget m_spinnerWidget = null!;
    [Bind] private Flash m_flash = null!;
    [Bind("AdjustArea")] private Widget m_adjustArea = null!;
    [Bind("AdjustArea")] private BoxCollider m_adjustCollider = null!;
    private Camera? m_uiCamera;
    private States m_state;
    private Vector3 m_mousePosition = NO_POSITION;
    private Picture? m_resultedPhotoTakenAsTexture;
    private float m_cameraDepthOffset = DEFAULT_ZOOM_VALUE;
    private float m_cameraTargetHorizontalOffset;
    private float m_currentZoomValue;
    private bool m_isFlippedCamera;

    /// <summary>Told with each shot, whether or not the photo arrives.</summary>
    public static event PictureTaken? OnPictureTaken;

    public States state => m_state;

    public Camera GetNewCamera() => m_photoCamera;

    public void Init()
    {
        m_uiCamera = Stage.Cameras.ForLayer(Object.Layer);
        m_zoomSlider.Changed.Add(OnZoomChanged);
        m_zoomSlider.DragFinished.Add(OnZoomFinished);
        m_exitButton.Clicked.Add(static () => MenuManager.Instance?.SetScreen("HUD", true));
        m_shootButton.Clicked.Add(Shoot);
        m_flipCamButton.Clicked.Add(() =>
        {
            // The second click would turn it back.
            if (!Stage.Interface.IsSecondClick)
                FlipCamera();
        });
        m_spinnerWidget.Init(StringManager.Format("SCREEN_SAVING_LABEL"));
        m_spinnerWidget.Stop();
        SetState(States.SelfieIdle);
    }

    public void OnShow()
    {
        m_spinnerWidget.Stop();
        // First the controls: while they are off, the slider goes back to where it was.
        SetState(States.SelfieIdle);
        m_zoomSlider.Value = 0.5f;
        SetState(States.SelfieIdle);
    }

    protected override void OnEnabled()
    {
        PhotosManager.OnPhotoUploaded += OnPhotoUploaded;
        PhotosManager.OnPhotoUploadFailed += OnPhotoUploadFailed;
    }

    protected override void OnDisabled()
    {
        PhotosManager.OnPhotoUploaded -= OnPhotoUploaded;
        PhotosManager.OnPhotoUploadFailed -= OnPhotoUploadFailed;
    }

    /// <summary>Does what the exit button does, unless a photo is on its way.</summary>
    public void Exit() => m_exitButton.Click();

    public void FlipCamera()
    {
        if (!m_isFlippedCamera)
        {
            SetState(States.FlippedView);
            return;
        }
        m_isFlippedCamera = false;
        SetState(States.SelfieIdle);
    }

    private void SetState(States state)
    {
        m_state = state;
        switch (state)
        {
            case States.SelfieIdle:
                m_mousePosition = NO_POSITION;
                if (m_resultedPhotoTakenAsTexture != null)
                    SetControls(true);
                break;
            case States.SelfieAdjustMouse:
                m_mousePosition = new Vector3(Stage.Input.Pointer, 0);
                break;
            case States.Uploading:
                SoundEffectManager.Instance?.Play("take-selfie-picture");
                m_flash.Play(FLASH_BLINK_DURATION);
                m_spinnerWidget.Spin();
                break;
        }
    }

    private void SetControls(bool isOn) => m_zoomThumb.Enabled = m_exitButton.Enabled = m_flipCamButton.Enabled = m_shootButton.Enabled = isOn;

    protected override void OnLateStep()
    {
        switch (m_state)
        {
            // Not what began on a popup or a button.
            case States.SelfieIdle when Stage.Interface.WorldWentDown && IsInAdjustArea(Stage.Input.Pointer):
                SetState(States.SelfieAdjustMouse);
                break;
            case States.SelfieAdjustMouse when Stage.Input.PointerIsDown:
                Aim();
                break;
            case States.SelfieAdjustMouse:
                SetState(States.SelfieIdle);
                break;
            case States.ZoomChange:
                m_cameraDepthOffset = DEFAULT_ZOOM_VALUE + (m_zoomSlider.Value - 0.5f);
                if (!Stage.Input.PointerIsDown)
                    SetState(States.SelfieIdle);
                break;
            case States.FlippedView:
                m_isFlippedCamera = true;
                SetState(States.SelfieIdle);
                break;
        }
        m_adjustCollider.Size = new Vector3(m_adjustArea.Size, 1);
        PlaceCamera();
    }

    /// <summary>The farther the pointer is from where it went down, the quicker the picture follows.</summary>
    private void Aim()
    {
        var way = Vector2.Clamp(Stage.Input.Pointer - new Vector2(m_mousePosition.X, m_mousePosition.Y), new(-CAMERA_MOVEMENT_MAX_SPEED), new(CAMERA_MOVEMENT_MAX_SPEED))
            * CAMERA_MOVEMENT_SMOOTH_MOUSE * FRAMES * App.Clock.Delta;
        m_cameraTargetHorizontalOffset = Math.Clamp(m_cameraTargetHorizontalOffset + way.X, -HORIZONTAL_LOOKAT_RANGE, HORIZONTAL_LOOKAT_RANGE);
        m_cameraTargetVerticalOffset = Math.Clamp(m_cameraTargetVerticalOffset - way.Y, MIN_LOOKAT_HEIGHT, MAX_LOOKAT_HEIGHT);
    }

    private bool IsInAdjustArea(Vector2 place) =>
        m_uiCamera.Exists() && Stage.Physics.Raycast(m_uiCamera.RayThrough(place), out _, float.MaxValue, Layers.Mask(Layers.Selfie));

    private void PlaceCamera()
    {
        if (Player.instance?.avatar is not { } avatar)
            return;
        var middle = avatar.Object.Position - new Vector3(0, 0, m_isFlippedCamera ? BEHIND_FIGURE : 0);
        m_photoCamera.Object.Position = middle + new Vector3(0, m_cameraHeightOffset, -m_cameraDepthOffset);
        m_photoCamera.Object.LookAt(middle + new Vector3(m_cameraTargetHorizontalOffset, m_cameraTargetVerticalOffset, 0));
        LeaveOutOthers(avatar.Object.Position);
    }

    private void LeaveOutOthers(Vector3 figure)
    {
        // Farther back there is room for more friends, not for fewer.
        var nearest = m_isFlippedCamera ? NEAREST_FACE : Math.Min(-m_cameraDepthOffset, -DEFAULT_ZOOM_VALUE) - ROOM_BEFORE_FIGURE;
        foreach (var other in AvatarManager.instance!.others)
        {
            var (way, toFigure) = (other.Object.Position - m_photoCamera.Object.Position, other.Object.Position - figure);
            other.visual.LeaveOut(new Vector2(way.X, way.Z).Length() < nearest || (!m_isFlippedCamera && toFigure.Z > 0 && Math.Abs(toFigure.X) < BESIDE_FIGURE));
        }
    }

    /// <summary>Gives back to the world whom the picture left out.</summary>
    public static void ShowOthers()
    {
        foreach (var other in AvatarManager.instance?.others ?? Enumerable.Empty<PlayerAvatar>())
            other.visual.LeaveOut(false);
    }

    private void OnZoomChanged()
    {
        if (m_zoomThumb.Enabled)
            SetState(States.ZoomChange);
        else
            m_zoomSlider.Value = m_currentZoomValue;
    }

    private void OnZoomFinished()
    {
        if (m_state == States.ZoomChange)
            SetState(States.SelfieIdle);
    }

    private void Shoot()
    {
        if (PhotosManager.instance is not { } photos)
            return;
        if (photos.limitState == PhotosManager.LimitState.Full)
        {
            PhotosManager.ShowPhotoLimitPopup("MAX_PHOTOS_LIMIT_SELFIE");
            return;
        }
        SoundEffectManager.Instance?.Play("Menu-nuvracam-cam-click");
        SetControls(false);
        m_currentZoomValue = m_zoomSlider.Value;
        m_resultedPhotoTakenAsTexture = ScreenshotController.TakeScreenshot(m_photoCamera, SCREENSHOT_SIZE_W, SCREENSHOT_SIZE_H);
        // Before the upload: without a connection that ends at once.
        SetState(States.Uploading);
        var zone = ZoneManager.instance?.data;
        var (name, group) = (zone?.displayName ?? "", zone?.zoneGroup ?? "");
        photos.UploadPhoto(m_resultedPhotoTakenAsTexture, name, group);
        OnPictureTaken?.Invoke(name, group);
    }

    private void OnPhotoUploaded()
    {
        if (m_state != States.Uploading)
            return;
        m_spinnerWidget.Stop();
        if (PhotosManager.instance?.limitState is PhotosManager.LimitState.FirstWarning or PhotosManager.LimitState.SecondWarning)
            PhotosManager.ShowPhotoLimitPopup("MAX_PHOTOS_WARNING_SELFIE");
        SetState(States.SelfieIdle);
    }

    private void OnPhotoUploadFailed()
    {
        if (m_state != States.Uploading)
            return;
        App.Log.Warning("[SelfieCamera] Could not upload screenshot");
        m_spinnerWidget.Stop();
        SetState(States.SelfieIdle);
    }
}
