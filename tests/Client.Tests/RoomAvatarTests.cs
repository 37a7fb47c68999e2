using Newtonsoft.Json.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;

namespace Nuvra.Client.Tests;

/// <summary>Who is seen in a room, in whatever order the server's answers and the others' messages come.</summary>
public sealed class RoomAvatarTests : IDisposable
{
    private const string Looks = "avatar/get_visuals";

    private readonly LoggedInPlayer m_game = new();

    public void Dispose() => m_game.Dispose();

    /// <summary>
    /// Each case: what happens one after the other, and who stands there at the end, those in brackets unseen. "looks" and
    /// "clothes" are answers; "slow" wears something, so that it takes until then to build.
    /// </summary>
    [Theory]
    [InlineData("room:a,b looks sync:a", "a (b)")]
    [InlineData("room:a sync:a looks", "a")]
    [InlineData("room: joined:slow looks joined:b sync:b sync:slow clothes looks", "b slow")]
    [InlineData("room:slow,a sync:slow sync:a looks clothes joined:a looks left:a", "slow")]
    [InlineData("room: joined:a sync:a left:a looks", "")]
    [InlineData("room:a room:b looks looks sync:a sync:b", "b")]
    [InlineData("room:me,a looks sync:me sync:a", "a")]
    [InlineData("hide room:a,b looks sync:a", "(a) (b)")]
    [InlineData("hide room:a,b looks sync:a show", "a (b)")]
    public void Everybody_who_is_there_is_seen_once_their_place_is_known(string happens, string seen)
    {
        foreach (var step in happens.Split(' '))
            Play(step.Split(':')[0], step.Split(':')[^1]);
        for (var i = 0; i < 10; i++)
            m_game.Step();
        var others = m_game.Source.Wire.Stage.Lookup.All<PlayerAvatar>().Where(static avatar => !avatar.emitMessages && avatar.Object.Live).OrderBy(static avatar => avatar.guid);
        Assert.Equal(seen, string.Join(' ', others.Select(static avatar => avatar.visual.hidden ? $"({avatar.guid})" : avatar.guid)));
    }

    [Theory]
    [InlineData("room:a looks sync:a dance:a", "a")]
    [InlineData("room:a sync:a dance:a looks", "a")]
    [InlineData("room:slow looks sync:slow dance:slow clothes", "slow")]
    [InlineData("room:a sync:a dance:a sync:a looks", "")]
    public void Who_comes_late_sees_dancers_dance(string happens, string dancers)
    {
        var seen = new List<string>();
        PlayerAvatar.OnAvatarPlayedEmote += (avatar, emote) => seen.Add(avatar.guid);
        foreach (var step in happens.Split(' '))
            Play(step.Split(':')[0], step.Split(':')[^1]);
        for (var i = 0; i < 10; i++)
            m_game.Step();
        Assert.Equal(dancers, string.Join(' ', seen));
    }

    /// <summary>Others walk twice as fast with one, so without it they would fall behind.</summary>
    [Theory]
    [InlineData("room:a sync:a boost:a looks")]
    [InlineData("room:slow looks sync:slow boost:slow clothes")]
    public void A_boost_counts_that_begins_before_its_owner_is_built(string happens)
    {
        foreach (var step in happens.Split(' '))
            Play(step.Split(':')[0], step.Split(':')[^1]);
        for (var i = 0; i < 10; i++)
            m_game.Step();
        var other = m_game.Source.Wire.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => !avatar.emitMessages);
        Assert.True(other.cachedBuffStates[BuffsManager.BuffData.BuffType.SpeedBoost]);
    }

    [Fact]
    public void Whoever_takes_a_hat_off_before_the_look_comes_has_none()
    {
        Play("room", "slow");
        m_game.Hear("""{"message":"equip","avatarId":"slow","guid":"hat","state":false}""");
        Play("looks", "");
        var other = m_game.Source.Wire.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => !avatar.emitMessages);
        Assert.False(other.visualData!.wearable![0].equipped || other.visual.dressing);
    }

    [Fact]
    public void The_looks_of_a_crowd_are_asked_for_in_parts()
    {
        Play("room", string.Join(',', Enumerable.Range(0, 60)));
        Assert.Equal([50, 10], m_game.Waiting(Looks).Select(static request => request["guids"]!.Count()));
    }

    private void Play(string step, string who)
    {
        switch (step)
        {
            case "room":
                m_game.Hear(new JObject { ["message"] = "welcome", ["existingUsers"] = new JArray(who.Split(',', StringSplitOptions.RemoveEmptyEntries)) }.ToString());
                break;
            case "joined" or "left":
                m_game.Hear($$"""{"message":"{{step}}","userId":"{{who}}"}""");
                break;
            case "sync":
                m_game.Hear($$"""{"message":"sync","avatarId":"{{who}}","pos":{"x":1},"special":false}""");
                break;
            case "dance":
                m_game.Hear($$"""{"message":"emote","avatarId":"{{who}}","emoteId":"Floss"}""");
                break;
            case "boost":
                m_game.Hear($$"""{"message":"buff","avatarId":"{{who}}","buffType":2,"isEnabled":true}""");
                break;
            case "looks":
                m_game.Answer(Looks, new JArray(m_game.Waiting(Looks)[0]["guids"]!.Select(static guid => new JObject
                {
                    ["_id"] = guid, ["wearable"] = (string?)guid == "slow" ? JArray.Parse("""[{"guid":"hat","equipped":true}]""") : new JArray(),
                })).ToString());
                break;
            case "clothes":
                m_game.Answer("item/get_batch", """[{"type":"Wearable","name":"hat"}]""");
                break;
            case "hide":
                AvatarManager.instance!.HideAvatars();
                break;
            case "show":
                AvatarManager.instance!.ShowAvatars();
                break;
        }
    }
}
