using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Net;

namespace Nuvra.Client.Tests;

/// <summary>Boosts that last a while, by the server's clock.</summary>
public sealed class BoostTests : IDisposable
{
    private const long Start = 1_700_000_000;

    private const string Config = """
        <BuffsConfig><Buffs>
          <Buff guid="double" buffType="xpboost" duration="1800" value="2"/>
          <Buff guid="triple" buffType="unheard of" duration="600" value="3"/>
          <Buff guid="feet" buffType="SpeedBoost" duration="60" value="2" foregroundColor1="255,0,0"/>
          <Buff guid="torn" duration="long"/>
          <Buff guid="behind"/>
        </Buffs></BuffsConfig>
        """;

    private readonly LoggedInPlayer m_player;
    private readonly BuffsManager m_boosts;
    private readonly NuvraTime m_time;

    public BoostTests()
    {
        var packages = new PackageSource();
        // Without the session there is no language, either.
        packages.Offer("buffs-", PackageSource.Hash('1'), ("buffs-config", Config));
        m_player = new LoggedInPlayer($$"""{"name":"Mia","trackedEvents":[{"name":"buff-id:feet","value":{{Start - 20}}}]}""", packages: packages);
        m_time = m_player.Start<NuvraTime>();
        m_time.ProcessServerTime(Start * 1000);
        m_boosts = m_player.Start<BuffsManager>();
        for (var i = 0; i < 50 && m_boosts.allBuffs == null; i++)
            m_player.Step();
        m_player.Step();
    }

    public void Dispose() => m_player.Dispose();

    private AvatarModel Record => m_player.Player.avatar!.data!;

    private string Active => string.Join(' ', m_boosts.activeBuffsByType!.Values.Select(static buff => buff?.guid ?? "-"));

    private int Left(string guid) => (int)Math.Round(m_boosts.GetBuffTimeLeft(m_boosts.GetBuffFromID(guid)).TotalSeconds);

    [Fact]
    public void What_was_started_before_goes_on_until_its_time_is_over()
    {
        Assert.Equal(["double", "triple", "feet"], m_boosts.allBuffs!.Keys);
        Assert.Equal("- - feet", Active);
        Assert.Equal(40, Left("feet"));
        Wait(39);
        Assert.Equal("- - feet", Active);
        Wait(2);
        Assert.Equal("- - -", Active);
    }

    [Fact]
    public void One_of_a_kind_ends_the_other_for_good()
    {
        m_boosts.StartBuff("double");
        Assert.Equal("double - feet", Active);
        Assert.Equal(30, new RewardModel { rewardType = RewardModel.RewardType.XP, count = 15 }.count);
        Wait(100);
        Assert.Equal(1700, Left("double"));
        m_boosts.StartBuff("double");
        Assert.Equal(1800, Left("double"));
        m_boosts.StartBuff("triple");
        m_boosts.StartBuff("no such boost");
        Wait(601);
        Assert.Equal(("- - -", 0), (Active, Record.GetTrackedEvent("buff-id:double")));
    }

    [Fact]
    public void Time_never_runs_backwards()
    {
        Wait(10);
        Assert.Equal(30, Left("feet"));
        m_time.ProcessServerTime((Start + 5) * 1000);
        Assert.Equal(30, Left("feet"));
        Wait(6);
        Assert.Equal(29, Left("feet"));
    }

    [Fact]
    public void A_boost_from_the_future_is_none()
    {
        Record.SetTrackedEvent("buff-id:feet", (int)Start + 24 * 60 * 60);
        m_player.Step();
        Assert.Equal("- - -", Active);
    }

    [Fact]
    public void After_2038_they_last_as_long()
    {
        m_time.ProcessServerTime(2_200_000_000_000);
        m_boosts.StartBuff("double");
        Assert.Equal(1800, Left("double"));
    }

    [Fact]
    public void Somebody_elses_boosts_are_not_ones_own()
    {
        m_boosts.StartBuff("double");
        Record.name = "Noam";
        Record.trackedEvents = [];
        m_player.Step();
        Assert.Equal("- - -", Active);
    }

    [Theory]
    [InlineData(59.4, "59")]
    [InlineData(7, "07")]
    [InlineData(61, "0:01:01")]
    [InlineData(3725, "1:02:05")]
    [InlineData(93600, "26:00:00")]
    public void The_time_left_is_written_short(double seconds, string text) => Assert.Equal(text, BuffProgressItem.Write(seconds));

    private void Wait(int seconds)
    {
        for (var i = 0; i < seconds; i++)
            m_player.Step(1);
    }
}
