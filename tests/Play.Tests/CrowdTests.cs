using System.Numerics;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Server.Tests;

namespace Nuvra.Play.Tests;

/// <summary>
/// What a frame costs in a full place and in each mini-game. Measures the machine, so it runs only when asked for:
/// dotnet run -c Release --project tests/Play.Tests -- -explicit only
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
        foreach (var activity in ActivityManager.instance!.activities.Values.ToList())
        {
            ActivityTests.Start(game, activity);
            var times = new List<double>();
            var bytes = new List<long>();
            // The first round is still being compiled.
            for (var round = 0; round < 2; round++)
            {
                ActivityTests.PlayMoves(game, activity);
                (times, bytes) = ([], []);
                for (var frame = 0; frame < 300 && ActivityBase.current is { ended: false }; frame++)
                {
                    var before = GC.GetAllocatedBytesForCurrentThread();
                    game.Run(game.FrameSeconds);
                    times.Add(game.LastStep.TotalMilliseconds);
                    bytes.Add(GC.GetAllocatedBytesForCurrentThread() - before);
                }
            }
            times.Sort();
            bytes.Sort();
            TestContext.Current.SendDiagnosticMessage($"{activity.id}: half within {times[times.Count / 2]:0.00} ms and {bytes[bytes.Count / 2]} bytes, 99 % within {times[times.Count * 99 / 100]:0.00} ms");
            Assert.InRange(times[times.Count * 99 / 100], 0, 2);
            ActivityBase.current?.DispatchActivityComplete(true);
            game.RunUntil(static () => Game.instance is { idle: true }, 30);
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
}
