using System.Numerics;
using Nuvra.Activities.Pellmarsh;
using Nuvra.Client.Activities;
using Nuvra.Engine;
using Pellmarsh;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class PellmarshTests
{
    /// <summary>Somebody who looks some hops ahead, every so often, and sometimes does not look at all.</summary>
    private sealed class Hopper(TestGame game, QPXGameController road, float pause, float blindness, int foresight)
    {
        private const float HOP = 0.2f;
        private readonly Dictionary<SceneObject, (float Z, float Speed)> m_seen = [];
        private readonly Random m_random = new(7);
        private readonly Dictionary<(int, int, int), float> m_known = [];
        private readonly Dictionary<SceneObject, float> m_warned = [];
        private ILookup<int, SceneObject> m_rows = null!;
        private float m_wait;

        private SceneObject Road => road.Object.Parent!;

        public void Step()
        {
            game.Run(game.FrameSeconds);
            foreach (var thing in game.Stage.Lookup.All<QPXRemoveAfterDistance>())
            {
                var z = thing.Object.LocalPosition.Z;
                m_seen[thing.Object] = (z, m_seen.TryGetValue(thing.Object, out var before) ? (z - before.Z) / game.FrameSeconds : 0);
            }
            foreach (var lane in game.Stage.Lookup.All<QPXLane>())
                if (lane.warningEffect is { } light)
                    m_warned[lane.Object] = light.Active ? m_warned.GetValueOrDefault(lane.Object) + game.FrameSeconds : 0;
            m_wait -= game.FrameSeconds;
            var frog = game.Stage.Lookup.All<QPXPlayer>().FirstOrDefault(static player => player.Running);
            // A ghost finds firm ground by itself.
            if (m_wait > 0 || frog == null || frog.isMoving || frog.Object.Tag != Tags.Player)
                return;
            m_wait = pause * (0.8f + m_random.NextSingle() * 0.4f);
            m_rows = Road.Children.Where(static thing => thing.Active).ToLookup(static thing => (int)MathF.Round(thing.LocalPosition.X));
            m_known.Clear();
            var ride = frog.Object.Parent == Road ? 0 : m_seen.GetValueOrDefault(frog.Object.Parent!.Parent!).Speed;
            var way = m_random.NextSingle() < blindness ? "forward" : Plan((int)MathF.Round(frog.Place.X), frog.Place.Z, ride, 0, foresight).Way;
            if (way.Length > 0)
                road.MovePlayer(way);
        }

        /// <summary>How far one gets, and by which hop first.</summary>
        private (float Gain, string Way) Plan(int x, float z, float ride, int step, int left)
        {
            if (left == 0)
                return (x, "");
            var key = (x, (int)MathF.Round(z * 4), step);
            if (m_known.TryGetValue(key, out var known))
                return (known, "");
            var best = (Gain: -1000f + step, Way: "");
            Try(0, 0, "");
            Try(1, 0, "forward");
            if (ride == 0)
            {
                Try(0, 1, "left");
                Try(0, -1, "right");
            }
            Try(-1, 0, "backward");
            m_known[key] = best.Gain;
            return best;

            void Try(int along, int aside, string way)
            {
                var time = pause * 1.25f;
                var (start, end) = (step * time, (step + 1) * time);
                var (place, carried) = (x + along, ride);
                float to;
                if (way.Length == 0)
                {
                    to = z + ride * time;
                    if (MathF.Abs(to) > 5.5f || ride == 0 && !IsFree(place, to, start, end))
                        return;
                }
                else
                {
                    to = MathF.Round(z + aside);
                    if (MathF.Abs(to) > 4 || IsSolid(place, to) || ride == 0 && !IsFree(x, z, start, start + HOP / 2, 0.2f))
                        return;
                    carried = 0;
                    if (m_rows[place].Any(static thing => thing.Child("Water") != null))
                    {
                        if (SeatAt(place, to, start + HOP) is not { } seat)
                            return;
                        (to, carried) = (seat.Z + seat.Speed * (time - HOP), seat.Speed);
                    }
                    else if (!IsFree(place, to, start + HOP / 2, end))
                        return;
                }
                var gain = Plan(place, to, carried, step + 1, left - 1).Gain - (way.Length > 0 ? 0.001f : 0);
                if (gain > best.Gain)
                    best = (gain, way);
            }
        }

        private bool IsSolid(int x, float z) => m_rows[x].Where(static thing => thing.Name != "Limits").SelectMany(static thing => thing.Children).Any(part => part.Get<QPXBlock>() is { touchFunctions: [{ functionName: "CancelMove" }] } && MathF.Abs(part.LocalPosition.Z - z) < 0.6f);

        private (float Z, float Speed)? SeatAt(int x, float z, float time)
        {
            foreach (var thing in m_rows[x])
                foreach (var part in thing.Children)
                    if (part.Name.StartsWith("Back", StringComparison.Ordinal))
                    {
                        var speed = m_seen.GetValueOrDefault(thing).Speed;
                        var seat = thing.LocalPosition.Z + Math.Sign(thing.Forward.Z) * part.LocalPosition.Z + speed * time;
                        if (MathF.Abs(seat - z) < part.Require<BoxCollider>().Size.Z / 2)
                            return (seat, speed);
                    }
            return null;
        }

        private bool IsFree(int x, float z, float from, float to, float margin = 0.35f)
        {
            foreach (var thing in m_rows[x])
            {
                if (thing.Name == "Express" || m_warned.GetValueOrDefault(thing) is var warned and > 0 && to > 1.3f - warned)
                    return false;
                if (thing.Get<QPXBlock>() is not { touchFunctions: [{ functionName: "Die" }] })
                    continue;
                var (reach, speed) = (thing.Require<BoxCollider>().Size.Z / 2 + margin, m_seen.GetValueOrDefault(thing).Speed);
                var (first, last) = (thing.LocalPosition.Z + speed * from - z, thing.LocalPosition.Z + speed * to - z);
                if (Math.Min(first, last) < reach && Math.Max(first, last) > -reach)
                    return false;
            }
            return true;
        }
    }

    [Fact]
    public void A_frog_hops_rests_as_a_ghost_and_moves_out_again()
    {
        using var game = new TestGame();
        var (activity, road) = Begin(game);
        var frog = road.playerObjects[0].Get<QPXPlayer>()!;
        Assert.Equal((3, 0, 17), (road.lives, road.score, road.lanesCreated));

        // Nothing crosses its way.
        foreach (var thing in game.Stage.Lookup.All<QPXRemoveAfterDistance>().ToArray())
            thing.Object.Destroy();
        game.Play("key Up\nwait 0.4\nkey Up\nwait 0.4\nkey Down\nwait 0.4\nkey Up\nwait 0.4");
        Assert.Equal((2, new Vector3(2, 0, 0)), (road.score, frog.Place));
        game.Play("key Left\nwait 0.4");
        Assert.Equal(new Vector3(2, 0, 1), frog.Place);

        // Whoever sits on a back does not hop off into the water, and hops in again from beyond the border.
        var trunk = Float("Back3", 5);
        frog.AttachToThis(trunk.Child("Back2")!);
        game.Play("key Left\nwait 0.4\nkey Left\nwait 0.4");
        Assert.Equal("Back3", frog.Object.Parent!.Name);
        var hippo = Float("Back", 6);
        frog.AttachToThis(hippo.Child("Back")!);
        trunk.Destroy();
        game.Play("key Down\nwait 0.5");
        Assert.Equal(new Vector3(1, 0, 4), frog.Place);
        hippo.Destroy();
        game.Play("key Up\nwait 0.5");

        // A lost life: the ghost looks for a better place.
        frog.Object.Send("Die", "0");
        game.Run(0.2f);
        road.MovePlayer("forward");
        game.Run(0.5f);
        Assert.False(frog.Running);
        game.Run(2.2f);
        Assert.Equal((true, 2, 3f), (frog.Running, road.lives, MathF.Round(frog.Place.X)));

        // A power-up doubles, and ends with the play.
        road.ActivatePowerup(0);
        road.ChangeScore(15);
        Assert.Equal(32, road.score);
        for (var life = 0; life < 2; life++)
        {
            frog.Object.Send("Die", "1");
            game.Run(2.7f);
        }
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 6);
        Assert.Equal(32, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((3, 0, 1, 0.5f, 17), (road.lives, road.score, road.scoreMultiplier, road.deathLineSpeed, road.lanesCreated));
        game.Run(0.2f);
        game.Click("PellmarshScreen/PellmarshExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 6);
        Assert.Empty(activity.rewards);

        SceneObject Float(string seat, float z)
        {
            var original = road.lanes.Select(static lane => lane.laneObject.Get<QPXLane>()?.movingObjects[0]).First(thing => thing?.Child(seat) != null)!;
            var copy = original.Copy(road.Object.Parent, road.Object.Parent!.ToWorld(new Vector3(2, 0, z)));
            copy.Active = true;
            return copy;
        }
    }

    /// <summary>The faster the frog and the fewer the pictures, the further it comes from one to the next.</summary>
    [Theory]
    [InlineData(60)]
    [InlineData(20)]
    public void Whoever_hops_onto_a_trunk_stays_dry(float pictures)
    {
        using var game = new TestGame();
        var (_, road) = Begin(game);
        var lanes = road.lanes.ConvertAll(static lane => lane.laneObject);
        foreach (var thing in game.Stage.Lookup.All<QPXRemoveAfterDistance>().ToArray())
            thing.Object.Destroy();
        foreach (var original in new[] { lanes.Find(static lane => lane.Name == "TrunkRiver")!.Get<QPXLane>()!.movingObjects[0], lanes.Find(static lane => lane.Child("Water") != null)!.Child("Water")! })
            original.Copy(road.Object.Parent, road.Object.Parent!.ToWorld(Vector3.UnitX)).Active = true;
        game.FrameSeconds = 1 / pictures;
        road.SetPlayerSpeed(1.5f);
        game.Play("key Up\nwait 0.6");
        Assert.Equal((3, "Back2"), (road.lives, road.playerObjects[0].Parent!.Name));
    }

    /// <summary>The trunk has gone on meanwhile.</summary>
    [Fact]
    public void Whoever_hops_off_a_trunk_against_a_rock_sits_on_it_again()
    {
        using var game = new TestGame();
        var (_, road) = Begin(game);
        game.FrameSeconds = 1 / 60f;
        var lanes = road.lanes.ConvertAll(static lane => lane.laneObject);
        foreach (var thing in game.Stage.Lookup.All<QPXRemoveAfterDistance>().ToArray())
            thing.Object.Destroy();
        var trunk = Lay(lanes.Find(static lane => lane.Name == "TrunkRiver")!.Get<QPXLane>()!.movingObjects[0], new Vector3(1, 0, 0.6f));
        Lay(lanes.Find(static lane => lane.Name == "Boulders")!.Child("S0")!, new Vector3(2, 0, 2));
        road.playerObjects[0].Require<QPXPlayer>().AttachToThis(trunk.Child("Back3")!);
        game.Run(0.1f);
        road.MovePlayer("forward");
        for (var frame = 0; frame < 40; frame++)
        {
            trunk.LocalPosition -= new Vector3(0, 0, 1.2f * game.FrameSeconds);
            game.Run(game.FrameSeconds);
        }
        Assert.Equal("Back3", road.playerObjects[0].Parent!.Name);

        SceneObject Lay(SceneObject original, Vector3 place)
        {
            var copy = original.Copy(road.Object.Parent, road.Object.Parent!.ToWorld(place));
            copy.Active = true;
            return copy;
        }
    }

    /// <summary>A key that stays down for some pictures asks again while the hop goes on.</summary>
    [Fact]
    public void Nothing_is_left_of_a_key_that_was_held()
    {
        using var game = new TestGame();
        var frog = Begin(game).Road.playerObjects[0].Require<QPXPlayer>();
        game.Play("hold Left 0.2\nwait 0.5\nkey Right\nwait 1");
        Assert.Equal(0, frog.Place.Z);

        // Whoever lost a life in the middle of a hop waits on a cell for the next key.
        game.Play("key Left\nkey Up");
        Assert.True(frog.isMoving);
        frog.Object.Send("Die", "0");
        game.RunUntil(() => frog.Running, atMost: 3);
        game.Run(0.5f);
        Assert.Equal((Vector3.UnitZ, false), (frog.Place, frog.isMoving));
    }

    [Fact]
    public void There_is_a_way_through_any_two_lanes_and_an_end_if_one_is_wanted()
    {
        using var game = new TestGame();
        var (activity, road) = Begin(game);
        var lanes = road.lanes.ConvertAll(static lane => lane.laneObject);
        foreach (var first in lanes)
            foreach (var second in lanes)
            {
                var (here, there) = (FreeCells(first), FreeCells(second));
                foreach (var cell in here)
                    Assert.True(Reaches(cell, here, there), $"From {cell} in {first.Name} nobody gets to {second.Name}");
            }

        road.Restart();
        (road.victoryLane, road.lanesToVictory) = (lanes[0], 3);
        road.Init(activity);
        game.Run(1);
        Assert.Equal(4, road.lanesCreated);

        static HashSet<int> FreeCells(SceneObject lane) => [.. Enumerable.Range(-4, 9).Where(cell => !lane.Children.Any(part => part.Get<QPXBlock>() is { touchFunctions: [{ functionName: "CancelMove" }] } && MathF.Abs(part.LocalPosition.Z - cell) < 0.6f))];

        static bool Reaches(int cell, HashSet<int> here, HashSet<int> there)
        {
            for (var way = -1; way <= 1; way += 2)
                for (var place = cell; here.Contains(place); place += way)
                    if (there.Contains(place))
                        return true;
            return false;
        }
    }

    [Fact]
    public void The_more_one_looks_the_farther_one_gets()
    {
        using var game = new TestGame();
        var (activity, road) = Begin(game);
        game.FrameSeconds = 1 / 60f;
        var (first, practised) = (Play(0.8f, 0.06f, 3), Play(0.45f, 0.01f, 5));
        Assert.InRange(first.Seconds, 40, 120);
        Assert.InRange(practised.Seconds, 130, 330);
        Assert.True(practised.Score > 1.5f * first.Score, $"{first}, {practised}");

        (float Score, float Seconds) Play(float pause, float blindness, int foresight)
        {
            var (score, seconds) = (0f, 0f);
            for (var play = 0; play < 5; play++)
            {
                var hopper = new Hopper(game, road, pause, blindness, foresight);
                for (; game.Screen != "ActivityOverScreen"; seconds += game.FrameSeconds)
                {
                    hopper.Step();
                    // However far one gets, what lies behind goes.
                    Assert.InRange(road.Object.Parent!.Children.Count, 0, 350);
                }
                score += activity.score;
                game.Run(1);
                game.Click("ActivityOverScreen/ReplayButton");
            }
            return (score / 5, seconds / 5);
        }
    }

    private static (PellmarshActivity Activity, QPXGameController Road) Begin(TestGame game)
    {
        game.EnterWorld();
        ActivityTests.Start(game, "activity-pellmarsh");
        var activity = (PellmarshActivity)ActivityBase.current!;
        return (activity, activity.Game);
    }
}
