using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

/// <summary>What follows a game: its result, the next play, and the hall of fame.</summary>
[Collection("One game at a time")]
public sealed class ResultTests : IDisposable
{
    private readonly TestGame m_game = new();

    public ResultTests()
    {
        m_game.EnterWorld();
        var activity = ActivityManager.instance!.activities.Values.First();
        activity.rewards = [new() { rewards = [Reward(RewardModel.RewardType.Currency, "coins", 10), Reward(RewardModel.RewardType.XP, "devad", 7),
            Reward(RewardModel.RewardType.Currency, "coins", 5), Reward(RewardModel.RewardType.XP, "mars", 8), Reward(RewardModel.RewardType.Currency, "shells", 9)] }];
        Game.instance!.StartActivity(activity.id, false);
        m_game.RunUntil(static () => ActivityManager.instance.state == ActivityManager.State.ActivityRunning, 10);
    }

    private static PlayerAvatar Me => Player.instance!.avatar!;

    private ActivityOverScreen Result => (ActivityOverScreen)MenuManager.Instance!.GetScreen("ActivityOverScreen")!;

    private LeaderboardScreen Hall => (LeaderboardScreen)MenuManager.Instance!.GetScreen("LeaderboardScreen")!;

    [Fact]
    public void Tells_what_the_play_has_brought_and_each_way_leads_on()
    {
        var coins = Me.data!.GetCurrencyBalance("coins");
        Finish(3);
        Assert.Equal(coins + 15, Me.data.GetCurrencyBalance("coins"));
        m_game.RunUntil(() => Result.state == ActivityOverScreen.State.Idle, 12);
        Assert.Equal(("3", "1", "3"), (Text("Score"), Text("Place"), Text("BestScore")));
        var tiles = Find("Items").Children.Select(static tile => tile.Require<ActivityOverReward>()).Select(static tile => $"{tile.CoinSprite.Name} {tile.ItemNameLabel.Text}");
        Assert.Equal(["general_coin_icon 10", "devad_stars 7", "general_coin_icon 15", "xp_icon 8"], tiles);
        var row = Assert.Single(Find("LeadersGrid").Children).Require<ActivityLeaderboardItem>();
        Assert.Equal((Me.avatarName, "gold_medal", ""), (row.NameLabel.Text, row.MedalSprite.Name, row.RibbonLabel.Text));
        m_game.RunUntil(() => row.ProfilePicture is { Object.Active: true, Texture: not null }, 5, "portrait of one's own");

        m_game.Click("ActivityOverScreen/LeaderboardsButton");
        m_game.RunUntil(() => Hall.state == LeaderboardScreen.State.Loaded, 5);
        // Who stands on a podium is not shown twice.
        Assert.False(Hall.Object.Find("MyAvatar")!.Active);
        Assert.Equal(Me.avatarName, m_game.TextOf("LeaderboardScreen/TopThreeContainer/FirstPlaceAvatar/Nameplate/NameText"));
        m_game.Click("LeaderboardScreen/ActivityOverButton");
        // The second click of a double click on what led here.
        m_game.Click("ActivityOverScreen/ExitButton");
        Assert.Equal("ActivityOverScreen", m_game.Screen);
        m_game.Run(0.5f);
        m_game.Click("ActivityOverScreen/ExitButton");
        m_game.EnterWorld();
        Assert.Same(Me.Object, Me.visual.Object.Parent);
    }

    /// <summary>While places still load, and while numbers still count.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1.5f)]
    public void Again_works_from_the_first_moment(float seconds)
    {
        Finish(30000);
        m_game.Run(seconds);
        m_game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal("ActivityScreen", m_game.Screen);
        Assert.Same(Me.Object, Me.visual.Object.Parent);
        Assert.Equal(0, ActivityBase.current!.score);
        m_game.Run(1);
        // Late answers to the first play don't open the second one's result.
        Finish(5);
        Assert.False(ActivityBase.current.playerScoreReady);
        // Nor is the first result still there while the second one comes.
        Assert.False(Find("ScoreTitle").Active);
        m_game.RunUntil(() => Result.state == ActivityOverScreen.State.Idle, 12);
        Assert.Equal(("5", "30,000"), (Text("Score"), Text("BestScore")));
    }

    [Fact]
    public void The_hall_of_fame_opens_at_ones_own_place_also_when_a_winner_is_gone()
    {
        var scores = m_game.Network.Server.Scores;
        scores.Add(ActivityBase.current!.id, "deleted", 900);
        for (var i = 1; i < 12; i++)
            scores.Add(ActivityBase.current.id, m_game.Network.Server.Avatars.Create($"Rival{i}", "Female", 0, isRegistered: false), 900 - i * 50);
        Finish(520);
        m_game.Run(1);
        m_game.Click("ActivityOverScreen/LeaderboardsButton");
        m_game.RunUntil(() => Hall.state == LeaderboardScreen.State.Loaded, 11);
        Assert.Equal(("Place 9", "Points 520"), (m_game.TextOf("LeaderboardScreen/MyAvatar/MyRankLabel"), m_game.TextOf("LeaderboardScreen/MyAvatar/MyScoreLabel")));
        Assert.Same(Hall.Object.Find("MyAvatarContainer"), Me.visual.Object.Parent);
        var center = Hall.Object.Find("ListGrid")!.Require<CenterOnChild>();
        var rows = center.Object.Children;
        Assert.Equal((8, Me.guid), (rows.Count, center.Centered!.Name));
        for (var i = 0; i < rows.Count; i++)
            m_game.Click("LeaderboardScreen/ListContainer/ScrollDownButton");
        Assert.Same(rows[^1], center.Centered);
        m_game.Click("LeaderboardScreen/ListContainer/ScrollUpButton");
        Assert.Same(rows[^2], center.Centered);

        // They may come twice, when one left before they came and is back already.
        var list = Hall.Object.Find("ListContainer")!.Require<LeaderboardList>();
        list.OnAvatarNamesReceived(true, []);
        Assert.Equal(8, rows.Count);

        // Names may never come: the list is empty then, and not that of the game before.
        m_game.Click("LeaderboardScreen/ActivityOverButton");
        m_game.Click("ActivityOverScreen/LeaderboardsButton");
        Assert.Empty(center.Object.Children);
        m_game.RunUntil(() => rows.Count == 8, 11);
        list.Init([], new Template("<object/>"));
        Assert.Empty(center.Object.Children);
    }

    public void Dispose() => m_game.Dispose();

    private static RewardModel Reward(RewardModel.RewardType type, string guid, int count)
    {
        var reward = new RewardModel { rewardType = type, guid = guid, count = count };
        reward.Init();
        return reward;
    }

    private static void Finish(int score)
    {
        ActivityBase.current!.SetScore(score);
        ActivityBase.current.DispatchActivityComplete(false);
    }

    private SceneObject Find(string name) => Result.Object.Find(name)!;

    private string Text(string name) => Find(name).Require<Label>().Text;
}
