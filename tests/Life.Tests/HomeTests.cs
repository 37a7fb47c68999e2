using System.Numerics;
using Nuvra.Client.API;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Life.Tests;

/// <summary>A room of one's own, from the first coin to the second room, and visits to that of somebody else.</summary>
[Collection("One game at a time")]
public sealed class HomeTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    private static AvatarModel Own => Player.instance!.avatar!.data!;

    private static string Furniture => string.Join(' ', PlayerRoomManager.instance!.Object.GetAll<RoomItem>().Select(static item => item.item.guid).Order());

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void A_room_is_bought_furnished_enlarged_and_found_again()
    {
        using (var game = new TestGame(folder: m_folder))
        {
            game.EnterWorld();
            game.Click("RoomButton");
            game.RunUntil(() => game.Popup == "OkCancelPopup", 1);
            Answer(game);
            RunUntilHome(game, "viz-room-1");
            Assert.Equal(250, Own.GetCurrencyBalance("coins"));
            var guest = game.Meet();

            game.Click("EditRoomButton");
            game.RunUntil(static () => PlayerRoomManager.instance!.Stage.Lookup.All<RoomItemButton>() is { Count: 16 } buttons && buttons.All(static button => button is { complete: true, error: false }), 5);
            Place(game, "viz-crab-table", new Vector3(-1, 0, -1));
            Place(game, "viz-gull-picture", new Vector3(-3, 1.8f, -1));

            // At the lower end of the picture nothing sinks into the floor, or is lost behind the strip. Nor does it begin there.
            Player.instance!.avatar!.Object.Position = new Vector3(0, 0, 2.2f);
            var rug = Drag(game, "viz-fish-rug", new Vector3(-2.6f, 0, 3));
            Assert.Equal(0, rug.Object.Position.Y, 0.01f);
            Assert.Equal(2.5f, rug.Object.Position.Z, 0.01f);
            game.Drag("MoveIndicator", new Vector2(-1000, 200));
            Assert.InRange(rug.Object.Position.Z, 0, 1.5f);
            game.Drag("MoveIndicator", new Vector2(0, -300));
            Assert.InRange(rug.Object.Position.Z, 0.5f, 2);
            // In a wide window the floor below a side wall lies behind the strip, too.
            game.Stage.Size = new Vector2(2520, 1080);
            game.Run(0.1f);
            game.Drag("MoveIndicator", new Vector2(-2450, 500));
            Assert.InRange(rug.Object.Position.Z, -2.5f, 1.5f);
            game.Click("TopButtons/Cancel");
            // In a squarer one the wall across is not in the picture: what belongs on a wall takes the other.
            game.Stage.Size = new Vector2(1024, 768);
            Player.instance.avatar.Object.Position = new Vector3(1.3f, 0, 2.2f);
            game.Run(0.1f);
            game.Click("Grid/viz-porthole");
            game.RunUntil(static () => PlayerRoomManager.instance!.currentItem is { complete: true }, 2);
            Assert.InRange(game.Stage.Cameras.Main!.ToScreen(PlayerRoomManager.instance!.currentItem!.Object.Position).X, 0, 1024);
            game.Stage.Size = new Vector2(1280, 720);
            game.Run(0.1f);
            game.Click("TopButtons/Cancel");

            // A double click: the map is where the tick was.
            game.Click("RoomCustomization/EditRoomButton");
            game.ClickAgain();
            game.Run(1);
            Assert.Equal("HUD", game.Screen);
            Assert.Equal("viz-crab-table viz-gull-picture", Furniture);
            Assert.Single(guest.Heard(), static message => (string?)message["message"] == "roommodified");

            guest.Chat(new { message = "roomliked" });
            game.Run(0.5f);
            Assert.Equal("1", game.TextOf("Likes/LikesCounter"));

            Own.AddCurrency("coins", 1000);
            game.ClickWorld(ZoneManager.instance!.mainLayer!.objects["building-plan"].Position + new Vector3(0, 0.8f, 0));
            game.RunUntil(() => game.Popup == "OkCancelPopup", 8);
            Answer(game);
            RunUntilHome(game, "viz-room-2");
            Assert.Equal((50, "viz-crab-table viz-gull-picture"), (Own.GetCurrencyBalance("coins"), Furniture));
            Assert.Single(guest.Heard(), static message => (string?)message["message"] == "roomupgraded");
            game.Run(2);
        }
        using (var game = new TestGame(folder: m_folder))
        {
            RunUntilHome(game, "viz-room-2");
            Assert.Equal($"_{Own.guid}_viz", game.Room);
            Assert.Equal("viz-crab-table viz-gull-picture", Furniture);

            game.ClickWorld(ZoneManager.instance!.mainLayer!.objects["door"].Position + Vector3.UnitY);
            game.RunUntil(static () => ZoneManager.instance is { ready: true, data.name: "viz-landing" }, 20);
        }
    }

    [Fact]
    public void A_guest_sees_the_room_as_it_is_follows_into_a_larger_one_and_comes_back_after_a_game_and_a_lost_connection()
    {
        using var game = new TestGame(folder: m_folder);
        game.Expect("Client deauthorized");
        game.EnterWorld();
        var host = game.Meet();
        Change(host, "viz-room-1");
        var known = Find(game, host);
        // Something new before the guest leaves for there, and on its way.
        Change(host, "viz-room-1", "viz-crab-table");
        ChatManager.instance!.EnterPlayerRoom(known, "viz", null);
        game.RunUntil(static () => Furniture == "viz-crab-table", 10);
        Change(host, "viz-room-1", "viz-shell-bed");
        game.RunUntil(() => game.Room == $"_{host.Avatar}_viz" && Game.instance is { idle: true } && ChatManager.instance!.ready, 15);
        host.Chat(new { message = "join", roomId = game.Room });
        game.Run(1);
        Assert.Equal("viz-shell-bed", Furniture);
        Assert.False(PlayerRoomManager.instance!.isEditable);
        // The bed is where one arrives.
        Assert.Null(PlayerRoomManager.instance.FindPieceAround(Player.instance!.avatar!.Object.Position));
        // Nor does one arrive behind it, where nobody sees one.
        var behind = new Vector3(0, 0, -1.6f);
        Assert.NotEqual(behind, FreePlace.Find(behind, FreePlace.CLEAR));

        Change(host, "viz-room-1", "viz-shell-bed", "viz-jelly-lamp");
        host.Chat(new { message = "roommodified" });
        game.RunUntil(static () => Furniture == "viz-jelly-lamp viz-shell-bed", 3);

        // However fast one clicks, a heart counts once.
        game.Click("Likes");
        game.Click("Likes");
        game.Run(1);
        game.Click("Likes");
        game.Run(1);
        Assert.Equal("1", game.TextOf("Likes/LikesCounter"));
        Assert.Single(host.Heard(), static message => (string?)message["message"] == "roomliked");

        Change(host, "viz-room-2", "viz-shell-bed");
        host.Chat(new { message = "roomupgraded" });
        game.RunUntil(static () => ZoneManager.instance is { ready: true, data.name: "viz-room-2" } && ChatManager.instance!.ready, 20);
        Assert.Equal("viz-shell-bed", Furniture);

        Game.instance!.StartActivity("activity-2048-icecream", false);
        game.Run(2);
        Game.instance.ResumeGame();
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 20);
        Assert.Equal((host.Avatar, "viz-room-2"), (PlayerRoomManager.instance.owner, ZoneManager.instance!.data!.name));

        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup.Length > 0, 5);
        game.RunUntil(() => game.ClickAway() && Game.instance is { idle: true } && ChatManager.instance is { ready: true }, 30);
        Assert.Equal(host.Avatar, PlayerRoomManager.instance.owner);
    }

    [Fact]
    public void A_host_who_moves_all_the_time_keeps_nobody()
    {
        using var game = new TestGame(folder: m_folder);
        game.EnterWorld();
        var host = game.Meet();
        Change(host, "viz-room-1");
        var known = Find(game, host);
        ChatManager.instance!.EnterPlayerRoom(known, "viz", null);
        game.RunUntil(() => game.Room == $"_{host.Avatar}_viz" && ChatManager.instance.ready, 15);
        host.Chat(new { message = "join", roomId = game.Room });
        host.Chat(new { message = "roomupgraded" });
        // Whoever is slow finds the map, and a city on it.
        game.Run(4);
        game.Click("MapButton");
        game.Run(4);
        game.Click("KrugerCityButton");
        game.RunUntil(static () => ZoneManager.instance is { ready: true, data.name: "kruger-landing" } && ChatManager.instance!.ready, 15);
    }

    [Fact]
    public void The_way_back_leads_to_whoever_one_was_with_though_all_rooms_have_one_name()
    {
        using var game = new TestGame(folder: m_folder);
        game.EnterWorld();
        var host = game.Meet();
        Change(host, "viz-room-1");
        var friend = Find(game, host);
        Own.AddRoom("viz-room-1");
        ChatManager.instance!.EnterPlayerRoom(Own, "viz", null);
        RunUntilHome(game, "viz-room-1");

        ChatManager.instance.EnterPlayerRoom(friend, "viz", null);
        TurnBack();
        RunUntilHome(game, "viz-room-1");

        ChatManager.instance.EnterPlayerRoom(friend, "viz", null);
        game.RunUntil(static () => ChatManager.instance!.ready, 20);
        ChatManager.instance.EnterRoom("london-landing", null);
        TurnBack();
        Assert.Equal(host.Avatar, PlayerRoomManager.instance!.owner);

        void TurnBack()
        {
            game.Run(1);
            game.Click("LoadingScreen/ExitButton");
            game.RunUntil(static () => ChatManager.instance!.ready, 20);
        }
    }

    [Fact]
    public void Whoever_has_furnished_stands_beside_it_however_full_the_room_is()
    {
        using var game = new TestGame(folder: m_folder);
        game.EnterWorld();
        Own.AddRoom("viz-room-1");
        foreach (var (x, z) in new[] { (0f, 0f), (-1.2f, 0f), (1.2f, 0f), (0f, 1.2f) })
            Own.inventory.AddRoomItem(new() { guid = "viz-crab-table", placed = true, room = "viz-room-1", transform = new() { translate = new Vector3(x, 0, z).ToVector3Model() } });
        ChatManager.instance!.EnterPlayerRoom(Own, "viz", null);
        RunUntilHome(game, "viz-room-1");
        var avatar = Player.instance!.avatar!;
        avatar.Object.Position = Vector3.Zero;
        game.Click("EditRoomButton");
        game.Run(1);
        game.Click("RoomCustomization/EditRoomButton");
        game.Run(3);
        Assert.Null(PlayerRoomManager.instance!.FindPieceAround(avatar.Object.Position));
    }

    [Fact]
    public void A_guest_makes_way_for_furniture_and_steps_into_nobody()
    {
        using var game = new TestGame(folder: m_folder);
        game.EnterWorld();
        var host = game.Meet();
        Change(host, "viz-room-1");
        ChatManager.instance!.EnterPlayerRoom(Find(game, host), "viz", null);
        game.RunUntil(() => game.Room == $"_{host.Avatar}_viz" && ChatManager.instance.ready, 15);
        host.Chat(new { message = "join", roomId = game.Room });
        host.Chat(new { message = "sync", pos = new { x = 0.9, y = 0, z = 0 } });
        game.RunUntil(static () => AvatarManager.instance!.count == 1, 5);
        game.Run(1);
        var guest = Player.instance!.avatar!.Object;
        guest.Position = Vector3.Zero;
        Change(host, "viz-room-1", "viz-crab-table");
        host.Chat(new { message = "roommodified" });
        game.Run(3);
        Assert.Null(PlayerRoomManager.instance!.FindPieceAround(guest.Position));
        Assert.True(Vector3.Distance(guest.Position, new Vector3(0.9f, 0, 0)) > 0.9f, $"The guest went to {guest.Position}");
    }

    /// <summary>Beside a sofa there is no room for two, but before it; in a full room there is hardly any.</summary>
    [Theory]
    [InlineData(2.1f, -0.6f, 2.5f, "viz-melon-sofa 0 0")]
    [InlineData(-1.5f, 0.3f, 4.5f, "viz-shell-bed 0.1 1.1", "viz-crab-table 1.7 1.2", "devad-shelf -1.9 -1.9", "london-fireplace 0.3 -1.7", "london-cup-chair 1.6 -1", "london-tea-lamp -1.2 1.2")]
    public void Whoever_walks_up_to_a_friend_among_furniture_stands_on_free_floor_and_is_seen(float x, float z, float farthest, params string[] pieces)
    {
        using var game = new TestGame(folder: m_folder);
        game.EnterWorld();
        Own.AddRoom("viz-room-1");
        foreach (var piece in pieces.Select(static piece => piece.Split(' ')))
            Own.inventory.AddRoomItem(new() { guid = piece[0], placed = true, room = "viz-room-1", transform = new() { translate = new() { x = float.Parse(piece[1]), z = float.Parse(piece[2]) } } });
        ChatManager.instance!.EnterPlayerRoom(Own, "viz", null);
        RunUntilHome(game, "viz-room-1");
        game.Meet().Chat(new { message = "sync", pos = new { x, y = 0, z }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        game.Run(0.5f);
        game.ClickWorld(new Vector3(x, 0.8f, z));
        game.Run(4);
        var place = Player.instance!.avatar!.Object.Position;
        Assert.InRange(Vector3.Distance(place, new Vector3(x, 0, z)), 0.7f, farthest);
        Assert.Null(PlayerRoomManager.instance!.FindPieceAround(place));
        Assert.False(FreePlace.IsHidden(place, FreePlace.FindDecorations()), $"Nobody sees who stands at {place}");
    }

    private static void Answer(TestGame game)
    {
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
    }

    /// <summary>The record of somebody else, as the passport asks for it.</summary>
    private static AvatarModel Find(TestGame game, TestClient other)
    {
        AvatarModel? found = null;
        AvatarAPI.GetAvatar(other.Avatar, (_, record) => found = record);
        game.RunUntil(() => found != null, 5);
        return found!;
    }

    private static void RunUntilHome(TestGame game, string room)
    {
        game.RunUntil(() => ZoneManager.instance is { ready: true } zones && zones.data!.name == room && ChatManager.instance!.ready && game.Screen == "HUD", 30);
        Assert.True(PlayerRoomManager.instance!.isEditable);
    }

    /// <summary>Takes a piece from the strip, drags it somewhere, and leaves it there.</summary>
    private static void Place(TestGame game, string item, Vector3 place)
    {
        var piece = Drag(game, item, place);
        game.Click("TopButtons/Confirm");
        Assert.True(piece.item.placed, $"{item} may not stay at {piece.Object.Position}");
    }

    private static RoomItem Drag(TestGame game, string item, Vector3 place)
    {
        game.Click($"Grid/{item}");
        // A double click, and the next piece has moved up.
        game.ClickAgain();
        game.RunUntil(static () => PlayerRoomManager.instance!.currentItem is { complete: true }, 2);
        var piece = PlayerRoomManager.instance!.currentItem!;
        Assert.Equal(item, piece.item.guid);
        var middle = piece.Object.GetAll<BoxCollider>()[0];
        Point(middle.Object.ToWorld(middle.Center), true, pressed: true);
        Point(place, true);
        Point(place, false, released: true);
        // A tap is over before the next frame, and holds nothing that would go along with the pointer.
        Point(middle.Object.ToWorld(middle.Center), false, pressed: true, released: true);
        Point(default, false);
        game.Run(0.2f);
        return piece;

        void Point(Vector3 at, bool down, bool pressed = false, bool released = false)
        {
            var pixel = game.Stage.Cameras.Main!.ToScreen(at);
            game.Step(new FrameInput { Pointer = new Vector2(pixel.X, pixel.Y), Down = down, Pressed = pressed, Released = released });
        }
    }

    private static void Change(TestClient host, string room, params string[] furniture)
    {
        var pieces = furniture.Select((name, i) => new { guid = name, placed = true, room, transform = new { translate = new { x = i, y = 0, z = 0 } } });
        host.Get("avatar/update_delta", new { avatar = new Dictionary<string, string> { ["rooms"] = $"[{{\"zoneId\":\"{room}\"}}]", ["inventory.room"] = System.Text.Json.JsonSerializer.Serialize(pieces) } });
    }
}
