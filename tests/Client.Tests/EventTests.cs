using Newtonsoft.Json.Linq;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Net;
using Nuvra.Protocol;
using EventState = Nuvra.Client.Data.EventModel.EventState;
using ScoringType = Nuvra.Client.Data.EventMissionMetaDataModel.ScoringType;

namespace Nuvra.Client.Tests;

/// <summary>How the missions of an event count, and what the server hears of it.</summary>
public sealed class EventTests : IDisposable
{
    private LoggedInPlayer m_game = null!;
    private EventManager m_events = null!;

    private AvatarModel Record => m_game.Player.avatar!.data!;

    public void Dispose() => m_game.Dispose();

    /// <summary>Each case: the goals with their targets, what happens, the reports that go out, the score, and the coins. The game's best is 340.</summary>
    [Theory]
    [InlineData(ScoringType.Cumulative, 0, "tap:2", "tap tap tap tap tap", "10 10", 20, 0)]
    [InlineData(ScoringType.OneTime, 0, "tap:1 dance:2", "dance tap dance dance tap", "10 10", 10, 5)]
    [InlineData(ScoringType.OneTime, 3, "tap:5", "tap tap tap tap tap", "", 0, 0)]
    [InlineData(ScoringType.BestActivityScore, 2, "tap:1", "tap tap tap", "340 340", 340, 0)]
    public void A_mission_tells_what_it_has_reached(ScoringType scoring, int attempts, string goals, string happenings, string reports, int score, int coins)
    {
        Begin(new() { name = "m", scoringType = scoring, value = 10, attempts = attempts }, goals);
        ActivityManager.instance!.CacheBestScore(340);
        foreach (var happening in happenings.Split(' '))
            EventDispatcher.Dispatch(happening);
        m_game.Step();
        Assert.Equal(reports, string.Join(' ', m_game.Waiting("events/progress").Select(static report => report["score"])));
        Assert.Equal((score, coins), (m_events.activeMissions.Single().missionScore, Record.GetCurrencyBalance("coins")));
    }

    [Fact]
    public void What_was_reached_before_goes_on()
    {
        const string Before = """
            "eventMissions":[{"guid":"m","goals":[{"guid":"tap","progress":1}]},{"guid":"of another event"}],"events":[{"eventId":"fair","missionName":" M ","score":500,"timesCompleted":1}]
            """;
        Begin(new() { name = "m", scoringType = ScoringType.BestActivityScore }, "tap:2", Before);
        ActivityManager.instance!.CacheBestScore(340);
        EventDispatcher.Dispatch("tap");
        Assert.Equal("500", string.Join(' ', m_game.Waiting("events/progress").Select(static report => report["score"])));
        Assert.Equal(["m", "of another event"], Record.eventMissions.Select(static entry => entry.guid));
    }

    /// <summary>One that made room for another has left no state behind: only the server knows that it was done and paid.</summary>
    [Fact]
    public void What_the_server_has_heard_of_does_not_begin_again()
    {
        Begin(new() { name = "m", scoringType = ScoringType.OneTime }, "tap:1", """ "events":[{"eventId":"fair","missionName":"m","score":10,"timesCompleted":1}] """);
        Assert.Empty(m_events.activeMissions);
    }

    [Fact]
    public void The_world_opens_without_events_too()
    {
        Begin(null, "");
        Assert.Null(m_events.CurrentEvent);
    }

    [Theory]
    [InlineData("Active 1 9, Active 3 5, Active 3 7", 1)]
    [InlineData("Ended 1 2, Preview 8 9, Ended 3 4", 1)]
    [InlineData("Preview 8 20, Active 1 2", 1)]
    [InlineData("", -1)]
    public void One_event_counts(string events, int chosen)
    {
        Begin(null, "");
        EventModel[] models = [.. events.Split(", ", StringSplitOptions.RemoveEmptyEntries).Select(static text => text.Split(' ')).Select(static parts => new EventModel
        {
            eventState = Enum.Parse<EventState>(parts[0]), eventStartDate = new DateTime(2030, 1, int.Parse(parts[1], null)), eventEndDate = new DateTime(2030, 1, int.Parse(parts[2], null)),
        })];
        Assert.Equal(chosen, Array.IndexOf(models, EventMissionDatabase.Choose(models)));
    }

    /// <summary>Logs in during the event "fair", which has one mission.</summary>
    /// <param name="meta">How it counts; none if the server cannot tell of any event.</param>
    /// <param name="goals">"tap:2": the event and how often it is to come.</param>
    /// <param name="record">More of the avatar's record.</param>
    private void Begin(EventMissionMetaDataModel? meta, string goals, string record = "\"name\":\"Mia\"")
    {
        var packages = new PackageSource();
        packages.Offer("data_he_il", PackageSource.Hash('1'), ("daily_mission_rewards", "<DailyMissionRewards/>"), ("activities", "<Activities/>"));
        m_game = new LoggedInPlayer($"{{{record}}}", packages: packages);
        m_game.Start<NuvraTime>().ProcessServerTime(1_800_000_000_000);
        m_game.Start<ActivityManager>();
        var missions = m_game.Start<MissionManager>();
        var mission = new MissionModel
        {
            name = "m", hideStartMessage = true, hideEndMessage = true, rewards = [new RewardModel { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = 5 }],
            goals = [.. goals.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static goal => goal.Split(':')).Select(static goal => new GoalTargetModel { guid = goal[0], progressEvent = goal[0], target = int.Parse(goal[1], null) })],
        };
        m_game.Answer("mission/get_data_lzs", new JObject { ["mission"] = LzString.Compress(new[] { mission }.AsJSON()), ["story"] = LzString.Compress("[]") }.ToString());
        WaitFor(missions);
        m_events = m_game.Start<EventManager>();
        if (meta != null)
            m_game.Answer("events/list", new[] { new EventModel { guid = "fair", eventState = EventState.Active, missions = [meta] } }.AsJSON());
        else
            for (var tries = 0; tries < 3; tries++)
            {
                m_game.Answer("events/list", null);
                m_game.Step(2.1f);
            }
        WaitFor(m_events);
        Assert.Empty(m_game.Waiting("events/list"));
    }

    private void WaitFor(ManagerBase manager)
    {
        for (var i = 0; !manager.initialized; i++)
        {
            Assert.True(i < 50);
            m_game.Step();
        }
    }
}
