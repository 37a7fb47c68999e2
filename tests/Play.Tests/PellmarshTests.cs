using System.Numerics;
using Nuvra.Activities.Pellmarsh;
using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Engine;
using Pellmarsh;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public class PellmarshTests
{
    /// <summary>Somebody who looks before hopping, every so often.</summary>
    private sealed class Hopper(TestGame game, QPXGameController road, float pause, float blindness)
    {
        private readonly Dictionary<SceneObject, (float Z, float Speed)> m_seen = [];
        private readonly Random m_random = new(7);
        private float m_wait;
        private int m_aside = 1;

        private SceneObject Road => road.Object.Parent!;

        public void Step()
        {
            game.Run(game.FrameSeconds);
            foreach (var thing in game.Stage.Lookup.All<QPXRemoveAfterDistance>())
            {
                var z = thing.Object.LocalPosition.Z;
                m_seen[thing.Object] = (z, m_seen.TryGetValue(thing.Object, out var before) ? (z - before.Z) / game.FrameSeconds : 0);
            }
            m_wait -= game.FrameSeconds;
            var frog = game.Stage.Lookup.All<QPXPlayer>().FirstOrDefault(static player => player.Running);
            if (m_wait > 0 || frog == null || frog.isMoving)
                return;
            m_wait = pause * (0.7f + m_random.NextSingle() * 0.6f);
            if (MathF.Abs(frog.Place.Z) > 4.6f)
                road.MovePlayer(frog.Place.Z > 0 ? "right" : "left");
            else if (frog.Object.Tag != Tags.Player)
            {
                // Nothing touches a ghost, so it looks for a quiet place.
                if (IsSolid(frog.Place) || On(frog.Place).Any(static thing => thing.Get<QPXLane>() != null))
                    road.MovePlayer("forward");
            }
            else if (m_random.NextSingle() < blindness || IsGood(frog.Place + Vector3.UnitX))
                road.MovePlayer("forward");
            else if (IsSolid(frog.Place + Vector3.UnitX) || !IsGood(frog.Place, 0))
            {
                if (MathF.Abs(frog.Place.Z + m_aside) > 4 || !IsGood(frog.Place + Vector3.UnitZ * m_aside))
                    m_aside = -m_aside;
                if (IsGood(frog.Place + Vector3.UnitZ * m_aside))
                    road.MovePlayer(m_aside > 0 ? "left" : "right");
                else if (!IsGood(frog.Place, 0) && IsGood(frog.Place - Vector3.UnitX))
                    road.MovePlayer("backward");
            }
        }

        private IEnumerable<SceneObject> On(Vector3 place) => Road.Children.Where(thing => thing.Active && MathF.Abs(thing.LocalPosition.X - MathF.Round(place.X)) < 0.1f);

        private bool IsSolid(Vector3 place) => On(place).SelectMany(static thing => thing.Children).Any(part => part.Get<QPXBlock>() is { touchFunctions: [{ functionName: "CancelMove" }] } && MathF.Abs(part.LocalPosition.Z - place.Z) < 0.6f);

        private bool IsGood(Vector3 place, float hop = 0.2f)
        {
            if (hop > 0)
                place = QPXPlayer.ToCell(place);
            if (IsSolid(place) || MathF.Abs(place.Z) > 4.6f)
                return false;
            var things = On(place).ToArray();
            if (things.Any(static thing => thing.Child("Signal/Light") is { Active: true }) || things.Any(static thing => thing.Name == "Express"))
                return false;
            if (things.Any(static thing => thing.Child("Water") != null))
                return hop > 0 && things.SelectMany(static thing => thing.Children.Where(static part => part.Name.StartsWith("Back", StringComparison.Ordinal)).Select(part => (thing, part)))
                    .Any(seat => MathF.Abs(seat.thing.LocalPosition.Z + Math.Sign(seat.thing.Forward.Z) * seat.part.LocalPosition.Z + m_seen.GetValueOrDefault(seat.thing).Speed * hop - place.Z) < seat.part.Require<BoxCollider>().Size.Z / 2);
            return !things.Any(thing => thing.Get<QPXBlock>() is { touchFunctions: [{ functionName: "Die" }] } && Meets(thing));

            bool Meets(SceneObject thing)
            {
                var (reach, speed) = (thing.Require<BoxCollider>().Size.Z / 2 + 0.4f, m_seen.GetValueOrDefault(thing).Speed);
                for (var time = hop / 2; time < hop + pause * 1.3f + 0.1f; time += 0.05f)
                    if (MathF.Abs(thing.LocalPosition.Z + speed * time - place.Z) < reach)
                        return true;
                return false;
            }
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
        var (first, practised) = (Play(0.9f, 0.05f), Play(0.3f, 0.001f));
        Assert.InRange(first.Seconds, 25, 120);
        Assert.InRange(practised.Seconds, 40, 400);
        Assert.True(practised.Score > 1.5f * first.Score, $"{first}, {practised}");

        (float Score, float Seconds) Play(float pause, float blindness)
        {
            var (score, seconds) = (0f, 0f);
            for (var play = 0; play < 5; play++)
            {
                var hopper = new Hopper(game, road, pause, blindness);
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
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 30);
        ActivityTests.Start(game, ActivityManager.instance!.activities["activity-pellmarsh"]);
        var activity = (PellmarshActivity)ActivityBase.current!;
        return (activity, activity.Game);
    }
}
