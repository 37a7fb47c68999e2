using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>Shows what a mini-game is about, and starts it.</summary>
public class ActivityStartScreen : MenuScreen
{
    public enum State
    {
        Inactive = 0,
        LoadingImages = 1,
        Ready = 2,
        LoadingActivity = 3,

        /// <summary>The buttons are laid out once they are visible.</summary>
        Reposition = 4,
    }

    /// <summary>Seconds for one round of the spinner.</summary>
    private const float SPINNER_SPEED = 1.2f;

    [Bind] private PictureWidget m_background = null!;
    [Bind("RotatingLoader")] private RotatingLoader m_loader = null!;
    [Bind("StartButtons")] private Grid m_buttonsGrid = null!;
    [Bind] private SceneObject m_startButton = null!;
    [Bind] private SceneObject m_startMultiplayerButton = null!;
    [Bind] private SceneObject m_exitButton = null!;
    [Bind] private Label m_titleLabel = null!;
    [Bind] private Label m_loadingLabel = null!;
    [Bind("LoadingProgressBar")] private ProgressBar m_progressBar = null!;
    [Bind("ProgressBarLabel")] private Anchors m_progressLabel = null!;
    private string m_activityId = "";
    private ActivityDefinition m_activityDefinition = new();
    private bool m_isMultiplayerEnabled;
    private AssetRequest? m_backgroundRequest;
    private State m_state;

    public State state => m_state;

    protected override void OnInit()
    {
        SetText("StartButton/Label", "SCREEN_ACTIVITY_START__START_LABEL");
        m_loader.Object.Active = m_startMultiplayerButton.Active = false;
        ShowLoading(false);
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_activityId = guid ?? "";
        m_isMultiplayerEnabled = !string.IsNullOrEmpty(param);
        m_activityDefinition = ActivityManager.instance?.activities.GetValueOrDefault(m_activityId) ?? new();
        m_titleLabel.Text = HebrewInput.HebrewFix(m_activityDefinition.hebrewName);
        SetTextReversed("LoadingLabel", "SCREEN_ACTIVITY_START__LOADING_LABEL");
        SetState(State.LoadingImages);
    }

    protected override void OnHide()
    {
        m_progressBar.Value = 0;
        SetState(State.Inactive);
        ActivityManager.instance?.LetGo();
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton":
                MenuManager.Instance?.SetScreen("HUD", true);
                break;
            case "StartButton" or "StartMultiplayerButton":
                Game.instance?.StartActivity(m_activityId, name == "StartMultiplayerButton");
                SoundEffectManager.Instance?.Play("activity-start-button");
                SetState(State.LoadingActivity);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.Inactive:
                m_background.Texture = null;
                m_backgroundRequest = null;
                break;
            case State.LoadingImages:
                m_startButton.Active = m_startMultiplayerButton.Active = false;
                // The last game hid it when it began, and on a slow line the picture takes its time.
                m_exitButton.Active = true;
                m_backgroundRequest = PackageManager.instance!.GetAsset(m_activityDefinition.background);
                ShowLoading(true);
                break;
            case State.Ready:
                ShowLoading(false);
                m_loader.Object.Active = false;
                m_startButton.Active = true;
                m_startMultiplayerButton.Active = m_isMultiplayerEnabled;
                break;
            case State.LoadingActivity:
                m_exitButton.Active = m_startButton.Active = m_startMultiplayerButton.Active = false;
                m_loader.Object.Active = true;
                m_loader.Init(SPINNER_SPEED, true);
                break;
            case State.Reposition:
                m_buttonsGrid.Arrange();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingImages when m_backgroundRequest!.isComplete:
                m_background.Texture = m_backgroundRequest.result as Texture;
                SetState(State.Ready);
                break;
            case State.LoadingImages:
                m_progressBar.Value = PackageManager.instance![m_backgroundRequest.package]?.progress ?? 0;
                m_progressLabel.Right = new Vector2(m_progressBar.Value, 0);
                break;
            case State.Ready:
                SetState(State.Reposition);
                break;
        }
    }

    private void ShowLoading(bool isShown) => m_loadingLabel.Object.Active = m_progressBar.Object.Active = isShown;
}
