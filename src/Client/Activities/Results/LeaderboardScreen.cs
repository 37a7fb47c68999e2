using System.Globalization;

namespace Nuvra.Client.Activities;

/// <summary>The best players of all times in the game that was just played, and where the player stands among them.</summary>
public class LeaderboardScreen : MenuScreen
{
    public enum State
    {
        Disabled = 0,
        RequestingAsset = 1,
        InitializingScores = 2,
        LoadingAvatars = 3,
        Loaded = 4,
    }

    private const string ROW_TEMPLATE = "ui_activityscreens:LeaderboardScreen/LeaderboardListItem";
    private const string HEBREW = "he_IL";

    /// <summary>Seconds that everybody waits for the winners' figures; one that comes later steps onto its podium then.</summary>
    private const float AVATAR_PATIENCE = 10;

    [Bind("ListContainer")] private LeaderboardList m_list = null!;
    [Bind("TopThreeContainer")] private LeaderboardTopThree m_topThree = null!;
    [Bind("MyAvatarContainer")] private SceneObject m_myAvatarContainer = null!;
    [Bind] private Label m_myRankLabel = null!;
    [Bind] private Label m_myScoreLabel = null!;
    [Bind("PleaseWaitOverlay")] private SceneObject m_pleaseWaitOverlay = null!;
    [Bind("MyAvatar")] private SceneObject m_myAvatar = null!;
    private State m_state;
    private float m_timer;
    private GameScore[] m_scores = [];
    private GameScore? m_playerScore;
    private bool m_isPaperDollAttached;
    private AssetRequest? m_leaderboardListItemRequest;

    public State state => m_state;

    protected override void OnShow(string? param, string? guid)
    {
        SetTextReversed("HeaderLabel", "SCREEN_LEADERBOARDS_HEADER_LABEL");
        SetTextReversed("MyRecordLabel", "SCREEN_LEADERBOARDS_MYRECORD_LABEL");
        SetTextReversed("PlayAgainLabel", "SCREEN_ACTIVITY_OVER__REPLAY_BUTTON");
        SetTextReversed("ActivityOverLabel", "SCREEN_ACTIVITY_OVER__LAST_WEEK_LABEL");
        SetState(State.RequestingAsset);
    }

    protected override void OnHide()
    {
        if (m_isPaperDollAttached)
            Player.instance?.avatar?.ReleasePaperdoll();
        m_isPaperDollAttached = false;
        m_topThree.OnHide();
        SetState(State.Disabled);
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExitButton":
                Game.instance?.ResumeGame();
                break;
            case "PlayAgainButton":
                ActivityManager.instance?.ResetActivity();
                break;
            case "ActivityOverButton":
                m_menuManager!.SetScreen("ActivityOverScreen", false);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.RequestingAsset when m_leaderboardListItemRequest is { isComplete: true } request:
                if (request.result is Template)
                    SetState(State.InitializingScores);
                else
                {
                    // The ways out stay open.
                    m_leaderboardListItemRequest = null;
                    App.Log.Warning("[LeaderboardScreen] Error while trying to fetch prefab");
                }
                break;
            case State.InitializingScores when ActivityBase.current is { allTimeTopScoresReady: true } game:
                m_scores = game.topAlltimeScores;
                m_playerScore = Array.Find(m_scores, static row => row.owner == Player.instance?.avatar?.guid);
                SetState(State.LoadingAvatars);
                break;
            case State.LoadingAvatars when m_topThree.ready || m_timer > AVATAR_PATIENCE:
                SetState(State.Loaded);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        switch (next)
        {
            case State.RequestingAsset:
                var locale = Game.instance?.GetLocale();
                m_leaderboardListItemRequest = PackageManager.instance!.GetAsset(locale == HEBREW ? ROW_TEMPLATE : $"{ROW_TEMPLATE}_{locale}");
                m_myScoreLabel.Object.Active = m_myRankLabel.Object.Active = m_myAvatar.Active = false;
                m_pleaseWaitOverlay.Active = true;
                m_topThree.Init();
                m_list.Clear();
                break;
            case State.LoadingAvatars:
                m_topThree.InitScores(ActivityBase.current!.topThreeAllTimes);
                m_list.Init(m_scores, (Template)m_leaderboardListItemRequest!.result!);
                break;
            case State.Loaded:
                m_pleaseWaitOverlay.Active = false;
                m_myAvatar.Active = !m_topThree.IsPlayerTopThree();
                m_topThree.Show();
                ShowAvatar();
                SetLabels();
                break;
        }
    }

    private void ShowAvatar()
    {
        if (Player.instance?.avatar is not { } avatar)
            return;
        avatar.AttachPaperdoll(m_myAvatarContainer, m_myAvatarContainer.Layer);
        m_isPaperDollAttached = true;
    }

    private void SetLabels()
    {
        if (m_playerScore == null)
            return;
        Show(m_myRankLabel, "SCREEN_LEADERBOARDS_AVATAR_PLACE_LABEL", m_playerScore.rank);
        Show(m_myScoreLabel, "SCREEN_LEADERBOARDS__SCORE_LABEL", m_playerScore.score);
    }

    private static void Show(Label label, string id, int number)
    {
        var (text, value) = (StringManager.Format(id), number.ToString("n0", CultureInfo.InvariantCulture));
        // Drawn from left to right in either language.
        label.Text = Game.instance?.GetLocale() == HEBREW ? $"{value} {text}" : $"{text} {value}";
        label.Object.Active = true;
    }
}
