using Newtonsoft.Json.Linq;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Net;
using Nuvra.Protocol;
using Status = Nuvra.Client.Data.MissionStateModel.MissionStatus;

namespace Nuvra.Client.Tests;

/// <summary>How missions start, count, end, pay and follow one another.</summary>
public sealed class MissionTests : IDisposable
{
    private const long Noon = 1_800_014_400_000;
    private const long Hour = 3_600_000;

    private readonly List<string> m_heard = [];
    private LoggedInPlayer m_game = null!;
    private MissionManager m_missions = null!;

    private AvatarModel Record => m_game.Player.avatar!.data!;

    private string Running => string.Join(' ', m_missions.activeMissions.Select(static mission => $"{mission.name}:{mission.state.state}"));

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void A_goal_counts_its_event_and_a_finished_mission_is_paid_once()
    {
        Begin(Story("duck", "first", "second"), Mission("first", "duck", next: "second", coins: 5, goals: ["tap:2", "dance:1"]), Mission("second", "duck", goals: ["tap:1"]));
        m_missions.StartStoryline("duck");
        m_missions.StartStoryline("duck");
        Raise("tap dance dance tap tap");
        Assert.Equal("started first|first tap|first dance|reached dance|first tap|reached tap|complete first", Heard());
        Assert.Equal("first:Complete", Running);
        m_missions.ClaimMission("first");
        m_missions.ClaimMission("first");
        Assert.Equal("removed first|started second", Heard().Replace("claimed first|", "", StringComparison.Ordinal));
        Assert.Equal(5, Record.GetCurrencyBalance("coins"));

        // Without a reward there is nothing to claim, and the last one stays: its story does not begin again.
        Raise("tap");
        Assert.Equal("second:Claimed", Running);
        m_missions.StartStoryline("duck");
        Assert.Equal("second", Record.missions.Single().guid);
    }

    /// <summary>Each case: what kind of mission runs out while it is active, and what it is then and pays.</summary>
    [Theory]
    [InlineData(true, false, Status.Complete, 5)]
    [InlineData(false, true, Status.Claimed, 0)]
    public void What_runs_out_counts_no_longer(bool timed, bool expires, Status state, int paid)
    {
        Begin(Story("duck", "short"), Mission("short", "duck", coins: 5, goals: ["tap:1"], change: model =>
        {
            (model.timed, model.duration) = (timed, TimeSpan.FromHours(1));
            (model.expires, model.expiration) = (expires, Utils.DateTimeFromEpochMiliseconds(Noon + Hour));
        }));
        m_missions.StartStoryline("duck");
        SetTime(Noon + 2 * Hour);
        Assert.Equal(state, m_missions.activeMissions.Single().state.state);
        if (state == Status.Complete)
            m_missions.ClaimMission("short");
        Raise("tap");
        Assert.Equal(("short:Claimed", paid), (Running, Record.GetCurrencyBalance("coins")));
    }

    [Fact]
    public void What_the_record_tells_goes_on()
    {
        Begin(Story("duck", "first", "second"), Mission("first", "duck", next: "second"), Mission("second", "duck", goals: ["tap:3"]),
            Story("days", "d1", "d2", "d3") with { Daily = 1 }, Mission("d1", "days", goals: ["x:1"]), Mission("d2", "days", goals: ["x:1"]), Mission("d3", "days", goals: ["x:1"]),
            Saved("gone", Status.Active), Saved("first", Status.Claimed), Saved("d1", Status.Complete), Saved("d2", Status.Complete), Saved("d3", Status.Complete));
        Assert.Equal("d1:Complete d2:Complete second:Active", Running);
        Assert.Equal("d1 d2 second", string.Join(' ', Record.missions.Select(static entry => entry.guid)));
    }

    [Fact]
    public void Each_day_brings_new_missions_but_what_is_done_can_still_be_claimed()
    {
        string[] names = ["d1", "d2", "d3", "d4"];
        Begin([Story("days", names) with { Daily = 1 }, .. names.Select(static name => Mission(name, "days", coins: 4, goals: [$"{name}:1"]))]);
        var today = m_missions.activeMissions.Select(static mission => mission.name).ToArray();
        Assert.Equal(2, today.Distinct().Count());

        var swapped = today[0];
        Assert.True(m_missions.ReplaceDaily(swapped));
        Assert.DoesNotContain(swapped, Running, StringComparison.Ordinal);
        var replacement = m_missions.activeMissions[^1].name;
        Assert.False(m_missions.ReplaceDaily(replacement));
        Raise(today[1]);
        SetTime(Noon + 24 * Hour);
        Assert.Equal(2, m_missions.activeMissions.Count);
        Assert.True(m_missions.activeMissions[0] is { state.state: Status.Complete } done && done.name == today[1]);
        Assert.True(m_missions.activeMissions[1] is { active: true, state.replaced: false });

        // The first reward would be a sticker that one has.
        Raise(m_missions.activeMissions[1].name);
        Assert.Equal(2, Record.GetTrackedEvent("last_daily_reward"));
        Assert.Equal(7, Record.GetCurrencyBalance("coins"));
        m_missions.ClaimMission(today[1]);
        Assert.Equal(11, Record.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void A_swap_after_a_new_rank_does_not_bring_the_same_task_again()
    {
        string[] titles = ["a", "b", "c", "d"];
        Begin([.. new[] { 1, 2 }.SelectMany(rank => titles.Select(title => Mission($"{title}-{rank}", $"days-{rank}", change: model => model.displayName = title))
            .Prepend(Story($"days-{rank}", $"a-{rank}") with { Daily = rank }))]);
        for (var i = 0; i < 10; i++)
        {
            Record.levels = [new() { guid = AvatarModel.GENERAL_LEVEL, xp = i % 2 == 0 ? 9 : 1 }];
            var swapped = m_missions.activeMissions[0];
            swapped.state.replaced = false;
            Assert.True(m_missions.ReplaceDaily(swapped.name));
            Assert.Equal(3, m_missions.activeMissions.Append(swapped).DistinctBy(static mission => mission.data.displayName).Count());
        }
    }

    // ---- What the server knows

    private sealed record Entry(object Model)
    {
        public int Daily { get; init; }
    }

    private static Entry Story(string name, params string[] missions) => new(new StorylineModel { name = name, firstMission = missions[0] });

    /// <param name="name">Of the mission.</param>
    /// <param name="story">To which it belongs.</param>
    /// <param name="next">What follows.</param>
    /// <param name="coins">The reward.</param>
    /// <param name="goals">The event and how often it is to come: "tap:2".</param>
    /// <param name="change">Whatever else is special.</param>
    private static Entry Mission(string name, string story, string next = "", int coins = 0, string[]? goals = null, Action<MissionModel>? change = null)
    {
        var model = new MissionModel
        {
            name = name, displayName = name, storyLine = story, nextMission = next, rewards = coins == 0 ? [] : [new RewardModel { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = coins }],
            goals = [.. (goals ?? []).Select(static goal => goal.Split(':')).Select(static goal => new GoalTargetModel { guid = goal[0], progressEvent = goal[0], target = int.Parse(goal[1], System.Globalization.CultureInfo.InvariantCulture) })],
        };
        change?.Invoke(model);
        return new Entry(model);
    }

    private static Entry Saved(string name, Status state) => new(new MissionStateModel { guid = name, state = state, startTime = Utils.DateTimeFromEpochMiliseconds(Noon) });

    /// <summary>Logs in and waits until the missions are there.</summary>
    private void Begin(params Entry[] entries)
    {
        var packages = new PackageSource();
        Config.Instance!.ParseConfig("""<Config><Entry name="daily_mission_count" type="int" value="2"/></Config>""");
        packages.Offer("data_he_il", PackageSource.Hash('1'), ("daily_mission_rewards", """
            <DailyMissionRewards><Rewards><Reward number="1" type="emoticon" guid="hug" count="1"/><Reward number="2" type="currency" guid="coins" count="7"/></Rewards></DailyMissionRewards>
            """), ("levels", """<Levels><LevelGroup id="general"><a xp="100"/></LevelGroup><Segments><Segment rank="1" minimumLevel="0" maximumLevel="8"/><Segment rank="2" minimumLevel="9" maximumLevel="9"/></Segments></Levels>"""));
        m_game = new LoggedInPlayer($$"""{"inventory":{"emoticons":["hug"]},"missions":{{entries.Select(static entry => entry.Model).OfType<MissionStateModel>().ToArray().AsJSON()}}}""", packages: packages);
        var levels = m_game.Start<Economy.PlayerLevelManager>();
        m_game.Start<NuvraTime>().ProcessServerTime(Noon);
        for (var i = 0; i < 50 && !levels.initialized; i++)
            m_game.Step();
        m_missions = m_game.Start<MissionManager>();
        Listen();
        var stories = entries.Where(static entry => entry.Model is StorylineModel).Select(static entry =>
        {
            var story = (StorylineModel)entry.Model;
            (story.daily, story.level) = (entry.Daily > 0, entry.Daily);
            return story;
        }).ToArray();
        m_game.Answer("mission/get_data_lzs", new JObject
        {
            ["mission"] = LzString.Compress(entries.Select(static entry => entry.Model).OfType<MissionModel>().ToArray().AsJSON()), ["story"] = LzString.Compress(stories.AsJSON()),
        }.ToString());
        for (var i = 0; !m_missions.initialized; i++)
        {
            Assert.True(i < 50);
            m_game.Step();
        }
        Heard();
    }

    private void SetTime(long milliseconds)
    {
        NuvraTime.instance!.ProcessServerTime(milliseconds);
        for (var i = 0; i < 3; i++)
            m_game.Step();
    }

    private static void Raise(string events)
    {
        foreach (var name in events.Split(' '))
            EventDispatcher.Dispatch(name);
    }

    private void Listen()
    {
        MissionManager.OnMissionStarted += mission => m_heard.Add($"started {mission.name}");
        MissionManager.OnMissionProgress += (mission, goal) => m_heard.Add($"{mission.name} {goal}");
        MissionManager.OnMissionGoalComplete += (_, goal) => m_heard.Add($"reached {goal}");
        MissionManager.OnMissionComplete += mission => m_heard.Add($"complete {mission.name}");
        MissionManager.OnMissionClaimed += (mission, _) => m_heard.Add($"claimed {mission.name}");
        MissionManager.OnMissionRemoved += mission => m_heard.Add($"removed {mission.name}");
    }

    private string Heard()
    {
        var heard = string.Join('|', m_heard);
        m_heard.Clear();
        return heard;
    }
}
