using System.Text;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Play.Tests;

/// <summary>
/// What others' clients may have left on a server that let them: nothing of it breaks a screen. Any error in the log fails
/// these tests.
/// </summary>
[Collection("One game at a time")]
public sealed class SenselessTests
{
    private static bool IsInWorld => Game.instance is { idle: true };

    private static LuggageScreen Passport => LuggageScreen.instance!;

    [Fact]
    public void A_record_without_sense_is_met_visited_and_looked_at()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var stranger = game.Meet();
        Spoil(game, stranger, """
            {"zone":"nowhere","creationDate":-99999999999999,"gender":"Male","skinTone":999,
            "rooms":[{},{"zoneId":"nowhere"},{"zoneId":"viz-room-1"},{"zoneId":"viz-room-1"}],
            "currencies":[{},{"guid":"coins","balance":-1e14},{"guid":"coins","balance":5}],
            "levels":[{},{"guid":"general","xp":1e14},{"guid":"viz","xp":-1e14}],
            "trackedEvents":[{},{"name":"passport_background_index","value":-7},{"name":"statistics::activity_start_counter-you are stupid","value":99},
            {"name":"statistics::multiplayer_wins_counter-call me","value":99},{"name":"statistics::alltime_gold","value":-2147483648}],
            "completedAchievements":[null,"none"],
            "inventory":{"emoticons":[null,"","none"],"emoticonbar":[null],
            "wearable":[{},{"guid":"","equipped":true},{"guid":"nothing","equipped":true},{"guid":"nothing","equipped":true,"custom":true},{"guid":"none","equipped":true,"custom":true,"ownerId":"nobody"},{"guid":"viz-chair","equipped":true}],
            "room":[{},{"placed":true,"room":"viz-room-1"},{"guid":"nothing","placed":true,"room":"viz-room-1"},{"guid":"shorts","placed":true,"room":"viz-room-1","transform":{"rotatet":{"x":1e14}}}]}}
            """);
        // As somebody who comes now would see it.
        stranger.Chat(new { message = "leave" });
        game.Run(1.5f);
        stranger.Chat(new { message = "join", roomId = game.Room });
        game.RunUntil(() => AvatarManager.instance is { active: true, count: 1 }, 15);
        foreach (var deed in new[]
        {
            """{"message":"emote","emoteId":null}""", """{"message":"emote","emoteId":"nothing"}""", """{"message":"emoticon","emoticon":null}""", """{"message":"emoticon","emoticon":"nothing"}""",
            """{"message":"equip","guid":null,"state":true}""", """{"message":"equip","guid":"nothing","state":true,"custom":true,"ownerId":"nobody"}""",
            """{"message":"sync","special":true,"clip":"Matchmaking","session":-1,"activityId":null,"effect":"avatar-effects:nothing","rot":{"x":1e14}}""", """{"message":"buff","buffType":99,"isEnabled":true}""",
            """{"message":"sync","special":true,"clip":null,"pos":{"y":1e14}}""", """{"message":"move","pos":{"x":-1e14},"target":{"z":1e14}}""", """{"message":"stop"}""",
        })
        {
            stranger.Send(System.Text.Json.JsonSerializer.Serialize(new { type = "chat", data = deed }));
            game.Run(0.3f);
        }

        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, stranger.Avatar);
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdleRemote, 10);
        foreach (var page in new[] { "Statistics", "Stickers", "Photos", "Passport" })
        {
            game.Click($"{page}TabButton");
            game.Run(1);
            Assert.DoesNotContain(Passport.Object.GetAll<Label>(), static label => label.Text.Contains("stupid", StringComparison.Ordinal) || label.Text.Contains("call me", StringComparison.Ordinal));
        }
        game.Click("CityObjectViz/HomeButton");
        game.RunUntil(() => IsInWorld && game.Screen == "HUD" && PlayerRoomManager.instance is { ready: true } room && room.owner == stranger.Avatar, 30);
    }

    [Fact]
    public void Letters_and_photos_without_sense_are_shown_as_far_as_they_go()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var stranger = game.Meet();
        // A line for each, and no more.
        game.Expect("Error while extracting scriptData");
        var database = game.Network.Server.Database;
        var me = Player.instance!.avatar!.guid;
        string[] bodies = ["", ":", "C:x:", "C:x:none", "D:x:0", "D:x:-1", "D:x:99999999999", "D:x:eight", "X:[FF0000]x:1", new('x', 4000)];
        for (var i = 0; i < bodies.Length; i++)
            database.Change("INSERT INTO mail (guid, sender, recipient, body, time) VALUES (?1, ?2, ?3, ?4, ?5)", $"letter{i}", i == 0 ? "nobody" : stranger.Avatar, me, bodies[i], i == 1 ? -99999999999999 : i + 1L);
        game.Click("MailMessageButton");
        game.RunUntil(() => MailMessageManager.instance!.MessageCount >= bodies.Length - 1, 50);
        game.Run(0.5f);
        game.Click($"Sender:{stranger.Avatar}");
        var read = 1;
        for (var next = game.Stage.Lookup.ByName("LeftMessageButton")!; next.Live; read++)
        {
            game.Click("LeftMessageButton");
            game.Run(0.5f);
        }
        Assert.InRange(read, bodies.Length - 2, bodies.Length);
        game.Click("MailExitButton");
        game.Run(0.5f);

        string[] scripts = ["", "[location]", "[location]x[/location][zoneGroup]nowhere[/zoneGroup]", "]]>[!DOCTYPE x["];
        var huge = PictureFile.WritePng(new Picture(8000, 2));
        for (var i = 0; i < scripts.Length; i++)
        {
            var guid = $"{i:x32}";
            File.WriteAllBytes(Path.Combine(game.Network.Server.Pictures.Folder, guid), i == scripts.Length - 1 ? huge : [0xFF, 0xD8, 1, 2, 3]);
            File.WriteAllBytes(Path.Combine(game.Network.Server.Pictures.Folder, $"{guid}_thumb"), Encoding.UTF8.GetBytes("no picture"));
            database.Change("INSERT INTO photos (guid, avatar, type, script, time) VALUES (?1, ?2, 0, ?3, ?4)", guid, stranger.Avatar, scripts[i], i);
        }
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, stranger.Avatar);
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdleRemote, 10);
        game.Click("PhotosTabButton");
        game.RunUntil(() => Passport.Object.GetAll<UIPhotoElement>().Count == scripts.Length, 5);
        game.Run(0.5f);
        game.Click(Passport.Object.GetAll<UIPhotoElement>()[0].Object.Name);
        for (var i = 1; i < scripts.Length; i++)
        {
            game.Run(0.5f);
            game.Click("PhotosTab/Right");
        }
        game.Run(0.5f);
        Assert.False(Passport.Object.Find("PhotoBig")!.Live);
    }

    /// <summary>The other one's client may send anything, as host or guest, and wait for games that are none.</summary>
    [Theory]
    [InlineData("nothing", "3,13")]
    [InlineData("mp-activity-fourinrow", "2")]
    [InlineData("mp-activity-fourinrow", "1,1")]
    public void A_game_with_somebody_senseless_leads_back_to_the_world(string activity, string teams)
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var stranger = game.Meet();
        var manager = MultiplayerActivityManager.instance!;
        stranger.Get("mpactivity/start", new { activity, teams = teams.Split(',').Select(int.Parse).ToArray() });
        manager.JoinActivity((int)stranger.Played()[^1]["id"]!);
        Babble();
        stranger.Send("""{"type":"mpa","mpt":"mpt-ready"}""");
        for (var i = 0; i < 10; i++)
            Babble();
        Assert.Equal(teams != "1,1", manager.state == MultiplayerActivityManager.State.Idle);
        stranger.Get("mpactivity/leave");
        game.Run(3);
        manager.LeaveActivity();
        game.Run(3);
        PopupManager.Instance!.CloseAllPopups();
        game.Run(3);
        if (game.Screen == "MultiplayerActivityOverScreen")
            game.Click("MultiplayerActivityOverScreen/ContinueButton");
        game.RunUntil(() => game.Screen == "HUD" && manager.state == MultiplayerActivityManager.State.Idle, 5);

        void Babble()
        {
            foreach (var kind in new[] { "mpt-fir-turn", "mpt-fir-action", "mpt-fir-outro", "mpt-", "" })
                foreach (var rest in new[] { "", ""","hostTurn":null""", ""","hostTurn":{},"column":[]""", ""","column":99999999999""", ""","column":-1""", ""","winner":"nobody" """, ""","winner":99,"sequence":[null]""", ""","winner":-1,"sequence":[{"x":-1,"y":99}]""" })
                    stranger.Send($$"""{"type":"mpa","mpt":"{{kind}}"{{rest}}}""");
            game.Run(1);
        }
    }

    /// <summary>Puts a record into the server's memory that it would not take from a client.</summary>
    private static void Spoil(TestGame game, TestClient player, string record)
    {
        record = $$"""{"_id":"{{player.Avatar}}","name":"stranger",{{record.Trim()[1..]}}""";
        game.Network.Server.Database.Change("UPDATE avatars SET record = ?2 WHERE guid = ?1", player.Avatar, record);
        game.Network.Server.Database.Change("DELETE FROM visuals WHERE guid = ?1", player.Avatar);
    }
}
