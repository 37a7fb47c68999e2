/*
 * Drives a furnished room through a logged-in player, with simulated pointer frames and scripted
 * server answers. The constructor builds the floor, three walls, a camera and a package of three
 * pieces of furniture; each test then enters the room as owner or guest. Helpers turn world points
 * into pointer input, and Settle must follow whatever asks for furniture, because items appear
 * only after their definitions are answered and their assets loaded. Results are read from the
 * items standing in the room, from the player's record, from the collected events and from the
 * messages sent to the server.
 */
using System.Numerics;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Furniture in a room of 6 × 5 m: whose it is, who moves it, and who hears of that.</summary>
public sealed class PlayerRoomTests : IDisposable
{
    /// <summary>
    /// Stands in "den" from the start, the room that Enter opens. The lamp and the clock have only
    /// a guid, so they begin in the inventory.
    /// </summary>
    private const string Chair = """{"guid":"chair","placed":true,"room":"den","transform":{"translate":{"x":-1}}}""";
    private const string Lamp = """{"guid":"lamp"}""";
    private const string Clock = """{"guid":"clock"}""";

    private readonly LoggedInPlayer m_game;
    private readonly PlayerRoomManager m_room;
    private readonly Camera m_camera;
    /// <summary>
    /// Events in the order they came, as "+guid", "-guid" or "changed". Furniture that already
    /// stands when a room is entered adds nothing here.
    /// </summary>
    private readonly List<string> m_news = [];

    public PlayerRoomTests()
    {
        var packages = new PackageSource();
        // The centre is at half the height, so the box reaches from 0 to 0.5 and stands on the
        // floor when its object is at y = 0. The clock's box instead reaches from 0.01 to 0.11 in
        // z, just in front of the wall it hangs on.
        var box = """<boxCollider size="0.5 0.5 0.5" center="0 0.25 0"/>""";
        packages.Offer("furniture", PackageSource.Hash('1'), new Dictionary<string, Asset>
        {
            ["chair"] = new Template($"<object name=\"Chair\">{box}</object>"), ["lamp"] = new Template($"<object name=\"Lamp\">{box}</object>"),
            ["clock"] = new Template("""<object name="Clock"><boxCollider size="0.5 0.5 0.1" center="0 0 0.06"/></object>"""),
        });
        m_game = new LoggedInPlayer(Record("me", $"{Chair},{Lamp},{Clock}"), packages: packages);
        m_room = m_game.Start<PlayerRoomManager>();
        m_camera = m_room.Stage.Create("Camera").Add<Camera>();
        m_camera.Object.Position = new Vector3(0, 3, 8);
        m_camera.Object.Euler = new Vector3(15, 180, 0);
        // The inner faces are what counts: the floor's top is at y = 0, the back wall's front at z
        // = -2.5, and the side walls face each other at x = -3 and x = 3. The side towards the
        // camera stays open.
        Surface(Tags.RoomFloor, new Vector3(0, -0.5f, 0), new Vector3(6, 1, 5));
        Surface(Tags.RoomWall, new Vector3(0, 1.5f, -3), new Vector3(6, 3, 1));
        Surface(Tags.RoomWall, new Vector3(-3.5f, 1.5f, 0), new Vector3(1, 3, 5));
        Surface(Tags.RoomWall, new Vector3(3.5f, 1.5f, 0), new Vector3(1, 3, 5));
        PlayerRoomManager.OnRoomItemAdded += item => m_news.Add($"+{item.guid}");
        PlayerRoomManager.OnRoomItemRemoved += item => m_news.Add($"-{item.guid}");
        PlayerRoomManager.OnRoomFurnitureChanged += () => m_news.Add("changed");
    }

    private AvatarModel Own => m_game.Player.avatar!.data!;

    /// <summary>
    /// Guids separated by spaces, in the order the items are found; an empty string when nothing
    /// stands there.
    /// </summary>
    private string Standing => string.Join(' ', m_room.Object.GetAll<RoomItem>().Select(static item => item.item.guid));

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Players_furnish_their_room_with_the_pointer()
    {
        Enter(Own);
        Assert.Equal("chair", Standing);
        m_room.StartEditing();

        // Onto the chair: there it may not stay.
        var lamp = Add(1);
        // At z = 0.2 the lamp's box of 0.5 still overlaps the chair's at z = 0, so confirming has
        // to leave it unplaced.
        Drag(Vector3.Zero, new Vector3(-1, 0, 0.2f));
        Assert.False(lamp.validPosition);
        m_room.ConfirmAction();
        Assert.False(lamp.item.placed);
        Drag(new Vector3(-1, 0, 0.2f), new Vector3(1, 0, 1));
        m_room.RotateSelectionCW();
        m_room.ConfirmAction();
        // One turn is 10 degrees. Place, room and rotation reach the inventory record only through
        // the confirmation.
        Assert.Equal((true, "den", 1, 10), (lamp.item.placed, lamp.item.room, Round(lamp.item.transform.translate.x), Round(lamp.item.transform.rotatet.y)));

        // A clock finds the wall behind the avatar, stays on walls, and moves to the next one.
        var clock = Add(2);
        Assert.Equal(new Vector3(0, 1.5f, -2.5f), clock.Object.Position);
        // The target is a point on the floor, yet the clock has to keep to the plane of the back
        // wall.
        Drag(new Vector3(0, 1.5f, -2.5f), new Vector3(0, 0, 1));
        Assert.True(clock.Object.Position.Z < -2.4f);
        Drag(clock.Object.Position, new Vector3(3, 1, 0));
        Assert.Equal((3, 270), (Round(clock.Object.Position.X), Round(clock.Object.Euler.Y)));
        Assert.True(clock.validPosition);
        // The edge of that wall, which shows towards the camera, holds nothing.
        Drag(clock.Object.Position, new Vector3(3.4f, 1, 2.5f));
        Assert.Equal((3, 0, 270), (Round(clock.Object.Position.X), Round(clock.Object.Position.Z), Round(clock.Object.Euler.Y)));
        m_room.ConfirmAction();

        // The chair is chosen, moved, and left at its old place after all.
        Tap(new Vector3(-1, 0.25f, 0));
        Assert.Equal("chair", m_room.currentItem!.item.guid);
        Drag(new Vector3(-1, 0.25f, 0), new Vector3(0, 0, 1));
        // Editing ends without a confirmation, which puts the chair back at x = -1.
        m_room.StopEditing();
        Assert.Equal(-1, Round(m_room.Object.GetAll<RoomItem>()[0].Object.Position.X));
        // Two confirmed items give a single "changed" and a single message to the server, and the
        // chair that was moved and put back adds no event.
        Assert.Equal("+lamp +clock changed", string.Join(' ', m_news));
        Assert.Equal(1, Told("roommodified"));
    }

    [Fact]
    public void What_is_put_away_returns_to_the_strip_and_nobody_has_to_hear_of_it()
    {
        Enter(Own);
        m_room.StartEditing();
        // The lamp is not settled or confirmed when the clock is added, so the clock takes its
        // place and the lamp goes back: "+lamp -lamp".
        m_room.AddItemToRoom(Own.inventory.room[1]);
        Add(2);
        m_room.CancelAction();
        // Cancelling right after choosing an item that already stood there puts it away, hence
        // "-chair" without a "+chair".
        Tap(new Vector3(-1, 0.25f, 0));
        m_room.CancelAction();
        // Settle's answer has no definition for this guid, so the item is added and then taken out
        // again.
        Own.inventory.room = [.. Own.inventory.room, new InventoryRoomItemModel { guid = "nothing that exists" }];
        m_room.AddItemToRoom(Own.inventory.room[3]);
        Settle();
        m_room.StopEditing();
        Assert.Equal("+lamp -lamp +clock -clock -chair +nothing that exists -nothing that exists", string.Join(' ', m_news));
        // All four records, the unknown one included, are without a room again.
        Assert.Equal(("", 4), (Standing, Own.GetFurnitureInInventory().Count(static item => item.room is null or "")));
        Assert.Equal(0, Told("roommodified"));
    }

    [Fact]
    public void Guests_see_what_the_owner_changed()
    {
        Enter(Host(Chair));
        // The message only says that something changed; the guest then fetches the owner's record
        // to see what.
        m_game.Hear("""{"message":"roommodified"}""");
        m_game.Step();
        // The first answers are lost.
        m_game.Answer("avatar/get", null);
        m_game.Answer("avatar/get", null);
        // The third request succeeds. The lamp is a copy of the chair's entry with another guid,
        // so it counts as placed in "den" as well.
        m_game.Answer("avatar/get", Record("host", Chair + ',' + Chair.Replace("chair", "lamp", StringComparison.Ordinal)));
        Settle();
        // Sorted, because the order in which rebuilt items are found does not matter here.
        Assert.Equal("chair lamp", string.Join(' ', Standing.Split(' ').Order()));

        // Without any answer they keep what they see, and listen on.
        m_game.Hear("""{"message":"roommodified"}""");
        m_game.Step();
        // Three failures end the attempt. The room is ready again with its two items, and a later
        // message starts a new one.
        for (var i = 0; i < 3; i++)
            m_game.Answer("avatar/get", null);
        Assert.True(m_room.ready);
        Assert.Equal(2, Standing.Split(' ').Length);
        m_game.Hear("""{"message":"roommodified"}""");
        m_game.Step();

        // Who has left meanwhile is not brought back.
        m_room.DestroyPlayerRoom();
        // The request was sent before the room was destroyed, so its answer comes late and must
        // not build the room again.
        m_game.Answer("avatar/get", """{"_id":"host"}""");
        Assert.False(m_room.isInRoom);
    }

    [Fact]
    public void A_senseless_record_does_not_disturb_its_guests()
    {
        var chairs = string.Join(',', Enumerable.Repeat(Chair, 3000));
        // One chair lies at x = 1e30, one has null for a guid, and 3000 share one spot.
        Enter(Host($"{Chair.Replace("-1", "1e30", StringComparison.Ordinal)},{Chair.Replace("\"chair\"", "null", StringComparison.Ordinal)},{chairs}"));
        Assert.True(m_room.ready);
        // Of 3002 entries about 200 may stand, so a huge record cannot fill the room without end.
        Assert.InRange(Standing.Split(' ').Length, 190, 200);
    }

    /// <summary>
    /// The order of the parts is reversed, but only Hebrew parts have their letters reversed too:
    /// "abc 123" becomes "123 abc", with both parts readable. Digits come out as a number, without
    /// leading zeros.
    /// </summary>
    [Theory]
    [InlineData("abc 123", "123 abc")]
    [InlineData("שלום עולם", "םלוע םולש")]
    [InlineData("007", "7")]
    [InlineData("dana", "dana")]
    [InlineData("דנה7", "7הנד")]
    [InlineData("!דנה", "הנד!")]
    [InlineData("", "")]
    public void Names_read_correctly_on_a_sign(string name, string shown) => Assert.Equal(shown, PlayerRoomNameSign.ReverseOnlyHebrew(name));

    // ---- What the player does

    private static int Round(float value) => (int)MathF.Round(value);

    /// <summary>
    /// Three dollar signs make only triple braces insert a value, so the two braces that close the
    /// JSON stay text.
    /// </summary>
    private static string Record(string guid, string furniture) => $$$"""{"_id":"{{{guid}}}","inventory":{"room":[{{{furniture}}}]}}""";

    private static AvatarModel Host(string furniture) => Record("host", furniture).AsModel<AvatarModel>()!;

    private void Surface(string tag, Vector3 place, Vector3 size)
    {
        // The place is the centre of the box. Tag and layer are what mark it as floor or wall.
        var surface = m_room.Stage.Create(tag);
        (surface.Tag, surface.Layer, surface.Position) = (tag, Layers.RoomCollision, place);
        surface.Add<BoxCollider>().Size = size;
    }

    private void Enter(AvatarModel owner)
    {
        m_room.CreatePlayerRoom(owner, "den");
        Settle();
    }

    /// <summary>Answers what the game asks about furniture, and lets it load.</summary>
    private void Settle()
    {
        // The step lets requests go out before the first look at what is waiting. Each batch gets
        // the same three definitions whatever it asked for; their names, not their ids, match the
        // guids in the records. The steps at the end give the assets time to load.
        m_game.Step();
        while (m_game.Waiting("item/get_batch").Count > 0)
            m_game.Answer("item/get_batch", """
                [{"_id":"1","name":"chair","type":"Room","asset":"furniture:chair","typeData":{"placement":"Floor"}},
                 {"_id":"2","name":"lamp","type":"Room","asset":"furniture:lamp","typeData":{"placement":"Floor"}},
                 {"_id":"3","name":"clock","type":"Room","asset":"furniture:clock","typeData":{"placement":"Wall"}}]
                """);
        for (var i = 0; i < 20; i++)
            m_game.Step();
    }

    private RoomItem Add(int index)
    {
        // The index follows the constructor's record: 0 is the chair, 1 the lamp, 2 the clock.
        m_room.AddItemToRoom(Own.inventory.room[index]);
        Settle();
        return m_room.currentItem!;
    }

    private void Tap(Vector3 place)
    {
        Point(place, down: true, pressed: true);
        Point(place, down: false, released: true);
    }

    private void Drag(Vector3 from, Vector3 to)
    {
        // Press, move and release each need a frame of their own, so that the item is seen to
        // travel while the pointer is down.
        Point(from, down: true, pressed: true);
        Point(to, down: true);
        Point(to, down: false, released: true);
        m_game.Step();
    }

    private void Point(Vector3 place, bool down, bool pressed = false, bool released = false)
    {
        // The pointer gets the screen point under which the camera sees this place; anything
        // nearer on the same line of sight is hit first.
        var shown = m_camera.ToScreen(place);
        m_room.Stage.Step(new FrameInput { Pointer = new Vector2(shown.X, shown.Y), Down = down, Pressed = pressed, Released = released }, 0.01f);
    }

    /// <summary>
    /// Counts chat messages whose data, itself a string, contains the text.
    /// </summary>
    private int Told(string message) => m_game.Server.Sent.Select(JObject.Parse).Count(sent => (string?)sent["type"] == "chat" && ((string)sent["data"]!).Contains(message, StringComparison.Ordinal));
}
