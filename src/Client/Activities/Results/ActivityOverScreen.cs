using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>
/// What a game has brought: score, place, the week's best players and the rewards, one after the other around the player's
/// own figure. The way on is open from the first moment.
/// </summary>
public class ActivityOverScreen : MenuScreen
{
    public enum State
    {
        Inactive = 0,
        RequestAssets = 1,
        InitializeScreen = 2,
        ShowLeaderboard = 3,
        ShowWellDoneMessage = 4,
        ShowScoreCount = 5,
        ShowRank = 6,
        ShowRankFlare = 7,
        ShowItemRewards = 8,
        HighlightRewardBackgrounds = 9,
        RepositionRewards = 10,
        ShowWellDoneMessageDelay = 11,
        ShowLeaderboardDelay = 12,
        ShowScoreCountDelay = 13,
        ShowRankDelay = 14,
        ItemRewardsDelay = 15,
        ShowScoreLabel = 16,
        ShowScoreLabelDelay = 17,
        ShowItemsLabel = 18,
        ShowItemsLabelDelay = 19,
        DeHighlightRewardBackgrounds = 20,
        HighlightRewardBackgroundsDelay = 21,
        Idle = 22,
        PostLoadingDelay = 23,
    }

    private const int MAX_NUM_OF_WINNERS_DISPLAYED = 10;

    /// <summary>At which something waits before it pops up.</summary>
    private const float SCALE_ZERO = 0.001f;
    private const float HIGHLIGHT_SCALE = 1.5f;

    /// <summary>From one row of the list to the next.</summary>
    private const float ROW_HEIGHT = 140;

    /// <summary>So many rewards fit beside each other; more get smaller, and fewer a little larger.</summary>
    private const float REWARDS_AT_FULL_SIZE = 3;
    private const float LARGEST_REWARD = 1.2f;

    /// <summary>With so few players in the list, it has room for an invitation.</summary>
    private const int FEW_PLAYERS = 3;

    /// <summary>Room for the figure with all that it wears, in units, also while it jumps for joy, in metres.</summary>
    private const float AVATAR_HEIGHT = 990;
    private const float JUMP = 0.2f;

    /// <summary>Seconds between two sounds of the score that counts up.</summary>
    private const float TICK = 0.08f;

    /// <summary>Seconds that each state lasts.</summary>
    private static readonly float[] STATE_DELAY = [0, 0, 0, 1, 0, 1, 0.33f, 0, 0, 0.2f, 0.2f, 0, 1.2f, 0.5f, 0.3f, 0.2f, 0, 0.2f, 0.2f, 0.4f, 0.1f, 0.4f, 0, 0.5f];

    /// <summary>The flags and medals of the first places.</summary>
    private static readonly (string Flag, string Medal)[] s_winners = [("gold_flag", "gold_medal"), ("silver_flag", "silver_medal"), ("bronze_flag", "brunze_medal")];

    // Whoever plays every day sees this every day: it is never quite the same, and always a glad face.
    private static readonly string[] s_greetings = ["Laugh", "ArmWave", "Happy"];
    private static readonly string[] s_dances = ["Happy", "Dab", "Floss", "Dance1", "Dance2", "MoonWalk"];
    private static readonly string[] s_triumphs = ["Victory", "Hype"];

    private readonly List<ActivityLeaderboardItem> m_nameLabels = [];
    [Bind] private Label m_headerLabel = null!;
    [Bind("Score")] private Label m_scoreLabel = null!;
    [Bind("ScoreTitle")] private Label m_scoreTitleLabel = null!;
    [Bind("Place")] private Label m_rankLabel = null!;
    [Bind("PlaceTitle")] private Label m_rankTitleLabel = null!;
    [Bind("BestScore")] private Label m_allTimesScore = null!;
    [Bind("BestScoreTitle")] private Label m_allTimesScoreTitle = null!;
    [Bind("AlltimesLabel")] private Label m_allTimesButtonLabel = null!;
    [Bind] private Label m_replayButtonLabel = null!;
    [Bind("Avatar")] private SceneObject m_avatarLocator = null!;
    [Bind("Items")] private Grid m_itemsGrid = null!;
    [Bind("LeadersGrid")] private Grid m_leadersGrid = null!;
    [Bind("LeadersContainer")] private ScrollView m_leadersScrollView = null!;
    [Bind("ItemsWonTitle")] private Label m_itemsWonTitle = null!;
    [Bind("Headline")] private Label m_leaderHeaderLabel = null!;
    [Bind("ResetDateLabel")] private Label m_leaderboardResetLabel = null!;
    [Bind("MediumRotatingLoader")] private RotatingLoader m_rotatingLoader = null!;
    [Bind("BackgroundRight")] private SceneObject m_backgroundRight = null!;
    [Bind("BackgroundMid")] private SceneObject m_backgroundMid = null!;
    [Bind("BackgroundLeft")] private SceneObject m_backgroundLeft = null!;
    [Bind("Podium")] private SpriteWidget m_podium = null!;
    [Bind("Confetti")] private Particles m_confetti = null!;
    [Bind("FreePlaces")] private SceneObject m_freePlaces = null!;
    [Bind] private Label m_noPrizeLabel = null!;
    [Bind("ReplayButton")] private Button m_replayButton = null!;
    [Bind("Header")] private SceneObject m_screenTitle = null!;
    [Bind("ItemsWon")] private SceneObject m_itemsWonContainer = null!;
    [Bind("LeadersHeadlines")] private SceneObject m_leaderboardDateLabels = null!;
    private SceneObject[] m_rewardBackgrounds = [];
    private Label[] m_placeLabels = [];
    private float m_avatarScale;
    private GameScore[] m_activityScores = [];
    private AssetRequest? m_itemAssetRequest;
    private AssetRequest? m_leaderItemAssetRequest;
    private Template? m_itemPrefab;
    private Template? m_leaderItemPrefab;
    private bool m_attachedAvatar;
    private State m_state;
    private float m_timer;
    private int m_shownScore;
    private float m_nextTick;
    private int m_rewardsCount;
    private int m_rewardIndex;

    public State state => m_state;

    private static ActivityBase? Play => ActivityBase.current;

    protected override void OnInit()
    {
        m_rewardBackgrounds = [m_backgroundRight, m_backgroundMid, m_backgroundLeft];
        m_placeLabels = [m_rankLabel, m_rankTitleLabel, m_allTimesScore, m_allTimesScoreTitle];
        m_avatarScale = m_avatarLocator.LocalScale.X;
        m_screenTitle.Active = m_itemsWonContainer.Active = m_leaderboardDateLabels.Active = m_freePlaces.Active = false;
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_replayButton.Enabled = true;
        StringManager.SetText(m_replayButtonLabel, "SCREEN_ACTIVITY_OVER__REPLAY_BUTTON");
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_ACTIVITY_OVER__ALL_TIMES_LABEL"), ref m_allTimesButtonLabel);
        StringManager.SetText(m_headerLabel, "SCREEN_ACTIVITY_OVER__HEADER_LABEL");
        SetState(State.RequestAssets);
    }

    protected override void OnHide()
    {
        if (m_attachedAvatar)
            Player.instance?.avatar?.ReleasePaperdoll();
        m_attachedAvatar = false;
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            // A double click on the game's way out, which was at the same place, would skip the result.
            case "ExitButton" when !isNew:
                Game.instance?.ResumeGame();
                break;
            case "ReplayButton":
                // A second press would end the play that the first one begins.
                m_replayButton.Enabled = false;
                ActivityManager.instance?.ResetActivity();
                break;
            case "LeaderboardsButton":
                m_menuManager!.SetScreen("LeaderboardScreen", false);
                break;
        }
    }

    // ---- States

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.RequestAssets when m_itemAssetRequest is { isComplete: true } && m_leaderItemAssetRequest is { isComplete: true }:
                TakeTemplates();
                break;
            case State.InitializeScreen when Play is { playerScoreReady: true, topWeeklyScoresReady: true }:
                m_rotatingLoader.Object.Active = false;
                SetState(State.PostLoadingDelay);
                break;
            case State.ShowScoreCount:
                CountScore((int)MathF.Floor(Ease(0, Play?.playerScore ?? 0, EasingType.IN_CUBIC)));
                break;
            case State.ShowRank:
                foreach (var label in m_placeLabels)
                    SetScale(label.Object, Ease(SCALE_ZERO, 1, EasingType.OUT_BOUNCE));
                break;
            case State.ShowItemsLabel:
                SetScale(m_itemsWonTitle.Object, Ease(SCALE_ZERO, 1, EasingType.OUT_BACK));
                break;
            case State.HighlightRewardBackgrounds:
                SetScale(m_rewardBackgrounds[m_rewardIndex], Ease(1, HIGHLIGHT_SCALE, EasingType.IN_CUBIC));
                break;
            case State.DeHighlightRewardBackgrounds:
                SetScale(m_rewardBackgrounds[m_rewardIndex], Ease(HIGHLIGHT_SCALE, 1, EasingType.OUT_CUBIC));
                break;
        }
        if (m_timer >= STATE_DELAY[(int)m_state] && FindNext() is { } next)
            SetState(next);
    }

    /// <summary>What follows when the time of the present state is over; nothing if it waits for something else.</summary>
    private State? FindNext() => m_state switch
    {
        State.PostLoadingDelay => State.ShowWellDoneMessage,
        State.ShowWellDoneMessage => State.ShowWellDoneMessageDelay,
        State.ShowWellDoneMessageDelay => State.ShowScoreLabel,
        State.ShowScoreLabel => State.ShowScoreLabelDelay,
        State.ShowScoreLabelDelay => State.ShowScoreCount,
        State.ShowScoreCount => State.ShowScoreCountDelay,
        State.ShowScoreCountDelay => State.ShowRank,
        State.ShowRank => State.ShowRankFlare,
        State.ShowRankFlare => State.ShowRankDelay,
        State.ShowRankDelay => State.ShowLeaderboard,
        State.ShowLeaderboard => State.ShowLeaderboardDelay,
        State.ShowLeaderboardDelay => State.ShowItemsLabel,
        State.ShowItemsLabel => State.ShowItemsLabelDelay,
        State.ShowItemsLabelDelay => State.ShowItemRewards,
        State.ShowItemRewards => State.RepositionRewards,
        State.HighlightRewardBackgrounds => State.DeHighlightRewardBackgrounds,
        State.DeHighlightRewardBackgrounds => State.HighlightRewardBackgroundsDelay,
        State.RepositionRewards or State.HighlightRewardBackgroundsDelay => m_rewardIndex < m_rewardsCount ? State.HighlightRewardBackgrounds : State.Idle,
        _ => null,
    };

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        switch (next)
        {
            case State.RequestAssets:
                // The result before this one is still there.
                Clear();
                m_itemAssetRequest = PackageManager.instance!.GetAsset("ui_activityscreens:ActivityOverScreen/Item");
                m_leaderItemAssetRequest = PackageManager.instance.GetAsset("ui_activityscreens:ActivityOverScreen/LeaderItem");
                break;
            case State.InitializeScreen:
                BorrowAvatar();
                break;
            case State.PostLoadingDelay:
                m_activityScores = Play?.topScores ?? [];
                break;
            case State.ShowWellDoneMessage:
                m_screenTitle.Active = true;
                Celebrate(s_greetings);
                break;
            case State.ShowScoreLabel:
                Show(m_scoreTitleLabel, "SCREEN_ACTIVITY_OVER__SCORE_LABEL");
                m_scoreLabel.Text = "";
                m_scoreLabel.Object.Active = true;
                break;
            case State.ShowScoreCount:
                ShowNumber(m_scoreLabel, m_shownScore = 0);
                m_nextTick = 0;
                break;
            case State.ShowRank:
                ShowPlace();
                break;
            case State.ShowRankFlare:
                ShowFlare();
                break;
            case State.ShowLeaderboard:
                m_leaderboardDateLabels.Active = true;
                ShowLeaders();
                break;
            case State.ShowItemsLabel:
                Show(m_itemsWonTitle, "SCREEN_ACTIVITY_OVER__ITEMS_WON_LABEL");
                SetScale(m_itemsWonTitle.Object, SCALE_ZERO);
                break;
            case State.ShowItemRewards:
                ShowRewards();
                break;
            case State.RepositionRewards:
                ArrangeRewards();
                break;
            case State.HighlightRewardBackgrounds:
                PlaySound("result-prize", 1 + m_rewardIndex * 0.12f);
                break;
            case State.HighlightRewardBackgroundsDelay:
                m_rewardIndex++;
                break;
        }
    }

    private float Ease(float from, float to, EasingType type) => Easing.Apply(from, to, m_timer, STATE_DELAY[(int)m_state], type);

    // ---- What the states show

    private void TakeTemplates()
    {
        m_itemPrefab = m_itemAssetRequest!.result as Template;
        m_leaderItemPrefab = m_leaderItemAssetRequest!.result as Template;
        m_itemAssetRequest = m_leaderItemAssetRequest = null;
        if (m_itemPrefab != null && m_leaderItemPrefab != null)
            SetState(State.InitializeScreen);
        else
            // Both ways on stay open.
            App.Log.Warning("[ActivityOverScreen] Error while trying to fetch prefabs");
    }

    private void Clear()
    {
        m_itemsGrid.Object.DestroyChildren();
        m_leadersGrid.Object.DestroyChildren();
        m_nameLabels.Clear();
        foreach (var label in m_placeLabels.Append(m_scoreLabel).Append(m_scoreTitleLabel).Append(m_itemsWonTitle))
            label.Object.Active = false;
        m_screenTitle.Active = m_itemsWonContainer.Active = true;
        m_leaderboardDateLabels.Active = m_freePlaces.Active = m_noPrizeLabel.Object.Active = false;
        m_podium.Name = "podium";
        m_rotatingLoader.Object.Active = true;
        m_rotatingLoader.Init(1, true);
        foreach (var background in m_rewardBackgrounds)
        {
            SetScale(background, 1);
            background.Active = false;
        }
        StringManager.SetText(m_leaderHeaderLabel, "SCREEN_ACTIVITY_OVER__LAST_WEEK_LABEL");
        StringManager.SetText(m_leaderboardResetLabel, "SCREEN_ACTIVITY_OVER__WEEK_RESET_LABEL");
    }

    private void BorrowAvatar()
    {
        m_avatarLocator.Parent!.Active = true;
        if (Player.instance?.avatar is not { } avatar)
            return;
        // High hats stay in the picture.
        m_avatarLocator.LocalScale = new Vector3(Math.Min(m_avatarScale, AVATAR_HEIGHT / (avatar.visual.top + JUMP)));
        avatar.AttachPaperdoll(m_avatarLocator, m_avatarLocator.Layer);
        m_attachedAvatar = true;
    }

    private void Celebrate(string[] emotes)
    {
        if (m_attachedAvatar && Player.instance?.avatar?.anim is { isInCar: false } movements)
            movements.PlayEmote(emotes[Stage.Random.Range(0, emotes.Length)], true, isSpecial: true);
    }

    private void CountScore(int score)
    {
        if (score == m_shownScore)
            return;
        ShowNumber(m_scoreLabel, m_shownScore = score);
        if (m_timer < m_nextTick)
            return;
        PlaySound("result-count", 1 + m_timer / 2);
        m_nextTick = m_timer + TICK;
    }

    /// <summary>Nothing is said of a place that nobody knows.</summary>
    private void ShowPlace()
    {
        if (Play is not { playerWeeklyRank: > 0 } game)
            return;
        Show(m_rankTitleLabel, "SCREEN_ACTIVITY_OVER__PLACE_LABEL");
        ShowNumber(m_rankLabel, game.playerWeeklyRank);
        Show(m_allTimesScoreTitle, "SCREEN_ACTIVITY_OVER__ALL_TIMES_SCORE_LABEL");
        ShowNumber(m_allTimesScore, game.playerBestScore);
        m_rankLabel.Object.Active = m_allTimesScore.Object.Active = true;
        foreach (var label in m_placeLabels)
            SetScale(label.Object, SCALE_ZERO);
    }

    private void ShowFlare()
    {
        // Early in the week one has a good place with nothing at all.
        var isWinner = Play is { playerScore: > 0, playerWeeklyRank: >= 1 and <= 3 };
        if (isWinner)
        {
            m_podium.Name = $"podium_{Play!.playerWeeklyRank}";
            m_confetti.Play();
        }
        Celebrate(isWinner ? s_triumphs : s_dances);
        PlaySound(isWinner ? "result-winner" : "result-place", 1);
    }

    private void ShowLeaders()
    {
        for (var i = 0; i < Math.Min(MAX_NUM_OF_WINNERS_DISPLAYED, m_activityScores.Length); i++)
        {
            var (score, place) = (m_activityScores[i], i + 1);
            var made = m_leaderItemPrefab!.Make(Stage, m_leadersGrid.Object);
            made.Name = $"LeaderItem_{score.owner}";
            var row = made.Require<ActivityLeaderboardItem>();
            row.Init();
            row.NameLabel.Text = "";
            row.OwnerGUID = score.owner;
            App.Log.Info($"[ActivityOverScreen] Loading profile picture for {score.owner} rank: {place}");
            row.ProfilePictureData = new ProfilePicture(score.owner);
            m_nameLabels.Add(row);
            AvatarAPI.GetAvatarNames([score.owner], OnNameReceived);
            ShowNumber(row.ScoreLabel, score.score);
            row.RibbonLabel.Text = place > s_winners.Length ? place.ToString(CultureInfo.InvariantCulture) : "";
            row.MedalSprite.Object.Active = place <= s_winners.Length;
            (row.RibbonSprite.Name, row.MedalSprite.Name) = place <= s_winners.Length ? s_winners[place - 1] : ("Blue_Flag", "");
        }
        m_leadersGrid.PerLine = 1;
        m_leadersGrid.Cell = new Vector2(0, ROW_HEIGHT);
        m_leadersGrid.Arrange();
        m_leadersScrollView.ToStart();
        m_freePlaces.Active = m_nameLabels.Count <= FEW_PLAYERS;
    }

    private void OnNameReceived(bool success, AvatarPartialName[]? names)
    {
        if (success && names is [var found, ..] && m_nameLabels.Find(row => row.OwnerGUID == found.guid && row.NameLabel.Text.Length == 0) is { } row)
            row.NameLabel.Text = HebrewInput.HebrewFix(found.name ?? "");
    }

    private void ShowRewards()
    {
        m_rewardsCount = 0;
        var coins = 0;
        foreach (var reward in Play?.rewards ?? [])
        {
            var tile = m_itemPrefab!.Make(Stage, m_itemsGrid.Object).Require<ActivityOverReward>();
            tile.Object.Name = $"Reward{m_itemsGrid.Object.Children.Count}";
            tile.Init();
            // Coins add up from tile to tile.
            var isCoins = reward is { rewardType: RewardModel.RewardType.Currency, guid: "coins" };
            if (!tile.Show(reward, isCoins ? coins += reward.count : reward.count))
                tile.Object.Destroy();
            else if (!isCoins)
                m_rewardsCount++;
        }
        if (coins > 0)
            m_rewardsCount++;
        m_rewardsCount = Math.Min(m_rewardsCount, m_rewardBackgrounds.Length);
    }

    /// <summary>The first ones have something behind them that will light up.</summary>
    private void ArrangeRewards()
    {
        m_itemsGrid.Arrange();
        var tiles = m_itemsGrid.Object.Children;
        SetScale(m_itemsGrid.Object.Parent!, Math.Min(LARGEST_REWARD, REWARDS_AT_FULL_SIZE / Math.Max(1, tiles.Count)));
        for (var i = 0; i < Math.Min(tiles.Count, m_rewardBackgrounds.Length); i++)
        {
            m_rewardBackgrounds[i].LocalPosition = tiles[i].LocalPosition;
            m_rewardBackgrounds[i].Active = true;
        }
        m_rewardIndex = 0;
        // Who has all the things already that a score brings gets none, either.
        if (tiles.Count == 0 && Play is { definition.rewards: [var first, ..] } game && game.playerScore < first.score)
        {
            m_noPrizeLabel.Text = StringManager.Format("SCREEN_ACTIVITY_OVER__NO_PRIZE_LABEL", first.score);
            m_noPrizeLabel.Object.Active = true;
        }
    }

    private static void PlaySound(string id, float pitch) => SoundEffectManager.Instance?.Play(id, pitch: pitch);

    private static void Show(Label label, string text)
    {
        StringManager.SetText(label, text);
        label.Object.Active = true;
    }

    private static void ShowNumber(Label label, int number) => label.Text = number.ToString("n0", CultureInfo.InvariantCulture);

    private static void SetScale(SceneObject thing, float scale) => thing.LocalScale = new Vector3(scale, scale, 1);
}
