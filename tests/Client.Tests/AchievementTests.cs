using System.Globalization;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Net;

namespace Nuvra.Client.Tests;

/// <summary>How achievements begin, count, end, pay and last.</summary>
public sealed class AchievementTests : IDisposable
{
    private const long Noon = 1_800_014_400_000;

    private LoggedInPlayer m_game = null!;
    private AchievementManager m_achievements = null!;

    private AvatarModel Record => m_game.Player.avatar!.data!;

    private string Active => string.Join(' ', m_achievements.GetAchievementList().Select(static achievement => $"{achievement.id}:{(achievement.claimed ? "claimed" : $"{achievement.GetProgress()}/{achievement.GetMaxProgress()}")}"));

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void An_achievement_is_paid_once_and_opens_the_next()
    {
        const string List = """
            [{"id":"friend","category":"Social","goals":[{"type":"Add-Friend","count":1}],"rewards":[{"rewardType":"Currency","guid":"coins","count":5}]},
            {"id":"rich","category":"general","goals":[{"type":"earn-currency","currency":"coins","amount":50}]},
            {"id":"friends","previous":["friend"],"goals":[{"type":"add-friend","count":3}]},
            {"id":"riddle","previous":["needs-riddle"],"goals":[{"type":"daily-riddle","days":1}]}]
            """;
        Begin(List);
        var reported = new NotedEvents(m_game.Source.Wire.Stage);
        m_achievements.Claim("friend");
        Assert.Equal("rich:0/50 friend:0/1", Active);

        Record.AddFriend("fox");
        Record.AddFriend("duck");
        Record.AddCurrency("coins", 20);
        Record.SubtractCurrency("coins", 10);
        m_game.Step();
        Assert.Equal("friend:1/1 rich:10/50", Active);
        m_achievements.Claim("friend");
        m_achievements.Claim("friend");
        Assert.Equal("rich:10/50 friends:0/3 friend:claimed", Active);
        Assert.Equal(15, Record.GetCurrencyBalance("coins"));
        Assert.Equal(["achievement_Completed friend Social", "achievement_Claimed friend Social", "achievement_Unlocked friends General"], reported.Heard.Where(static text => text.StartsWith("achievement", StringComparison.Ordinal)));

        // Another session begins with what was saved, and the old goals hear nothing any more.
        Record.AddFriend("owl");
        m_game.Step();
        var saved = $$"""{"achievementState":{{Record.achievementState.AsJSON()}},"completedAchievements":{{Record.completedAchievements.AsJSON()}} }""";
        m_achievements.Teardown();
        Record.AddFriend("cat");
        m_game.Dispose();
        Begin(List, saved);
        Assert.Equal("rich:15/50 friends:1/3 friend:claimed", Active);
    }

    /// <summary>Each case: the goal, what the record keeps of it, what happens ("/" ends a frame), and how far the goal is then.</summary>
    [Theory]
    [InlineData("'activity-event','mode':'Alltime','count':10,'events':['hit']", "", "hit+2 hit+3 other+4/hit+1", 6)]
    [InlineData("'activity-event','mode':'Alltime','count':5,'events':['hit']", "", "hit+2.9 hit+9", 5)]
    [InlineData("'activity-event','mode':'Alltime','count':50,'events':['high']", "'count':4", "high^12/high^9/high^15", 15)]
    [InlineData("'activity-event','mode':'Session','count':50,'events':['hit']", "'count':4", "hit+3/hit+3", 6)]
    [InlineData("'activity-event','mode':'Alltime','count':50,'events':['plain']", "", "plain=2 plain=3/plain=4", 7)]
    [InlineData("'get-emoticon','emoticon':'owned','count':1", "", "", 1)]
    [InlineData("'get-emoticon','count':5", "", "sticker:a sticker:a sticker:b/sticker:c", 2)]
    [InlineData("'reach-rank','exp':'viz','rank':2", "", "", 1)]
    [InlineData("'reach-rank','exp':'general','rank':2", "", "", 0)]
    [InlineData("'daily-login','days':7", "", "", 1)]
    [InlineData("'daily-login','days':7", "'count':3,'lastLogin':'2027-01-15T02:00:00Z'", "", 3)]
    [InlineData("'daily-login','days':7", "'count':3,'lastLogin':'2027-01-14T06:00:00Z'", "", 4)]
    [InlineData("'daily-login','days':7", "'count':3,'lastLogin':'2027-01-13T10:00:00Z'", "", 1)]
    [InlineData("'avatar-age','days':30", "", "", 45)]
    [InlineData("'place-furniture','itemCount':9", "", "", 2)]
    [InlineData("'add-friend','count':9", "'type':'send-mail','count':7", "", 0)]
    [InlineData("'enter-player-room','count':3", "'visited':null", "", 0)]
    public void A_goal_counts_what_it_is_meant_to(string goal, string state, string happenings, int expected)
    {
        var type = goal.Split('\'')[1];
        var saved = state.Length == 0 ? "[]" : $"[{{'id':'a','index':0,{(state.Contains("'type'", StringComparison.Ordinal) ? "" : $"'type':'{type}',")}{state}}}]";
        Begin($"[{{'id':'a','goals':[{{'type':{goal}}},{{'type':'send-mail','count':99}}]}}]".Replace('\'', '"'), $$"""
            {"achievementState":{{saved.Replace('\'', '"')}},"creationDate":{{Noon - 45L * 24 * 3_600_000}},"levels":[{"guid":"viz","xp":2.7}],
            "inventory":{"emoticons":["owned"],"room":[{"guid":"lamp","placed":true},{"guid":"lamp","placed":true},{"guid":"bed"}]} }
            """);
        var events = new ActivityEventsManager();
        foreach (var frame in happenings.Split('/'))
        {
            foreach (var happening in frame.Split(' ', StringSplitOptions.RemoveEmptyEntries))
                if (happening.StartsWith("sticker:", StringComparison.Ordinal))
                    Record.AddEmoticon(happening);
                else
                {
                    var sign = happening.IndexOfAny(['+', '^', '=']);
                    events.ReportEvent(happening[..sign], float.Parse(happening[(sign + 1)..], CultureInfo.InvariantCulture), happening[sign] == '+', happening[sign] == '^');
                }
            m_game.Step();
        }
        Assert.Equal(expected, m_achievements.ActiveAchievements.Single().goals[0].Current());
    }

    /// <summary>Nobody is kept out, and nothing that was achieved is lost.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData("""[{"id":"a","goals":[{"type":"grow-wings"}]}]""")]
    public void Without_a_list_one_plays_on_and_keeps_what_one_has(string? list)
    {
        Begin(list, """{"achievementState":[{"id":"a","type":"send-mail","index":0,"count":3}],"completedAchievements":["b"]}""");
        Assert.Empty(m_achievements.GetAchievementList());
        Record.AddFriend("fox");
        m_game.Step();
        Assert.Equal((3, "b"), (((AchievementCountState)Record.achievementState!.Single()).count, Record.completedAchievements.Single()));
    }

    private void Begin(string? list, string record = "{}")
    {
        var packages = new PackageSource();
        if (list != null)
            // The test plays without the class that knows the language.
            packages.Offer("achivements_", PackageSource.Hash('1'), ("achivements-config", list));
        m_game = new LoggedInPlayer(record, packages: packages);
        m_game.Start<NuvraTime>().ProcessServerTime(Noon);
        m_game.Start<ActivityManager>();
        m_achievements = m_game.Start<AchievementManager>();
        for (var i = 0; !m_achievements.initialized; i++)
        {
            Assert.True(i < 100);
            m_game.Step(0.1f);
        }
        m_game.Step();
    }
}
