using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>A player stands in the world, walks, talks, and meets another one.</summary>
[Collection("One game at a time")]
public sealed class WalkTests : IDisposable
{
    private readonly TestGame m_game = new();

    public WalkTests() => m_game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);

    public void Dispose() => m_game.Dispose();

    private static PlayerAvatar Me => Player.instance!.avatar!;

    [Fact]
    public void Walks_where_one_clicks_and_around_what_stands_in_the_way()
    {
        var castle = m_game.Stage.Lookup.ByName("Castle")!.Position;
        Me.Object.Position = castle + new Vector3(0, 0, 3);
        m_game.Run(1);
        m_game.ClickWorld(castle + new Vector3(0.5f, 0, 2));
        m_game.Run(2);
        Assert.Equal(castle.X + 0.5f, Me.Object.Position.X, 0.05f);
        var behind = castle + new Vector3(0, 0, -1.5f);
        Me.MoveTo(behind);
        for (var time = 0f; time < 5; time += TestGame.Frame)
        {
            m_game.Run(TestGame.Frame);
            Assert.True(Vector3.Distance(Me.Object.Position, castle) > 0.5f, "It walked over the sandcastle");
        }
        Assert.True(Vector3.Distance(Me.Object.Position, behind) < 0.01f, $"It never got there: {Me.Object.Position}");
    }

    [Theory]
    [InlineData("hello friends", "", true)]
    [InlineData("quack ", "", true)]
    [InlineData("you are stuuupid", "LanguageFilterErrorPopup", false)]
    [InlineData("b a d", "", false)]
    public void Says_what_others_may_hear(string line, string popup, bool isHeard)
    {
        var other = m_game.Meet();
        m_game.Click("ChatInput");
        m_game.Run(0.5f);
        m_game.Type(line);
        m_game.Run(0.1f);
        Assert.Equal(popup, m_game.Popup);
        Assert.Equal(isHeard ? [line.TrimEnd()] : [], other.Heard().Where(static message => (string?)message["message"] == "chat").Select(static message => (string?)message["text"]));
    }

    [Fact]
    public void Travels_to_another_city_on_the_map()
    {
        m_game.Run(0.5f);
        m_game.Click("MapButton");
        m_game.Run(0.5f);
        m_game.Click("KrugerCityButton");
        m_game.RunUntil(() => ChatManager.instance!.ready && m_game.Screen == "HUD", 30);
        Assert.Equal("kruger", ZoneManager.instance!.data!.zoneGroup);
        Assert.EndsWith("_kruger-landing", m_game.Room);
        Assert.Equal("kruger-landing", Me.data!.zone);
    }

    [Theory]
    [InlineData("Viz")]
    [InlineData("London")]
    [InlineData("Kruger")]
    [InlineData("Devad")]
    [InlineData("Hollywood")]
    [InlineData("Ruvuzizur")]
    public void Reaches_and_hears_whatever_answers_in_a_city(string city)
    {
        var zone = city.ToLowerInvariant();
        if (ZoneManager.instance!.data!.zoneGroup != zone)
        {
            m_game.Run(0.5f);
            m_game.Click("MapButton");
            m_game.Run(0.5f);
            m_game.Click(city + "CityButton");
            m_game.RunUntil(() => ZoneManager.instance!.data?.zoneGroup == zone && ChatManager.instance!.ready && m_game.Screen == "HUD", 30);
        }
        m_game.RunUntil(() => MusicManager.instance!.GetCurrentTrackId() == ZoneManager.instance!.data!.music, 5);
        // Others are raised meanwhile, some in each frame in which one stands at their place.
        var used = new HashSet<string>();
        EventDispatcher.OnEvent += name => used.Add(name);
        var things = m_game.Stage.Lookup.All<InteractiveObject>().ToArray();
        Assert.NotEmpty(things);
        foreach (var thing in things)
        {
            // Who wants to play presses the sign, all of it.
            if (thing.Object.Find("Sign/Board")?.Position is { } sign)
                foreach (var aside in new[] { -0.5f, 0, 0.5f })
                    Assert.True(thing.Object.GetAll<Collider>().Any(door => door.Raycast(new Ray(sign + new Vector3(aside, 0.3f, 5), -Vector3.UnitZ), 10, out _)), $"The sign of {thing.eventName} is not touched at {aside}");
            Me.Interact(thing);
            m_game.RunUntil(() => used.Contains(thing.eventName), 20, thing.eventName);
            m_game.Run(0.5f);
        }
        Assert.DoesNotContain(m_game.Log, static line => line.Contains("undefined sound effect", StringComparison.Ordinal));

        // Where the camera stands still, all of oneself stays in the picture of a narrow window, too.
        m_game.Stage.Size = new Vector2(1024, 768);
        foreach (var view in m_game.Stage.Lookup.All<CameraTrigger>().Where(static view => !view.camParams.followPlayer).SelectMany(static view => view.Object.GetAll<BoxCollider>()))
            foreach (var side in new[] { -1, 1 })
            {
                Me.Object.Position = view.Object.ToWorld(view.Center + view.Size / 2 * new Vector3(side, 0, 1)) with { Y = 0 };
                m_game.Run(2);
                Assert.InRange(m_game.Stage.Cameras.Main!.ToScreen(Me.Object.Position).X, 50, 974);
            }
    }

    [Theory]
    [InlineData("ProgressionBar")]
    [InlineData("VurnaButton")]
    [InlineData("RoomButton")]
    public void No_game_opens_over_what_was_opened_on_the_way_to_its_door(string button)
    {
        Me.Interact(m_game.Stage.Lookup.All<InteractiveObject>().First(static thing => thing.eventName == "door-activity-2048-icecream"));
        m_game.Run(0.1f);
        m_game.Click(button);
        m_game.Run(0.1f);
        var opened = (m_game.Screen, m_game.Popup);
        m_game.Run(8);
        Assert.NotEqual(("HUD", ""), opened);
        Assert.Equal(opened, (m_game.Screen, m_game.Popup));
    }

    [Fact]
    public void Begins_at_a_landing_when_the_last_place_is_gone()
    {
        Me.data!.zone = "a-place-of-the-past";
        Game.instance!.ResumeGame();
        m_game.EnterWorld();
        Assert.EndsWith("-landing", Me.data.zone);
    }

    [Fact]
    public void Sees_another_player_come_walk_and_go()
    {
        var other = m_game.Meet();
        var avatar = m_game.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => avatar != Me);
        Assert.True(avatar.visual.hidden);
        other.Chat(new { message = "sync", avatarId = other.Avatar, pos = At(1), rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        m_game.Run(0.2f);
        Assert.False(avatar.visual.hidden);
        other.Chat(new { message = "move", avatarId = other.Avatar, pos = At(1), rot = new { x = 0, y = 0, z = 0, w = 1 }, target = At(3) });
        m_game.Run(2);
        Assert.Equal(3, avatar.Object.Position.X, 0.01f);

        var doll = RemotePaperdollAvatar.Create(other.Avatar);
        m_game.Run(0.5f);
        Assert.Equal(avatar.visual.allAttachedItems.Values.Select(static item => item.guid).Order(), doll.visual.allAttachedItems.Values.Select(static item => item.guid).Order());

        other.Leave();
        m_game.Run(0.2f);
        Assert.True(avatar.Destroyed);

        static object At(float x) => new { x, y = 0, z = 0 };
    }

    /// <summary>On a slow line it takes a while until one knows where the others are.</summary>
    [Fact]
    public void Steps_out_of_somebody_who_was_there_before_and_says_so_late()
    {
        var other = m_game.Meet();
        other.Chat(new { message = "join", roomId = m_game.Room!.Replace("viz", "kruger") });
        ChatManager.instance!.EnterRoom("kruger-landing", null);
        m_game.RunUntil(() => ChatManager.instance.ready && m_game.Screen == "HUD", 30);
        m_game.Run(1.5f);
        var place = Me.Object.Position;
        other.Chat(new { message = "sync", pos = new { x = place.X, y = 0, z = place.Z } });
        m_game.Run(0.5f);
        Assert.True(Vector3.Distance(place, Me.Object.Position) > 1, $"{Me.Object.Position}");
    }

    /// <summary>The second case: a slow line tells late where they are.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Whoever_arrives_among_friends_hides_none_of_them(float delay)
    {
        var friends = Enumerable.Range(-1, 3).ToDictionary(i => m_game.Meet($"friend {i}"), static i => new Vector3(i, 0, -2));
        ChatManager.instance!.EnterRoom("viz-landing", null);
        m_game.RunUntil(static () => ChatManager.instance is { ready: true }, 30);
        m_game.Run(delay);
        foreach (var (friend, place) in friends)
            friend.Chat(new { message = "sync", pos = new { x = place.X, y = 0, z = place.Z }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        m_game.Run(2);
        Assert.All(friends.Values, place => Assert.True(Math.Abs(place.X - Me.Object.Position.X) > 0.5f, $"One stands at {Me.Object.Position}, in front of {place}"));
    }

    /// <summary>A tap on somebody may be the first of two, and leads up to them if no other comes.</summary>
    [Fact]
    public void A_tap_on_a_thing_counts_even_right_after_one_on_somebody()
    {
        var other = m_game.Meet();
        other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = -1.5, y = 0, z = 0 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        m_game.Run(0.5f);
        var heard = new List<string>();
        EventDispatcher.OnEvent += heard.Add;
        var somebody = new Vector3(-1.5f, 0.8f, 0);
        m_game.ClickWorld(somebody);
        m_game.ClickWorld(m_game.Stage.Lookup.ByName("kiosk")!.Position + new Vector3(0, 1.4f, 1.1f));
        m_game.Run(4);
        Assert.Equal(["viz-bell"], heard);
        Me.Object.Position = new Vector3(0, 0, 3);
        m_game.Run(1);
        m_game.ClickWorld(somebody);
        m_game.Run(0.2f);
        Assert.Equal(new Vector3(0, 0, 3), Me.Object.Position);
        m_game.Run(5);
        Assert.Equal(-0.6f, Me.Object.Position.X, 0.05f);
    }

    /// <summary>By a click at the feet, while the friend is still on the way there, and by one click at the body.</summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(5, 0)]
    [InlineData(1, 0.8f)]
    public void Whoever_walks_up_to_a_friend_stands_beside_them(float from, float height)
    {
        var other = m_game.Meet();
        var rot = new { x = 0, y = 0, z = 0, w = 1 };
        other.Chat(new { message = "sync", pos = At(from), rot, special = false });
        other.Chat(new { message = "move", pos = At(from), rot, target = At(1) });
        Me.Object.Position = new Vector3(-1, 0, 1);
        m_game.Run(0.3f);
        m_game.ClickWorld(new Vector3(1, height, 1));
        m_game.Run(3);
        Assert.Equal(0.1f, Me.Object.Position.X, 0.05f);
        Assert.Equal(1, Me.Object.Position.Z, 0.05f);

        static object At(float x) => new { x, y = 0, z = 1 };
    }

    /// <summary>The second case: the next place in the row is free, but somebody stands right behind it.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(0.2f)]
    public void Whoever_walks_up_to_a_friend_between_others_stands_beside_them_all(float row)
    {
        var friends = Enumerable.Range(0, 3).ToDictionary(i => m_game.Meet($"friend {i}"), i => new Vector3(0.9f * i, 0, i == 0 ? row : 1));
        foreach (var (friend, place) in friends)
            friend.Chat(new { message = "sync", pos = new { x = place.X, y = 0, z = place.Z }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        Me.Object.Position = new Vector3(-2, 0, 1);
        m_game.Run(0.3f);
        m_game.ClickWorld(new Vector3(0.9f, 0.8f, 1));
        m_game.Run(3);
        Assert.Equal(-0.9f, Me.Object.Position.X, 0.01f);
    }

    /// <summary>The first is seen below the friend's feet, the second before the legs.</summary>
    [Theory]
    [InlineData(1.9f)]
    [InlineData(0.5f)]
    public void What_lies_before_a_friend_can_be_picked_up(float before)
    {
        m_game.Meet().Chat(new { message = "sync", pos = new { x = 0, y = 0, z = 1.5f - before }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        var request = PackageManager.instance!.GetAsset("general-props:hunt_coin");
        m_game.RunUntil(() => request.isComplete, 5);
        var coin = ((Template)request.result!).Make(m_game.Stage);
        coin.Position = new Vector3(0, 0, 1.5f);
        var find = coin.Add<InteractiveObject>();
        (find.eventName, find.interactionRadius) = ("coin-found", 0.6f);
        Me.Object.Position = new Vector3(1.5f, 0, 0);
        m_game.Run(1.5f);
        var heard = new List<string>();
        EventDispatcher.OnEvent += heard.Add;
        m_game.ClickWorld(coin.Position + new Vector3(0, 0.42f, 0));
        m_game.Run(3);
        Assert.Contains("coin-found", heard);
    }

    /// <summary>In the gap behind a thing, there is no room for two.</summary>
    [Fact]
    public void Whoever_walks_up_to_a_friend_in_a_narrow_gap_gets_near_but_not_into_them()
    {
        var friend = new Vector3(-18.2f, 0, -5.2f);
        m_game.Meet().Chat(new { message = "sync", pos = new { x = friend.X, y = 0, z = friend.Z }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        Me.Object.Position = friend with { Z = 1 };
        m_game.Run(2);
        m_game.ClickWorld(friend + new Vector3(0, 0.8f, 0));
        m_game.Run(5);
        Assert.InRange(Vector3.Distance(Me.Object.Position, friend), 0.7f, 3);
    }

    /// <summary>Seen through one's own figure, the ground is behind the friend.</summary>
    [Fact]
    public void A_click_on_oneself_right_before_a_friend_leads_beside_the_friend()
    {
        m_game.Meet().Chat(new { message = "sync", pos = new { x = 0, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        Me.Object.Position = new Vector3(0.1f, 0, 2.5f);
        m_game.Run(1);
        m_game.ClickWorld(new Vector3(0.1f, 0.8f, 2.5f));
        m_game.Run(3);
        Assert.Equal(new Vector3(0.9f, 0, 1), Me.Object.Position);
    }

    [Fact]
    public void A_click_on_the_ground_beside_a_friend_leads_to_that_side()
    {
        m_game.Meet().Chat(new { message = "sync", pos = new { x = 0, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        Me.Object.Position = new Vector3(-0.9f, 0, 1);
        m_game.Run(1);
        m_game.ClickWorld(new Vector3(0.7f, 0, 1));
        m_game.Run(3);
        Assert.Equal(new Vector3(0.9f, 0, 1), Me.Object.Position);
    }

    [Fact]
    public void Two_quick_clicks_open_the_passport_of_somebody_who_walks()
    {
        m_game.Meet();
        var somebody = m_game.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => avatar != Me);
        somebody.Object.Position = new Vector3(-1.5f, 0, 0);
        m_game.Run(0.1f);
        m_game.ClickWorld(new Vector3(-1.5f, 0.8f, 0));
        somebody.Object.Position = new Vector3(-2.5f, 0, 0);
        m_game.ClickWorld(new Vector3(-1.5f, 0.8f, 0));
        m_game.Run(0.1f);
        Assert.Equal("LuggageScreen", m_game.Screen);
    }

    [Fact]
    public void Joins_another_player_who_waits_for_a_partner_by_a_tap()
    {
        var other = m_game.Meet();
        var avatar = m_game.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => avatar != Me);
        var there = Me.Object.Position + new Vector3(2.5f, 0, 0);
        other.Chat(new { message = "equip", guid = "yellow-cab", state = true });
        m_game.RunUntil(() => avatar.anim.isInCar, 5);
        // Whoever waits gets out first, and waves.
        other.Chat(new { message = "equip", guid = "yellow-cab", state = false });
        Sync(isWaiting: true);
        Assert.True(avatar.visual.avatarAnimation!.IsPlaying("Matchmaking"));
        var tapped = new List<string>();
        EventDispatcher.OnEvent += tapped.Add;
        m_game.ClickWorld(there + new Vector3(0, 0.8f, 0));
        m_game.Run(2);
        Assert.Equal([$"matchmaking::{other.Avatar}"], tapped);
        Assert.Equal(1, Vector3.Distance(Me.Object.Position, there), 0.1f);

        Sync(isWaiting: false);
        m_game.ClickWorld(there + new Vector3(0, 0.8f, 0));
        m_game.Run(2);
        Assert.Single(tapped);

        void Sync(bool isWaiting)
        {
            other.Chat(new
            {
                message = "sync", avatarId = other.Avatar, pos = new { x = there.X, y = 0, z = there.Z }, rot = new { x = 0, y = 0, z = 0, w = 1 },
                special = isWaiting, clip = "Matchmaking", session = 7, activityId = "no-such-game",
            });
            m_game.Run(0.2f);
        }
    }

    [Fact]
    public void A_click_on_the_sign_of_a_friend_who_plays_already_leads_beside_the_friend()
    {
        var there = Me.Object.Position + new Vector3(2.5f, 0, 0);
        m_game.Meet().Chat(new
        {
            message = "sync", pos = new { x = there.X, y = 0, z = there.Z }, rot = new { x = 0, y = 0, z = 0, w = 1 },
            special = true, clip = "Multiplayer", activityId = "mp-activity-fourinrow",
        });
        m_game.Run(0.5f);
        m_game.ClickWorld(there + new Vector3(0, 2.25f, 0));
        m_game.Run(3);
        Assert.Equal(0.9f, Vector3.Distance(Me.Object.Position, there), 0.05f);
    }
}
