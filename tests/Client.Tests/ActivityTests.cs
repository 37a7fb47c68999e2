using System.Numerics;
using System.Xml.Linq;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>The smallest game that there can be.</summary>
public class TinyActivity : ActivityBase
{
    public int Plays { get; private set; }

    public string Trouble { get; private set; } = "";

    protected override string reportName => "tiny";

    protected override void Init(XDocument config)
    {
        Trouble = (string?)config.Root!.Attribute("trouble") ?? "";
        if (Trouble == "throws")
            throw new InvalidOperationException("No idea how to begin");
        Plays = 1;
        if (Trouble != "never loads")
            DispatchLoadingComplete();
    }

    protected override void Reset() => Plays++;

    public void End(float score, bool aborted = false)
    {
        SetScore(score);
        DispatchActivityComplete(aborted);
    }
}

/// <summary>A mini-game from its start to the way back, and what it pays.</summary>
public sealed class ActivityTests : IDisposable
{
    private const string Catalogue = """
        <Activities>
          <Activity id="tiny" hebrewName="Tiny" config="games:config" prefab="games:tiny">
            <RewardTiers>
              <UpgradeRewardTier score="250"><Reward guid="coins" type="currency" count="25"/></UpgradeRewardTier>
              <RewardTier score="300"><Reward guid="coins" type="currency" count="30"/></RewardTier>
              <RewardTier score="0"><Reward guid="coins" type="currency" count="1"/></RewardTier>
              <UpgradeRewardTier score="100"><Reward guid="coins" type="currency" count="12"/></UpgradeRewardTier>
              <RewardTier score="100"><Reward guid="coins" type="currency" count="10"/></RewardTier>
            </RewardTiers>
          </Activity>
          <Activity id="no-scene" config="games:config" prefab="games:nowhere"/>
          <Activity id="no-name" config="games:config" prefab="games"/>
          <Activity id="no-game" config="games:config" prefab="games:thing"/>
          <Activity id="unreadable" config="games:torn" prefab="games:tiny"/>
          <Activity id="throws" config="games:throws" prefab="games:tiny"/>
          <Activity id="never loads" config="games:silent" prefab="games:tiny"/>
        </Activities>
        """;

    private readonly LoggedInPlayer m_player;
    private readonly ActivityManager m_manager;

    public ActivityTests()
    {
        var packages = new PackageSource();
        packages.Offer("data_he_il", PackageSource.Hash('1'), new Dictionary<string, Asset> { ["activities"] = new TextAsset(Catalogue) });
        packages.Offer("games", PackageSource.Hash('2'), new Dictionary<string, Asset>
        {
            ["config"] = new TextAsset("<Config/>"), ["torn"] = new TextAsset("<Config"), ["throws"] = new TextAsset("<Config trouble='throws'/>"),
            ["silent"] = new TextAsset("<Config trouble='never loads'/>"), ["thing"] = new Template("<object name='Thing'/>"),
            ["tiny"] = new Template("<object name='Tiny'><InitializationManager createGlobalInstance='false'/><ActivityWorld/><TinyActivity/><object name='Board'/><object name='Hidden' active='false'/></object>"),
        });
        m_player = new LoggedInPlayer(packages: packages);
        m_manager = m_player.Start<ActivityManager>();
        RunUntil(() => m_manager.initialized);
    }

    public void Dispose() => m_player.Dispose();

    private static int Coins => Avatar.Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    private static TinyActivity Game => (TinyActivity)ActivityBase.current!;

    private void RunUntil(Func<bool> isSo, float seconds = 5)
    {
        for (var time = 0f; !isSo(); time += 0.1f)
        {
            Assert.True(time < seconds);
            m_player.Step(0.1f);
        }
    }

    private void Start()
    {
        m_manager.StartActivity("tiny", false);
        RunUntil(() => m_manager.state == ActivityManager.State.ActivityRunning);
    }

    [Theory]
    [InlineData(-5, 0)]
    [InlineData(99, 1)]
    [InlineData(100, 12)]
    [InlineData(299.9f, 25)]
    [InlineData(320, 30)]
    public void A_score_pays_its_tier_once(float score, int coins)
    {
        Start();
        Game.End(score);
        Game.End(1000);
        Game.End(0, aborted: true);
        Assert.Equal((coins, score), (Coins, Game.score));
        Assert.Equal(coins > 0 ? 1 : 0, Game.rewards.Length);
    }

    [Fact]
    public void A_game_rests_after_its_end_until_it_is_played_again()
    {
        Start();
        m_player.Source.Wire.Stage.Clock.Scale = 3;
        Game.End(100);
        Assert.All(Game.Object.Children, static thing => Assert.False(thing.Active));
        Assert.Equal(1, m_player.Source.Wire.Stage.Clock.Scale);

        m_manager.ResetActivity();
        Assert.Equal([true, false], Game.Object.Children.Select(static thing => thing.Active));
        Assert.Equal((2, 0), (Game.Plays, Game.score));
        Game.End(100);
        Assert.Equal(24, Coins);

        m_manager.StopActivity();
        m_player.Step();
        Assert.Null(ActivityBase.current);
        Assert.Equal((int)ActivityManager.State.Ready, (int)m_manager.state);
    }

    [Theory]
    [InlineData("no-scene")]
    [InlineData("no-name")]
    [InlineData("no-game")]
    [InlineData("unreadable")]
    [InlineData("throws")]
    [InlineData("never loads")]
    public void What_cannot_be_played_leads_back(string id)
    {
        m_manager.StartActivity(id, false);
        Assert.True(m_manager.inActivity);
        RunUntil(() => !m_manager.inActivity, seconds: 31);
        m_player.Step();
        Assert.Null(ActivityBase.current);
    }

    [Fact]
    public void The_place_is_fetched_after_the_score_was_sent_and_only_a_better_one_earns_a_medal()
    {
        Start();
        Game.End(120.7f);
        m_player.Answer("leaderboard/status", """[{"leaderboard":"tiny_timespan","rank":5,"score":80}]""");
        m_player.Answer("leaderboard/status", """[{"leaderboard":"tiny_alltime","rank":1,"score":300}]""");
        Assert.Equal(120, (int)m_player.Waiting("leaderboard/submit").Single()["score"]!);
        m_player.Answer("leaderboard/submit", "{}");
        m_player.Answer("leaderboard/get", """[{"avatar":"me","rank":2,"score":120}]""");
        m_player.Answer("leaderboard/get", """[{"avatar":"other","rank":1,"score":150},{"avatar":"me","rank":2,"score":120}]""");
        Assert.Equal((2, 120, 2, true), (Game.playerWeeklyRank, Game.playerBestScore, Game.topScores.Length, Game.playerScoreReady));

        // A list that cannot be had is asked for three times, and is empty then.
        m_player.Answer("leaderboard/get", """[{"avatar":"me","rank":7,"score":300}]""");
        for (var i = 0; i < 3; i++)
        {
            Assert.False(Game.allTimeTopScoresReady);
            RunUntil(() => m_player.Waiting("leaderboard/get").Count == 1);
            m_player.Answer("leaderboard/get", null);
        }
        Assert.True(Game.allTimeTopScoresReady);
        Assert.Empty(m_player.Waiting("leaderboard/get"));
        var record = Avatar.Player.instance!.avatar!.data!;
        Assert.Equal((1, 0), (record.GetTrackedEvent("statistics::weekly_silver"), record.GetTrackedEvent("statistics::alltime_gold")));
    }

    [Fact]
    public void A_place_that_the_board_does_not_know_yet_is_asked_for_again()
    {
        Start();
        Game.End(1);
        m_player.Answer("leaderboard/status", "[]");
        m_player.Answer("leaderboard/status", "[]");
        m_player.Answer("leaderboard/submit", "{}");
        m_player.Answer("leaderboard/get", "[]");
        Assert.False(Game.playerScoreReady);
        RunUntil(() => m_player.Waiting("leaderboard/get").Count == 4);
    }

    [Theory]
    [InlineData(1, 0.5f, 3, 2, 2)]
    [InlineData(1, 0.5f, 3, 10, 3)]
    [InlineData(5, -1, 2, 1, 4)]
    [InlineData(5, -1, 2, 10, 2)]
    [InlineData(4, 1, 4, 3, 7)]
    public void A_setting_grows_to_its_limit(float initial, float increase, float cap, float t, float expected) => Assert.Equal(
        expected, new ScaledParameter(new XElement("Speed", new XAttribute("initial", initial), new XAttribute("increase", increase), new XAttribute("cap", cap))).GetValue(t));

    [Fact]
    public void Happenings_add_up_or_keep_the_best()
    {
        var events = new ActivityEventsManager();
        var heard = new List<float>();
        ActivityEventsManager.OnActivityEvent += happening => heard.Add(happening.Value);
        for (var i = 0; i < 3; i++)
            events.ReportEvent("match", 1, isCumulative: true, keepHigherScore: false);
        foreach (var height in new[] { 12, 9, 12, 15 })
            events.ReportEvent("height", height, isCumulative: false, keepHigherScore: true);
        events.ReportEvent("last", 5, false, false);
        events.ReportEvent("last", 2, false, false);
        Assert.Equal([1, 2, 3, 12, 15, 5, 2], heard);
        Assert.False(events.IsTriggered("never"));
    }

    private sealed record Settings
    {
        public float Delay { get; set; } = 2;
        public int Count { get; set; }
        public ScaledParameter Speed { get; set; } = new(null);
        public string[] Names { get; set; } = [];
        public Wave[] Waves { get; set; } = [];
        public Wave Last { get; set; } = new();
    }

    private sealed record Fall
    {
        public ScaledParameter Speed { get; set; } = null!;
    }

    private sealed record Wave
    {
        public int[] Kinds { get; set; } = [];
    }

    [Fact]
    public void Settings_are_read_by_the_names_of_their_properties()
    {
        var settings = ActivityConfig.Read<Settings>(XElement.Parse("<Settings Count='3'><Speed initial='1' increase='1' cap='9'/></Settings>"));
        Assert.Equal((2, 3, 5), (settings.Delay, settings.Count, settings.Speed.GetValue(4)));
        Assert.Throws<FormatException>(() => ActivityConfig.Read<Settings>(XElement.Parse("<Settings Cuont='3'/>")));
        Assert.Throws<FormatException>(() => ActivityConfig.Read<Fall>(XElement.Parse("<Fall><Sped initial='1'/></Fall>")));
        settings = ActivityConfig.Read<Settings>(XElement.Parse("<Settings Names='a b, c'><Waves><Wave Kinds='1,2'/><Wave/></Waves><Last Kinds='7'/></Settings>"));
        Assert.Equal(["a b", "c"], settings.Names);
        Assert.Equal(["1 2", "", "7"], settings.Waves.Append(settings.Last).Select(static wave => string.Join(' ', wave.Kinds)));
    }

    [Fact]
    public void What_shows_for_a_moment_goes_by_itself_and_is_used_again()
    {
        var stage = ClientStage.Make();
        var shelf = stage.Create("Shelf");
        var star = stage.Create("Star", shelf);
        star.LocalPosition = new Vector3(0, 5, 0);
        (star.Add<TweenScale>().Duration, star.Add<TweenRotation>().Style) = (0.5f, TweenStyle.Loop);
        var moments = shelf.Add<Moments>();
        var over = 0;
        var first = moments.Play("Star", new Vector3(1, 0, 0), over: () => over++);
        Step(6);
        var second = moments.Play("Star");
        Assert.Equal((false, new Vector3(1, 5, 0), true), (star.Live, first.Position, first != second));
        Step(8);
        Assert.Equal((1, false, true), (over, first.Live, second.Live));
        Assert.Same(first, moments.Play("Star"));
        moments.Clear();
        Assert.Equal((1, false), (over, moments.Playing));

        void Step(int frames)
        {
            for (var i = 0; i < frames; i++)
                stage.Step(0.05f);
        }
    }
}
