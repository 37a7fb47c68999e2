using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>A timed event as players live through it. The first one runs when the test's time begins, for three days and a half.</summary>
[Collection("One game at a time")]
public sealed class EventTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    private static AvatarModel Record => Player.instance!.avatar!.data!;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void Two_players_meet_on_the_leaderboard_and_the_event_passes()
    {
        var rival = "";
        using (var game = Enter(TimeSpan.Zero))
        {
            // The places are decorated, and whoever dances beside the host is seen.
            Assert.Contains(game.Stage.Lookup.All<ZoneLayer>(), static layer => layer.objects.ContainsKey("event-host"));
            Player.instance!.avatar!.MoveTo(new(1.9f, 0, 0.9f));
            game.Run(2);
            Player.instance.avatar.Emote("Dance1");
            game.Run(1);
            Assert.Equal(10, EventManager.instance!.activeMissions.Single(static mission => mission.name.StartsWith("lanterns-dance", StringComparison.Ordinal)).missionScore);

            var other = game.Meet();
            rival = (string)other.Get("avatar/get_names", new { guids = new[] { other.Avatar } })[0]!["name"]!;
            foreach (var report in EventManager.instance.activeMissions.Take(2))
                other.Get("events/progress", new { eventId = report.eventModel.guid, missionName = report.name, score = 0 });
            game.Click("SpecialEventsButton");
            game.RunUntil(() => game.TextOf("MissionsCountLabel") == "5/1", 5);
            game.RunUntil(() => Leaders(game) == $"{rival} 60, {Record.name} 10", 5);
            Assert.Equal(("10", "3"), (game.TextOf("CurrentScoreLabel"), game.TextOf("ActiveEndDaysNumberLabel")));
        }
        using (var game = Enter(TimeSpan.FromDays(4)))
        {
            game.Click("SpecialEventsButton");
            game.RunUntil(() => Leaders(game) == $"{rival} 60, {Record.name} 10", 5);
            Assert.Equal("05/12/2026", game.TextOf("EventEndDateLabel"));
        }
        using (var game = Enter(TimeSpan.FromDays(6)))
        {
            game.Click("SpecialEventsButton");
            game.Run(1);
            Assert.Equal(("The Great Snail Race", "1", "10"), (game.TextOf("PreviewEventPage/Ribbon/EventNameLabel"), game.TextOf("DaysNumberLabel"), game.TextOf("PreviewEndNumberLabel")));
            game.Click("PreviewEventPage/BackButton");
            Assert.Equal("HUD", game.Screen);
        }
    }

    /// <summary>Each case: half a minute before one begins or ends, and what its page shows then.</summary>
    [Theory]
    [InlineData(7.4995, 5, "MissionsCountLabel", "5/0")]
    [InlineData(3.4995, 0, "EventEndDateLabel", "05/12/2026")]
    public void Who_plays_on_while_an_event_begins_or_ends_need_not_log_in_again(double days, int missions, string label, string text)
    {
        using var game = Enter(TimeSpan.FromDays(days));
        Assert.NotEqual(missions, EventManager.instance!.activeMissions.Count);
        game.FrameSeconds = 0.5f;
        game.RunUntil(() => EventManager.instance.activeMissions.Count == missions, 120);
        game.RunUntil(() => missions > 0 == game.Stage.Lookup.All<ZoneLayer>().Any(static layer => layer.objects.ContainsKey("event-host")), 5);
        game.Click("SpecialEventsButton");
        game.RunUntil(() => game.TextOf(label) == text, 5);
    }

    /// <summary>Each case: the event's turn, a mission of it, and what a player does on the beach, beside the event's host.</summary>
    [Theory]
    [InlineData(1, "snails-cheer", "say")]
    [InlineData(2, "cakes-sticker", "sticker")]
    [InlineData(2, "cakes-photo", "photo")]
    [InlineData(3, "space-wave", "dance")]
    [InlineData(3, "space-friend", "friend")]
    public void What_the_guests_wish_for_can_be_done(int turn, string name, string deed)
    {
        using var game = Enter(TimeSpan.FromDays(14 * turn));
        var own = Player.instance!.avatar!;
        own.MoveTo(new(2, 0, 1.6f));
        game.Run(2);
        switch (deed)
        {
            case "say":
                own.Speak("Go!");
                break;
            case "sticker":
                own.PlayEmoticon(Record.inventory.emoticons[0]);
                break;
            case "photo":
                MenuManager.Instance!.SetScreen("SelfieCamScreen", true);
                game.Run(1.5f);
                game.Click("ShootButton");
                break;
            case "dance":
                own.Emote("Dance1");
                break;
            case "friend":
                Record.AddFriend(game.Meet().Avatar);
                break;
        }
        game.RunUntil(() => EventManager.instance!.activeMissions.Single(mission => mission.name.StartsWith(name, StringComparison.Ordinal)).missionScore > 0, 5);
        // It has paid already: nobody is sent to fetch a prize.
        game.Run(0.5f);
        Assert.False(game.Stage.Lookup.ByName("PrizeWaits") is { Live: true });
    }

    /// <summary>A first photo or friend may fulfil what an event wishes for. Who has not looked at its page would wonder at the thanks.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Only_who_knows_of_an_event_is_thanked_for_it(bool hasLooked)
    {
        using var game = Enter(TimeSpan.FromDays(14 * 3));
        if (hasLooked)
        {
            game.Click("SpecialEventsButton");
            game.Run(0.5f);
            game.Click("EventScreen/ExitButton");
        }
        var coins = Record.GetCurrencyBalance("coins");
        Record.AddFriend(game.Meet().Avatar);
        game.RunUntil(() => Record.GetCurrencyBalance("coins") == coins + 40, 5);
        Assert.Equal(hasLooked, PopupManager.Instance!.IsOpen("MissionEndedPopup"));
    }

    [Fact]
    public void A_round_of_a_game_counts_once_one_is_back()
    {
        using var game = Enter(TimeSpan.FromDays(28));
        Game.instance!.StartActivity("activity-2048-icecream", false);
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, 20);
        ActivityBase.current!.SetScore(250);
        ActivityBase.current.DispatchActivityComplete(false);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", 10);
        // Another round is begun, and left at once.
        ActivityManager.instance!.ResetActivity();
        game.Run(1);
        game.Click("Devad2048ExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", 10);
        Assert.Equal(0, ActivityBase.current.score);
        Game.instance.ResumeGame();
        var mission = EventManager.instance!.activeMissions.Single(static mission => mission.name.StartsWith("cakes-icecream", StringComparison.Ordinal));
        game.RunUntil(() => mission.missionScore > 0, 20);
        game.Run(1);
        Assert.Equal((250, 1), (mission.missionScore, mission.meta!.playerAttempts));
        Assert.Equal(200, game.Network.Server.Scores.Read(mission.eventModel.guid!, 0, 1, null).Single().Score);
    }

    /// <summary>Somebody dances and finds the last of six fireflies, and so many frames later something breaks down.</summary>
    [Theory]
    [InlineData("all", 0)]
    [InlineData("all", 1)]
    [InlineData("all", 2)]
    [InlineData("game", 1)]
    [InlineData("server", 1)]
    [InlineData("line", 1)]
    public void A_reward_is_neither_lost_nor_paid_twice_and_points_stay_as_the_server_has_them(string broken, int frames)
    {
        var game = Enter(TimeSpan.Zero);
        game.Expect("Client deauthorized");
        var coins = Record.GetCurrencyBalance("coins");
        foreach (var city in TestGame.Cities.SkipLast(1))
            EventDispatcher.Dispatch($"lanterns-lost-in-{city}");
        game.Run(1);
        Do();
        for (var i = 0; i < frames; i++)
            game.Step(new FrameInput());
        if (broken is "all" or "server")
            game.Network.Stop();
        else if (broken == "line")
            game.Network.Close(gateway: false, 0, "The connection broke");
        if (broken is "all" or "game")
        {
            game.Dispose();
            game = Enter(TimeSpan.Zero);
        }
        else
        {
            game.Run(1);
            if (broken == "server")
                game.Network.Start();
            game.RunUntil(() => game.ClickAway() && game.Screen == "HUD" && EventManager.instance is { initialized: true } && ZoneManager.instance is { ready: true }, 60);
        }
        var points = Points;
        Assert.Equal(CountPoints(game), points);
        for (var i = 0; i < 2; i++)
        {
            Do();
            game.Run(1);
        }
        Assert.Single(Record.inventory.wearable, static item => item.guid == "firefly-wings");
        Assert.Equal(coins + 80, Record.GetCurrencyBalance("coins"));
        Assert.Equal(CountPoints(game), Points);
        Assert.InRange(Points - points, 20, 30);
        game.Dispose();

        static void Do()
        {
            EventDispatcher.Dispatch("lanterns-danced");
            EventDispatcher.Dispatch($"lanterns-lost-in-{TestGame.Cities[^1]}");
        }
    }

    private static int Points => (int)EventManager.instance!.activeMissions.Sum(static mission => mission.weightedScore);

    private static int CountPoints(TestGame game) => game.Network.Server.Scores.Read(EventManager.instance!.CurrentEvent!.guid!, 0, 1, null).Single().Score;

    private TestGame Enter(TimeSpan later)
    {
        var game = new TestGame(folder: m_folder) { HasEvent = true };
        game.Skip(later);
        game.RunUntil(() => game.Screen == "HUD" && EventManager.instance is { initialized: true } && ZoneManager.instance is { ready: true }, 40);
        // Events are for those who know their way already.
        Record.SetExpAtZone(AvatarModel.GENERAL_LEVEL, 2.1f);
        Record.SetTrackedEvent(Client.Economy.GradeUpPopup.LAST_LEVEL, 2);
        game.Run(1);
        return game;
    }

    private static string Leaders(TestGame game) => string.Join(", ", game.Stage.Lookup.All<ActivityLeaderboardItem>()
        .Where(static row => row.Object.Live).Select(static row => $"{row.NameLabel.Text} {row.ScoreLabel.Text}"));
}
