using System.Numerics;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Activities.Tests;

/// <summary>
/// What a frame costs in a full place and in each mini-game. Measures the machine, so it runs only when asked for:
/// dotnet run -c Release --project tests/Activities.Tests -- -explicit only
/// </summary>
[Collection("One game at a time")]
public sealed class CrowdTests
{
    private const int Others = 24;

    [Fact(Explicit = true)]
    public void Each_game_takes_less_than_two_milliseconds_a_frame()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        game.FrameSeconds = 1 / 60f;
        var faults = new List<string>();
        foreach (var activity in ActivityManager.instance!.activities.Values.ToList())
            Measure(activity.id, () =>
            {
                ActivityTests.Start(game, activity.id);
                ActivityTests.PlayMoves(game, activity);
            }, static () => ActivityBase.current is { ended: false }, () =>
            {
                ActivityBase.current?.DispatchActivityComplete(true);
                game.EnterWorld();
            });
        var other = game.Meet();
        foreach (var id in MultiplayerActivityManager.instance!.activityIds)
            Measure(id, () =>
            {
                PairTests.Begin(game, other, id);
                PairTests.PlayMoves(game, other, id);
            }, static () => true, () => PairTests.End(game, other));
        Assert.Empty(faults);

        void Measure(string id, Action begin, Func<bool> plays, Action end)
        {
            var times = new List<double>();
            var bytes = new List<long>();
            // The first round is still being compiled.
            for (var round = 0; round < 2; round++)
            {
                begin();
                (times, bytes) = ([], []);
                for (var frame = 0; frame < 300 && plays(); frame++)
                {
                    game.Run(game.FrameSeconds);
                    times.Add(game.LastStep.TotalMilliseconds);
                    bytes.Add(game.LastTaken);
                }
                end();
            }
            times.Sort();
            bytes.Sort();
            TestContext.Current.SendDiagnosticMessage($"{id}: half within {times[times.Count / 2]:0.00} ms and {bytes[bytes.Count / 2]} bytes, 99 % within {times[times.Count * 99 / 100]:0.00} ms");
            if (times[times.Count * 99 / 100] > 2)
                faults.Add($"{id} takes {times[times.Count * 99 / 100]:0.00} ms a frame");
            // Something may happen in many a frame, but nothing is made while things only move.
            if (bytes[bytes.Count / 4] > 0)
                faults.Add($"{id} takes {bytes[bytes.Count / 4]} bytes in a steady frame");
        }
    }

    [Fact(Explicit = true)]
    public void Twenty_five_walk_and_talk_in_less_than_two_milliseconds_a_frame()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        var others = Enumerable.Range(0, Others).Select(i => game.Meet($"friend {i}")).ToArray();
        var random = new Random(1);
        foreach (var other in others)
            other.Chat(new { message = "sync", avatarId = other.Avatar, pos = Somewhere(), rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        game.Run(3);
        Assert.Equal(Others, game.Stage.Lookup.All<PlayerAvatar>().Count(static avatar => avatar.emitMessages == false && !avatar.visual.hidden));

        var times = new List<double>();
        for (var frame = 0; frame < 3000; frame++)
        {
            var other = others[frame % Others];
            // Each goes somewhere else every few seconds and says something now and then.
            if (frame % 5 == 0)
                other.Chat(new { message = "move", avatarId = other.Avatar, pos = PlaceOf(other), rot = new { x = 0, y = 0, z = 0, w = 1 }, target = Somewhere() });
            else if (frame % 7 == 0)
                other.Chat(new { message = "chat", avatarId = other.Avatar, text = "What a lovely day on the beach" });
            if (frame % 90 == 0)
                Player.instance!.avatar!.MoveTo(new Vector3(random.NextSingle() * 16 - 8, 0, random.NextSingle() * 8));
            game.Run(TestGame.Frame);
            times.Add(game.LastStep.TotalMilliseconds);
        }
        // The first frames are still being compiled.
        var sorted = times.Skip(1000).Order().ToArray();
        TestContext.Current.SendDiagnosticMessage($"Half within {sorted[sorted.Length / 2]:0.00} ms, 99 % within {sorted[sorted.Length * 99 / 100]:0.00} ms, all within {sorted[^1]:0.00} ms");
        Assert.InRange(sorted[sorted.Length * 99 / 100], 0, 2);

        object Somewhere() => new { x = random.NextSingle() * 16 - 8, y = 0, z = random.NextSingle() * 8 };

        object PlaceOf(TestClient other)
        {
            var place = game.Stage.Lookup.ByName($"Avatar:{other.Avatar}")!.Position;
            return new { x = place.X, y = 0, z = place.Z };
        }
    }

    [Fact(Explicit = true)]
    public void Eighty_pieces_cost_a_room_less_than_half_as_much_again()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        var own = Player.instance!.avatar!.data!;
        own.AddRoom("viz-room-1");
        ChatManager.instance!.EnterPlayerRoom(own, "viz", null);
        game.RunUntil(() => ZoneManager.instance is { ready: true, data.name: "viz-room-1" } && ChatManager.instance.ready, 30);
        var guests = Enumerable.Range(0, 9).Select(i => game.Meet($"guest {i}")).ToArray();
        var pieces = own.GetFurnitureInInventory().Select(static piece => piece.guid!).ToArray();
        for (var i = 0; i < 80; i++)
            own.inventory.AddRoomItem(new InventoryRoomItemModel
            {
                guid = pieces[i % pieces.Length], placed = true, room = "viz-room-1",
                transform = new TransformModel { translate = new Vector3(i % 10 * 0.6f - 2.7f, 0, i / 10 * 0.6f - 2.2f).ToVector3Model() },
            });
        var bare = new AvatarModel { guid = own.guid };
        var (empty, full) = (0.0, 0.0);
        // The first rounds are still being compiled.
        for (var round = 0; round < 6; round++)
        {
            PlayerRoomManager.instance!.CreatePlayerRoom(bare, "viz-room-1");
            empty = Measure();
            PlayerRoomManager.instance.CreatePlayerRoom(own, "viz-room-1");
            full = Measure();
            Assert.Equal((80, 10), (game.Stage.Lookup.All<RoomItem>().Count, game.Stage.Lookup.All<PlayerAvatar>().Count(static avatar => !avatar.visual.hidden)));
            TestContext.Current.SendDiagnosticMessage($"Empty {empty:0.000} ms, with 80 pieces {full:0.000} ms");
        }
        Assert.InRange(full / empty, 0, 1.5);

        double Measure()
        {
            var times = new List<double>();
            for (var frame = 0; frame < 1500; frame++)
            {
                // Who is silent for long has left.
                if (frame % 300 == 0)
                    for (var i = 0; i < guests.Length; i++)
                        guests[i].Chat(new { message = "sync", avatarId = guests[i].Avatar, pos = new { x = i % 3 - 1, y = 0, z = i / 3 - 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
                game.Run(TestGame.Frame);
                times.Add(game.LastStep.TotalMilliseconds);
            }
            return times.Skip(500).Order().ElementAt(500);
        }
    }

    [Fact(Explicit = true)]
    public void A_room_can_be_furnished_from_sixty_pieces_within_fifty_milliseconds()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        var own = Player.instance!.avatar!.data!;
        var pieces = own.GetFurnitureInInventory().Select(static piece => piece.guid!).ToArray();
        for (var i = pieces.Length; i < 60; i++)
            own.inventory.AddItem(ItemModel.ItemType.Room, pieces[i % pieces.Length]);
        // At home these are at hand before anybody opens the editor.
        foreach (var package in (string[])["avatar-icons", "ui_roomcustomization"])
        {
            PackageManager.instance!.Hold(package);
            PackageManager.instance.PreloadPackage(package);
            game.RunUntil(() => PackageManager.instance[package] is { ready: true }, 10);
        }
        game.FrameSeconds = 1 / 60f;
        var longest = new List<double>();
        for (var round = 0; round < 4; round++)
        {
            var start = TimeProvider.System.GetTimestamp();
            MenuManager.Instance!.SetScreen("RoomCustomization", false);
            var times = new List<double> { TimeProvider.System.GetElapsedTime(start).TotalMilliseconds };
            for (var frame = 0; frame < 60; frame++)
            {
                game.Run(game.FrameSeconds);
                times.Add(game.LastStep.TotalMilliseconds);
            }
            Assert.Equal(60, game.Stage.Lookup.All<RoomItemButton>().Count(static button => button is { complete: true, error: false }));
            longest.Add(times.Max());
            TestContext.Current.SendDiagnosticMessage($"The editor's longest frame: {longest[^1]:0.0} ms");
            MenuManager.Instance.SetScreen("HUD", true);
            game.Run(1);
        }
        Assert.InRange(longest.Min(), 0, 50);
    }

    [Fact(Explicit = true)]
    public void A_shop_opens_without_a_frame_of_fifty_milliseconds()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra");
        // The first one downloads all packages, which here is the server's work too, and compiles the code.
        for (var visit = 0; visit < 2; visit++)
        {
            using var game = new TestGame(folder: folder.FullName) { HasThreads = true, FrameSeconds = 1 / 60f };
            game.RunUntil(() => RunFrame(game) && Game.instance is { idle: true }, 60);
            var start = TimeProvider.System.GetTimestamp();
            MenuManager.Instance!.SetScreen("ClothesCatalogScreen", "viz", false, null);
            var times = new List<double> { TimeProvider.System.GetElapsedTime(start).TotalMilliseconds };
            for (var open = 0; open < 60; open += MenuManager.Instance.GetCurrentScreen() is ClothesCatalogScreen { state: ClothesCatalogScreen.State.Idle } ? 1 : 0)
            {
                RunFrame(game);
                times.Add(game.LastStep.TotalMilliseconds);
            }
            Assert.Equal(64, game.Stage.Lookup.All<ClothesCatalogBundle>().Count(static offer => offer.isWhole));
            TestContext.Current.SendDiagnosticMessage($"The shop's longest frames: {string.Join(", ", times.OrderDescending().Take(5).Select(static time => $"{time:0.0} ms"))}");
            if (visit > 0)
                Assert.InRange(times.Max(), 0, 50);
        }
        folder.Delete(recursive: true);
    }

    /// <summary>Takes as long as a frame does before one's eyes.</summary>
    private static bool RunFrame(TestGame game)
    {
        var start = TimeProvider.System.GetTimestamp();
        game.Step(new FrameInput());
        SpinWait.SpinUntil(() => TimeProvider.System.GetElapsedTime(start).TotalSeconds >= game.FrameSeconds);
        return true;
    }
}
