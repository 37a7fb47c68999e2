using System.Numerics;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>Stories as a player lives through them.</summary>
[Collection("One game at a time")]
public class MissionTests
{
    [Theory]
    [InlineData("en_US", "quack")]
    [InlineData("he_IL", "קוואק!")]
    public void The_duck_gets_its_family_back(string locale, string quack)
    {
        using var game = new TestGame(locale) { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        game.RunUntil(game.ClickAway, atMost: 5);

        var coins = Coins;
        foreach (var place in (string[])["by-towel", "by-castle", "by-kiosk", "by-pier", "by-stage"])
        {
            var duckling = Find(game, place)!;
            WalkTo(game, duckling.Position + new Vector3(-1.3f, 0, 0.6f));
            game.ClickWorld(duckling.Position + new Vector3(0, 0.3f, 0));
            game.RunUntil(() => Find(game, place) == null, atMost: 6);
        }
        Claim(game);
        Assert.Equal(coins + 40, Coins);
        game.RunUntil(() => game.TextOf("CoinAmountLabel") == $"{Coins}", atMost: 5);

        Say(game, quack);
        Assert.Equal("viz-ducklings-shy", Running);
        WalkTo(game, new Vector3(-3, 0, -6.8f));
        Say(game, quack);
        Claim(game);
        Assert.Equal("viz-ducklings-dance", Running);

        var worn = Player.instance!.avatar!.data!.inventory.wearable.First(static item => item.equipped).guid!;
        Player.instance.avatar.UnequipItem(worn);
        Player.instance.avatar.EquipItem(worn, null);
        WalkTo(game, new Vector3(-14.5f, 0, -1.5f));
        Player.instance.avatar.Emote("Dance1");
        Claim(game);
        Assert.Equal("viz-ducklings-friend", Running);

        Travel(game, "london-landing");
        WalkTo(game, new Vector3(-5.9f, 0, -3.2f));
        game.ClickWorld(new Vector3(-5.9f, 0.7f, -4.6f));
        Claim(game);
        Assert.Equal("viz-ducklings-party", Running);
        Travel(game, "viz-landing");
        Assert.NotNull(Find(game, "cake"));
        WalkTo(game, new Vector3(12.5f, 0, -12));
        MenuManager.Instance!.SetScreen("SelfieCamScreen", true);
        game.Run(1.5f);
        game.Click("ShootButton");
        game.RunUntil(() => game.Popup == "MissionEndedPopup", atMost: 5);
        game.RunUntil(game.ClickAway, atMost: 10);
        MenuManager.Instance.SetScreen("HUD", true);
        Claim(game);
        Assert.Contains(Player.instance.avatar.data.inventory.room, static item => item.guid == "viz-surf-shelf");
        // The story is over, and does not begin again.
        Travel(game, "viz-landing");
        Assert.Null(Running);
    }

    [Fact]
    public void What_was_found_stays_found_when_one_comes_back()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra").FullName;
        using (var game = new TestGame(folder: folder) { IsStoryNew = true })
        {
            game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
            EventDispatcher.Dispatch("viz-ducklings-lost-by-towel");
            game.Run(1);
            // As an earlier version kept it, in which the ducklings hid elsewhere.
            var record = Player.instance!.avatar!.data!;
            var goals = Array.Find(record.missions, static mission => mission.guid == "viz-ducklings-lost")!.goals;
            Array.Find(goals, static goal => goal.guid == "by-castle")!.guid = "by-palm";
            Player.instance.Save();
            game.Run(1);
        }
        using (var game = new TestGame(folder: folder) { IsStoryNew = true })
        {
            game.RunUntil(() => Find(game, "by-castle") != null, atMost: 40);
            Assert.Null(Find(game, "by-towel"));
            Assert.Equal(("viz-ducklings-lost", ""), (Running, game.Popup));
            EventDispatcher.Dispatch("viz-ducklings-lost-by-castle");
            game.RunUntil(() => Find(game, "by-castle") == null, atMost: 6);
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Where all dance, another one's dance counts for who still reads.</summary>
    [Fact]
    public void Thanks_are_not_followed_by_the_same_request()
    {
        using var game = new TestGame { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        Assert.Equal("A new mission!", game.TextOf("MissionStartedPopup/Panel/Ribbon/Label"));
        foreach (var place in (string[])["by-towel", "by-castle", "by-kiosk", "by-pier", "by-stage"])
            EventDispatcher.Dispatch($"viz-ducklings-lost-{place}");
        game.RunUntil(() => game.Popup == "MissionEndedPopup", atMost: 5);
        game.RunUntil(() => game.Popup != "MissionEndedPopup" || game.ClickAway(), atMost: 10);
        game.Run(1);
        Assert.Equal("", game.Popup);
    }

    [Fact]
    public void A_hunt_counts_its_coins_at_the_upper_edge_and_is_claimed()
    {
        using var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true }, atMost: 40);
        const string Hunt = "daily-viz-coinhunt-1";
        if (!MissionManager.instance!.isMissionStarted(Hunt))
            MissionManager.instance.StartMission(Hunt, null, false);
        game.Run(8);
        EventDispatcher.Dispatch("daily-viz-coinhunt-coin-1");
        game.Run(1.5f);
        Assert.Equal("1/8", game.TextOf("CoinHuntProgressLabel"));
        for (var i = 2; i <= 8; i++)
            EventDispatcher.Dispatch($"daily-viz-coinhunt-coin-{i}");
        var coins = Coins;
        MissionManager.instance.ClaimMission(Hunt);
        MissionManager.instance.ClaimMission(Hunt);
        Assert.Equal(coins + 40, Coins);
    }

    [Fact]
    public void A_level_brings_a_task_that_comes_once()
    {
        using var game = new TestGame { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        game.RunUntil(game.ClickAway, atMost: 5);
        Assert.Equal("ranked-2", FindRanked());
        Player.instance!.avatar!.data!.SetExpAtZone("general", 4.9f);
        PlayerLevelManager.instance!.AddExpToCurrentPlayer("general", 400);
        // First the levels are celebrated.
        game.RunUntil(() => game.Popup == "MissionStartedPopup" || game.ClickAway(), atMost: 10);
        Assert.Equal("MissionStartedPopup", game.Popup);
        game.RunUntil(game.ClickAway, atMost: 5);
        Assert.Equal("ranked-2 ranked-5", FindRanked());

        for (var i = 0; i < 5; i++)
        {
            Player.instance.avatar.PlayEmoticon(Player.instance.avatar.data.inventory.emoticons[0]);
            game.Run(0.5f);
        }
        var coins = Coins;
        Claim(game);
        Assert.Equal((coins + 40, "ranked-2"), (Coins, FindRanked()));
        Travel(game, "london-landing");
        Assert.Equal("ranked-2", FindRanked());

        static string FindRanked() => string.Join(' ', MissionManager.instance!.activeMissions.Where(static mission => mission.storyline.level > 0 && mission is { daily: false, active: true }).Select(static mission => mission.name));
    }

    /// <summary>Nobody has all the tasks at once, and none is lost.</summary>
    [Fact]
    public void The_task_of_a_level_that_was_skipped_waits_for_its_turn()
    {
        using var game = new TestGame { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        game.RunUntil(game.ClickAway, atMost: 5);
        var missions = MissionManager.instance!;
        Player.instance!.avatar!.data!.SetExpAtZone("general", 4.01f);
        foreach (var expected in (string[])["ranked-2 ranked-4", "ranked-1", "ranked-3", ""])
        {
            missions.LoadRankedGlobalMissions();
            var open = missions.activeMissions.Where(static mission => mission.storyline.level > 0 && mission is { daily: false, active: true }).ToArray();
            Assert.Equal(expected, string.Join(' ', open.Select(static mission => mission.name)));
            foreach (var mission in open)
            {
                Finish(mission);
                missions.ClaimMission(mission.name);
            }
        }
    }

    [Fact]
    public void The_tasks_of_the_levels_can_be_done()
    {
        using var game = new TestGame { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        // That of the second level runs already.
        foreach (var level in (int[])[1, 4, 6, 9, 10])
            MissionManager.instance!.StartMission($"ranked-{level}", null, false);
        game.RunUntil(game.ClickAway, atMost: 10);

        game.Click("SpecialEventsButton");
        game.RunUntil(game.ClickAway, atMost: 5);
        var worn = Player.instance!.avatar!.data!.inventory.wearable.First(static item => item.equipped).guid!;
        Player.instance.avatar.UnequipItem(worn);
        Player.instance.avatar.EquipItem(worn, null);
        game.Run(0.2f);
        foreach (var city in TestGame.Cities)
        {
            Travel(game, $"{city}-landing");
            Say(game, "Abracadabra!!!");
            game.RunUntil(game.ClickAway, atMost: 5);
            MenuManager.Instance!.SetScreen("SelfieCamScreen", true);
            game.Run(1.5f);
            game.Click("ShootButton");
            game.Run(1.5f);
            game.RunUntil(game.ClickAway, atMost: 10);
            MenuManager.Instance.SetScreen("HUD", true);
            var duckling = Find(game, city)!.Position;
            WalkTo(game, duckling + new Vector3(0, 0, 1.2f));
            game.ClickWorld(duckling + new Vector3(0, 0.3f, 0));
            game.RunUntil(() => Find(game, city) == null, atMost: 6);
            game.RunUntil(game.ClickAway, atMost: 10);
        }
        Assert.Equal(["ranked-1", "ranked-10", "ranked-2", "ranked-4", "ranked-6", "ranked-9"],
            MissionManager.instance!.activeMissions.Where(IsDone).Select(static mission => mission.name).Where(static name => name.StartsWith("ranked", StringComparison.Ordinal)).Order(StringComparer.Ordinal));
    }

    [Fact]
    public void A_swap_is_paid_only_if_it_happens()
    {
        using var game = OpenDailies();
        var data = Player.instance!.avatar!.data!;
        data.SubtractCurrency("coins", Coins);
        game.Click("ReplaceMissionButton");
        game.Run(0.5f);
        Assert.Equal("OkNotificationPopup", game.Popup);
        game.RunUntil(game.ClickAway, atMost: 5);

        // It is done while the player still thinks about it.
        data.AddCurrency("coins", 100);
        var asked = Dailies.First(static mission => mission.active);
        game.Click("ReplaceMissionButton");
        game.Run(0.5f);
        Finish(asked);
        game.RunUntil(game.ClickAway, atMost: 5);
        Assert.Equal(100, Coins);
        Assert.Contains(asked, Dailies);

        MenuManager.Instance!.SetScreen("MissionsAndAchievementsScreen", false);
        game.Run(0.5f);
        asked = Dailies.First(static mission => mission.active);
        game.Click("ReplaceMissionButton");
        game.Run(0.5f);
        game.RunUntil(game.ClickAway, atMost: 5);
        Assert.Equal(90, Coins);
        Assert.DoesNotContain(asked, Dailies);
        Assert.Single(Dailies, static mission => mission.state.replaced);
    }

    /// <param name="line">Bytes a frame while he looks at his missions.</param>
    [Theory]
    [InlineData(float.PositiveInfinity)]
    [InlineData(500)]
    public void What_one_player_has_done_does_not_count_for_the_next(float line)
    {
        const string Riddle = "daily-kruger-riddle-1", Hunt = "daily-viz-coinhunt-1";
        using var game = new TestGame();
        Enter();
        if (!MissionManager.instance!.isMissionStarted(Hunt))
            MissionManager.instance.StartMission(Hunt, null, false);
        for (var i = 1; i <= 3; i++)
            EventDispatcher.Dispatch($"{Hunt[..^2]}-coin-{i}");
        // Furniture comes next, for her.
        Player.instance!.avatar!.data!.SetTrackedEvent("last_daily_reward", 4);
        game.Network.Line = line;
        OpenMissions();
        Assert.Equal(line > 500, game.Stage.Lookup.ByName("RewardIconTexture") is { Live: true });
        ActivityManager.instance!.m_eventsManager.ReportEvent("daily-riddle-answered", 1, false, false);

        game.Network.Line = float.PositiveInfinity;
        game.ChangePlayer();
        Enter();
        game.Run(1);
        Assert.NotEqual("3/8", game.TextOf("CoinHuntProgressLabel"));
        OpenMissions();
        Assert.False(game.Stage.Lookup.ByName("RewardIconTexture") is { Live: true });
        if (!MissionManager.instance.isMissionStarted(Riddle))
            MissionManager.instance.StartMission(Riddle, null, false);
        Travel(game, "kruger-landing");
        Assert.True(MissionManager.instance.FindActiveMission(Riddle)!.active);

        void Enter() => game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true } && ChatManager.instance!.ready, atMost: 40);

        void OpenMissions()
        {
            game.Run(1);
            game.Click("MissionButton");
            game.Run(0.5f);
        }
    }

    /// <summary>Whoever pulls the plug of client or server finds what the server had written by then.</summary>
    [Theory]
    [InlineData("the last goal of the day")]
    [InlineData("a claim")]
    [InlineData("a swap")]
    public void Is_written_whole_or_not_at_all(string what)
    {
        using var game = OpenDailies();
        Player.instance!.avatar!.data!.AddCurrency("coins", 100);
        var dailies = Dailies.ToArray();
        Finish(dailies[0]);
        if (what == "the last goal of the day")
            Finish(dailies[1]);
        MenuManager.Instance!.SetScreen("MissionsAndAchievementsScreen", false);
        game.Run(2);
        var written = new List<string> { ReadWritten(game) };
        if (what == "a claim")
            game.Click("ClaimRewardButton");
        else if (what == "a swap")
        {
            game.Click("ReplaceMissionButton");
            game.Run(0.5f);
            game.Click("OkCancelPopup/Panel/OkButton");
        }
        else
            Finish(dailies[2]);
        for (var i = 0; i < 30; i++)
        {
            written.Add(ReadWritten(game));
            game.Step(new FrameInput());
        }
        Assert.Equal(2, written.Distinct().Count());
        Assert.Contains($"\"balance\":{Coins}", written[^1]);
    }

    private static string ReadWritten(TestGame game)
    {
        var record = game.Network.Server.Avatars.Find(Player.instance!.avatar!.guid!)!;
        return $"{record["currencies"]!.ToJsonString()} {record["missions"]!.ToJsonString()} {record["levels"]!.ToJsonString()}";
    }

    private static IEnumerable<Mission> Dailies => MissionManager.instance!.activeMissions.Where(static mission => mission.daily);

    private static TestGame OpenDailies()
    {
        var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true }, atMost: 40);
        game.Run(1);
        game.Click("MissionButton");
        game.Run(0.5f);
        game.Click("DailyMissionsButton");
        game.Run(0.5f);
        return game;
    }

    private static void Finish(Mission mission)
    {
        foreach (var goal in mission.data.goals)
            for (var i = mission.FindGoalState(goal.guid)!.progress; i < goal.target; i++)
                EventDispatcher.Dispatch(goal.progressEvent);
    }

    /// <summary>Hears the thanks, fetches the reward, and comes back with the next wish.</summary>
    internal static void Claim(TestGame game)
    {
        game.RunUntil(() => MissionManager.instance!.activeMissions.Any(static mission => !mission.daily && IsDone(mission)), atMost: 6);
        game.RunUntil(game.ClickAway, atMost: 10);
        Assert.Equal($"{MissionManager.instance!.activeMissions.Count(IsDone) + AchievementManager.instance!.GetUnclaimedAchievements().Count}", game.TextOf("MissionNotifications/ClaimNotification/ClaimLabel"));
        game.Click("MissionButton");
        game.Run(0.5f);
        game.Click("ClaimRewardButton");
        game.Run(0.5f);
        game.RunUntil(game.ClickAway, atMost: 10);
        game.Click("MissionsAndAchievementsScreen/ExitButton");
        game.RunUntil(() => game.Screen == "HUD", atMost: 5);
        game.RunUntil(game.ClickAway, atMost: 10);
    }

    private static bool IsDone(Mission mission) => mission.state.state == MissionStateModel.MissionStatus.Complete;

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    /// <summary>Of the duck's story; those of other cities begin when one comes there.</summary>
    private static string? Running => MissionManager.instance!.activeMissions.SingleOrDefault(static mission => mission.storyline.name == "viz-ducklings" && mission.active)?.name;

    private static SceneObject? Find(TestGame game, string id) =>
        game.Stage.Lookup.All<ZoneLayer>().Select(layer => layer.objects.GetValueOrDefault(id)).FirstOrDefault(static thing => thing.Exists());

    private static void WalkTo(TestGame game, Vector3 place)
    {
        Player.instance!.avatar!.MoveTo(place);
        game.RunUntil(() => Vector3.Distance(Player.instance.avatar.Object.Position, place) < 0.7f, atMost: 20);
        game.Run(1.5f);
    }

    internal static void Say(TestGame game, string line)
    {
        Player.instance!.avatar!.Speak(HebrewInput.HebrewFix(line));
        game.Run(0.2f);
    }

    internal static void Travel(TestGame game, string zone)
    {
        ChatManager.instance!.EnterRoom(zone, null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true } zones && zones.data!.name == zone, atMost: 20);
        game.Run(0.5f);
        game.RunUntil(game.ClickAway, atMost: 10);
    }
}
