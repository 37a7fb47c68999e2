using System.Numerics;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Chat;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What an avatar does, and what the others in the room hear and show of it.</summary>
public sealed class AvatarTests : IDisposable
{
    private readonly LoggedInPlayer m_game;

    public AvatarTests()
    {
        var packages = new PackageSource();
        packages.Offer("avatar-effects", PackageSource.Hash('1'), new Dictionary<string, Asset> { ["stars"] = new Template("""<object name="Stars"/>""") });
        packages.Offer("ui_menus", PackageSource.Hash('1'), new Dictionary<string, Asset> { ["screen"] = new Template("""<object name="Screen"/>""") });
        Config.Instance!.ParseConfig("""<Config><Entry name="avatar_move_speed" type="float" value="2"/><Entry name="avatar_turn_speed" type="float" value="540"/></Config>""");
        m_game = new LoggedInPlayer("""{"inventory":{"wearable":[{"guid":"hat"}]}}""", packages: packages);
        new Template("""<object name="Lawn" tag="Floor"><polygonCollider points="-20 -20  20 -20  20 20  -20 20"/></object>""").Make(packages.Wire.Stage);
        Pathfinder.instance!.BuildNavMesh();
        ChatClient.instance!.JoinRoom("lawn");
        m_game.Hear("""{"message":"welcome","existingUsers":["friend"]}""");
        m_game.Answer("avatar/get_visuals", """[{"_id":"friend"}]""");
        m_game.Server.Sent.Clear();
    }

    private PlayerAvatar Me => m_game.Player.avatar!;

    public void Dispose() => m_game.Dispose();

    [Theory]
    [InlineData("wait", "")]
    [InlineData("walk wait", "move idlerotate stop")]
    [InlineData("meet", "sync")]
    [InlineData("walk meet", "move sync move")]
    [InlineData("say", "chat")]
    [InlineData("wave", "emote")]
    [InlineData("stroll wave", "move stop emote")]
    [InlineData("sticker", "emoticon")]
    [InlineData("wear:hat wear:hat", "equip")]
    [InlineData("wear:shop", "")]
    [InlineData("wear:hat strip:hat strip:hat", "equip equip")]
    [InlineData("fly walk", "sync move")]
    [InlineData("shine wait", "sync sync")]
    [InlineData("leave say walk wear:hat fly wait", "leave")]
    public void Others_in_the_room_hear_what_one_does(string does, string heard)
    {
        foreach (var step in does.Split(' '))
            Do(step.Split(':')[0], step.Split(':')[^1]);
        Assert.Equal(heard, string.Join(' ', m_game.Server.Sent.Select(JObject.Parse).Where(static sent => (string?)sent["type"] == "chat")
            .Select(static sent => JObject.Parse((string)sent["data"]!)["message"])));
    }

    /// <summary>Who is still building this avatar misses the news of a boost.</summary>
    [Fact]
    public void Whoever_comes_with_a_boost_shows_it()
    {
        m_game.Start<BuffsManager>().activeBuffsByType = new() { [BuffsManager.BuffData.BuffType.SpeedBoost] = new() };
        Me.SyncState();
        Assert.Contains("\\\"SpeedBoost\\\":true", m_game.Server.Sent[^1], StringComparison.Ordinal);
    }

    [Fact]
    public void Whoever_walks_elsewhere_does_not_use_what_lies_on_the_way()
    {
        var used = new List<string>();
        EventDispatcher.OnEvent += used.Add;
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius, well.eventName) = (new Vector3(4, 0, 0), 1, "well");
        Me.Interact(well);
        Run(0.5f);
        Me.MoveTo(new Vector3(8, 0, 0));
        Run(4);
        Assert.Equal(8, Me.Object.Position.X, 0.001f);
        Assert.Empty(used);
        Me.Interact(well);
        Run(4);
        Assert.Equal(["well"], used);
        Assert.Equal(5, Me.Object.Position.X, 0.15f);
    }

    [Fact]
    public void Friends_who_use_the_same_thing_do_not_stand_in_each_other()
    {
        var used = new List<string>();
        EventDispatcher.OnEvent += used.Add;
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius, well.eventName) = (new Vector3(4, 0, 0), 0.6f, "well");
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.Object.Position = new Vector3(3.4f, 0, 0);
        friend.visual.Show();
        Me.Interact(well);
        Run(4);
        Assert.Equal(["well"], used);
        Assert.InRange(Vector3.Distance(Me.Object.Position, friend.Object.Position), 0.75f, 1.1f);
        Me.Interact(well);
        Assert.Equal(["well", "well"], used);
    }

    [Fact]
    public void Whoever_uses_a_thing_goes_up_to_it_past_those_who_only_stand_near()
    {
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius) = (new Vector3(4, 0, 0), 0.6f);
        var other = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        other.Object.Position = new Vector3(2, 0, 0);
        other.visual.Show();
        Me.Interact(well);
        Run(4);
        Assert.Equal(3.4f, Me.Object.Position.X, 0.15f);
    }

    [Fact]
    public void Whoever_runs_after_somebody_keeps_nobody_from_using_a_thing()
    {
        var used = new List<string>();
        EventDispatcher.OnEvent += used.Add;
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius, well.eventName) = (new Vector3(0, 0, -4), 0.6f, "well");
        Me.Stage.Create("Another").Add<PlayerAvatar>().Object.Position = new Vector3(0, 0, -3.4f);
        var pest = Me.Stage.Lookup.All<PlayerAvatar>().Single(static other => other.guid == "friend");
        pest.visual.Show();
        Me.Interact(well);
        for (var i = 0; i < 60; i++)
        {
            pest.MoveTo(Me.destination + new Vector3(0.1f, 0, 0.4f));
            Run(0.1f);
        }
        Assert.Equal(["well"], used);
    }

    [Fact]
    public void Whoever_joins_a_friend_who_waits_does_not_hide_the_friend()
    {
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.visual.Show();
        var invitation = friend.Object.Add<InteractiveObject>();
        (friend.Object.Position, invitation.interactionRadius) = (new Vector3(0, 0, -4), 1);
        Me.Interact(invitation);
        Run(4);
        Assert.InRange(MathF.Abs(Me.Object.Position.X), 0.8f, 1);
    }

    [Fact]
    public void Whoever_comes_too_late_to_play_along_does_not_stand_in_the_other()
    {
        var used = new List<string>();
        EventDispatcher.OnEvent += used.Add;
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me).Object;
        var invitation = friend.Add<InteractiveObject>();
        (friend.Position, invitation.interactionRadius, invitation.eventName) = (new Vector3(4, 0, 0), 1, "play");
        Me.Interact(invitation);
        Run(0.5f);
        friend.Remove(invitation);
        Run(4);
        Assert.Empty(used);
        Assert.InRange(Vector3.Distance(Me.Object.Position, friend.Position), 0.85f, 1);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(20)] // At the edge of the lawn, where one side alone has room for all.
    public void Who_comes_to_a_friend_at_a_thing_does_not_stand_between_the_friend_and_the_camera(float x)
    {
        var used = new List<string>();
        EventDispatcher.OnEvent += used.Add;
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius, well.eventName) = (new Vector3(x, 0, -4), 0.6f, "well");
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.Object.Position = new Vector3(x, 0, -3.4f);
        friend.visual.Show();
        Me.Object.Position = new Vector3(x, 0, 0);
        Me.Interact(well);
        Run(4);
        Assert.Equal(["well"], used);
        Assert.InRange(MathF.Abs(Me.Object.Position.X - x), 0.75f, 0.9f);
        Me.Interact(well);
        Assert.Equal(["well", "well"], used);
        // And more friends of theirs.
        for (var i = 3; i < 6; i++)
        {
            var another = Me.Stage.Create("Another").Add<PlayerAvatar>().Object;
            another.Position = Me.Object.Position;
            Me.Object.Position = new Vector3(x, 0, 0);
            Me.Interact(well);
            Run(4);
            Assert.Equal(i, used.Count);
            Assert.All(Me.Stage.Lookup.All<PlayerAvatar>(), other => Assert.True(other == Me || MathF.Abs(other.Object.Position.X - Me.Object.Position.X) > 0.75f, $"Somebody hides another at {Me.Object.Position}"));
        }
    }

    [Fact]
    public void Whoever_has_to_go_round_something_chooses_a_place_beside_a_friend_too()
    {
        new Template("""<object name="Fence"><polygonCollider points="-5 -6  5 -6  5 -5  -5 -5"/></object>""").Make(Me.Stage);
        Pathfinder.instance!.BuildNavMesh();
        var well = Me.Stage.Create("Well").Add<InteractiveObject>();
        (well.Object.Position, well.interactionRadius) = (new Vector3(0, 0, -4.8f), 0.6f);
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.Object.Position = new Vector3(0, 0, -4.4f);
        friend.visual.Show();
        Me.Object.Position = new Vector3(0, 0, -9);
        Me.Interact(well);
        Run(0.2f);
        Assert.InRange(MathF.Abs(Me.destination.X), 0.75f, 0.9f);
    }

    [Fact]
    public void Nobody_steps_aside_for_a_friend_who_only_walks_past()
    {
        Me.MoveTo(new Vector3(1, 0, 0));
        m_game.Hear("""{"message":"sync","avatarId":"friend","pos":{"x":-2}}""");
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.visual.Show();
        friend.Object.Position = new Vector3(-2, 0, 0);
        friend.MoveTo(new Vector3(6, 0, 0));
        Run(4);
        Assert.Equal(new Vector3(1, 0, 0), Me.Object.Position);
    }

    [Fact]
    public void Of_two_who_came_to_the_same_place_at_the_same_moment_one_steps_aside()
    {
        Me.MoveTo(new Vector3(4, 0, 0));
        Run(1.5f);
        m_game.Hear("""{"message":"sync","avatarId":"friend","pos":{"x":4}}""");
        var friend = Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me);
        friend.Object.Position = new Vector3(4, 0, 0);
        friend.visual.Show();
        Run(5);
        Assert.InRange(Vector3.Distance(Me.Object.Position, friend.Object.Position), 0.9f, 1.1f);
    }

    /// <summary>On a narrow ledge, with a sign that nobody should hide.</summary>
    [Theory]
    [InlineData("0.6", 0.5f, 0.3f)]
    [InlineData("1.2", 0.25f, 0.95f)]
    public void Whoever_comes_too_close_to_a_friend_goes_to_the_best_place_and_stands_still(string length, float target, float apart)
    {
        Me.Stage.Lookup.ByName("Lawn")!.Destroy();
        Run(0.1f);
        new Template($"""<object name="Ledge" tag="Floor"><polygonCollider points="0 -0.1  {length} -0.1  {length} 0.1  0 0.1"/></object>""").Make(Me.Stage);
        Pathfinder.instance!.BuildNavMesh();
        Me.Stage.Create("Sign").Add<PlacedObject>().Object.Position = new Vector3(0.6f, 0, 0);
        m_game.Hear("""{"message":"sync","avatarId":"friend","pos":{"x":0.2}}""");
        Me.Stage.Lookup.All<PlayerAvatar>().Single(other => other != Me).visual.Show();
        Me.MoveTo(new Vector3(target, 0, 0));
        Run(4);
        Assert.Equal(apart, Me.Object.Position.X - 0.2f, 0.01f);
        m_game.Server.Sent.Clear();
        Run(3);
        Assert.DoesNotContain(m_game.Server.Sent, static sent => sent.Contains("\\\"move\\\"", StringComparison.Ordinal));
    }

    [Fact]
    public void Whoever_comes_to_somebody_who_browses_in_a_shop_steps_aside()
    {
        m_game.Hear("""{"message":"joined","userId":"zoe"}""");
        m_game.Answer("avatar/get_visuals", """[{"_id":"zoe"}]""");
        m_game.Hear("""{"message":"sync","avatarId":"zoe","pos":{"x":3}}""");
        Run(0.5f);
        m_game.Hear("""{"message":"move","avatarId":"zoe","pos":{"x":3},"target":{"x":4}}""");
        Run(0.8f);
        m_game.Hear("""{"message":"sync","avatarId":"zoe","pos":{"x":4},"special":true,"clip":"Browsing"}""");
        Me.MoveTo(new Vector3(4, 0, 0));
        Run(5);
        Assert.InRange(Vector3.Distance(Me.Object.Position, new Vector3(4, 0, 0)), 0.7f, 1.1f);
    }

    [Fact]
    public void Whoever_walks_to_a_shop_is_seen_browsing_in_it()
    {
        var shop = Me.Stage.Create("Shop").Add<InteractiveObject>();
        (shop.Object.Position, shop.interactionRadius, shop.eventName) = (new Vector3(4, 0, 0), 1, "shop");
        EventDispatcher.OnEvent += _ => Me.StartBrowsingCatalog();
        Me.Interact(shop);
        Run(4);
        Assert.Contains("\\\"special\\\":true", m_game.Server.Sent[^1], StringComparison.Ordinal);
    }

    [Fact]
    public void Where_no_way_leads_there_is_a_mark_and_who_was_walking_stands_still_for_the_others_too()
    {
        var mark = new Template("""<object name="Mark"><object name="Valid"><clips/></object><object name="Invalid"><clips/></object></object>""").Make(Me.Stage);
        mark.Add<InputIndicator>();
        Me.MoveTo(new Vector3(4, 0, 0));
        Run(0.5f);
        Pathfinder.instance!.ClearNavMesh();
        Me.MoveTo(new Vector3(0, 0, 4));
        Assert.True(mark.Child("Invalid")!.Active);
        Assert.Contains("\\\"message\\\":\\\"stop\\\"", m_game.Server.Sent[^1], StringComparison.Ordinal);
    }

    /// <summary>What another player's client names is shown only if it is an effect.</summary>
    [Fact]
    public void An_effect_lasts_until_another_state_comes()
    {
        var friend = Me.Stage.Lookup.ByName("Avatar:friend")!;
        foreach (var (effect, shown) in new[] { ("avatar-effects:stars", "Stars"), ("ui_menus:screen", null), ("avatar-effects:stars", "Stars"), ("", null), ("avatar-effects:none", null) })
        {
            m_game.Hear($$"""{"message":"sync","avatarId":"friend","effect":"{{effect}}"}""");
            Run(0.5f);
            Assert.Equal(shown, friend.Children.Select(static child => child.Name).FirstOrDefault(static name => name != "Visual"));
        }
    }

    [Fact]
    public void An_item_without_a_type_leaves_its_wearer_dressed()
    {
        var look = Me.Stage.Lookup.ByName("Avatar:friend")!.Require<PlayerAvatar>().visual;
        m_game.Hear("""{"message":"equip","avatarId":"friend","guid":"ghost","state":true}""");
        Run(0.1f);
        m_game.Answer("item/get_batch", """[{"type":"Wearable","name":"ghost","asset":"avatar-effects:stars","typeData":null}]""");
        Run(0.1f);
        Assert.False(look.dressing);
    }

    [Fact]
    public void A_screen_that_is_destroyed_takes_nobodys_body_with_it()
    {
        var screen = Me.Stage.Create("Screen");
        Me.AttachPaperdoll(screen, Layers.Interface);
        screen.Destroy();
        Run(0.2f);
        Assert.True(Me.visual.ready);
        Assert.Same(Me.Object, Me.visual.Object.Parent);
        Assert.Throws<InvalidOperationException>(() => Me.AttachPaperdoll(screen, Layers.Interface));
    }

    [Fact]
    public void What_somebody_buys_here_can_be_seen_on_and_off()
    {
        var look = Me.Stage.Lookup.ByName("Avatar:friend")!.Require<PlayerAvatar>().visual;
        Wear(true);
        m_game.Answer("item/get_batch", """[{"type":"Wearable","name":"crown","asset":"avatar-effects:stars","typeData":{"slot":"Hat"}}]""");
        Run(0.5f);
        Assert.True(look.IsSlotEquipped(WearableTypeDataModel.Slot.Hat));
        Wear(false);
        Assert.False(look.IsSlotEquipped(WearableTypeDataModel.Slot.Hat));

        void Wear(bool isOn)
        {
            m_game.Hear(new JObject { ["message"] = "equip", ["avatarId"] = "friend", ["guid"] = "crown", ["state"] = isOn }.ToString());
            Run(0.1f);
        }
    }

    [Theory]
    [InlineData(60, 1)]
    [InlineData(0, 2)]
    public void A_record_is_fetched_once_while_it_is_fresh(int duration, int requests)
    {
        Config.Instance!.ParseConfig($"""<Config><Entry name="avatar_cache_duration" type="int" value="{duration}"/></Config>""");
        var news = new HashSet<DateTime>();
        for (var i = 0; i < 2; i++)
        {
            var doll = RemotePaperdollAvatar.Create("friend");
            if (m_game.Waiting("avatar/get").Count > 0)
                m_game.Answer("avatar/get", """{"_id":"friend","name":"Noa"}""");
            m_game.Step();
            Assert.Equal((true, "Noa"), (doll.ready, doll.data!.name));
            Assert.Same(doll.Object, doll.visual.Object.Parent);
            news.Add(AvatarManager.instance!.cachedAvatars["friend"].timeCached);
        }
        // Looking again does not make an old record a fresh one.
        Assert.Equal(requests, news.Count);
        Assert.Equal(requests, m_game.Server.Sent.Count(static sent => sent.Contains("avatar/get\"", StringComparison.Ordinal)));
    }

    private void Do(string step, string what)
    {
        switch (step)
        {
            case "walk":
                Me.MoveTo(Me.Object.Position + new Vector3(2, 0, 0));
                break;
            case "stroll":
                Me.MoveTo(Me.Object.Position + new Vector3(2, 0, 0));
                Run(0.5f);
                break;
            case "say":
                Me.Speak("hello");
                break;
            case "wave":
                Me.Emote("Hello");
                break;
            case "sticker":
                Me.PlayEmoticon("hug");
                break;
            case "wear":
                Me.EquipItem(what, null);
                break;
            case "strip":
                Me.UnequipItem(what);
                break;
            case "fly":
                Me.StartPlayingWingsAnimation();
                break;
            case "shine":
                Me.PlayEffect("avatar-effects:stars", 1);
                break;
            case "leave":
                ChatClient.instance!.LeaveRoom();
                break;
            case "meet":
                m_game.Hear("""{"message":"joined","userId":"newcomer"}""");
                Run(0.1f);
                break;
            case "wait":
                Run(5);
                break;
        }
    }

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += 0.05f)
            m_game.Step(0.05f);
    }
}
