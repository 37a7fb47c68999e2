using System.Numerics;
using Nuvra.Activities.Flight;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class SiderunnerTests
{
    /// <summary>Seconds that each move takes.</summary>
    private const float Move = 0.4f;
    private const float Step = 0.02f;

    private readonly TestGame m_game = new();
    private readonly SiderunnerActivity m_activity;
    private readonly SiderunnerPlayer m_moth;

    /// <summary>Where obstacles were a frame ago.</summary>
    private readonly Dictionary<SceneObject, Vector3> m_seen = [];

    public SiderunnerTests()
    {
        m_game.EnterWorld();
        ActivityTests.Start(m_game, "devad-siderunner");
        m_game.FrameSeconds = 1 / 60f;
        m_activity = (SiderunnerActivity)ActivityBase.current!;
        m_moth = m_game.Stage.Lookup.First<SiderunnerPlayer>()!;
    }

    [Fact]
    public void A_flight_from_the_first_press_to_its_reward()
    {
        using var game = m_game;
        Assert.Equal(FlightActivity.State.Inactive, m_activity.state);
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        pointer.PressAt(pointer.PlaceOf("SiderunnerScreen/StartButton"));
        game.Run(0.1f);
        Assert.Equal(FlightActivity.State.Playing, m_activity.state);
        pointer.Release();
        game.Run(0.9f);
        Assert.InRange(m_activity.distance, 3, 5);
        // Held for long, it stays below the ceiling, and its speed from side to side as it was.
        Fly(2, true);
        Assert.InRange(m_moth.Position.Y, 4.3f, 4.45f);

        m_activity.AddScore(7);
        Meet<SiderunnerObstacle>();
        Assert.Equal(FlightActivity.State.Outro, m_activity.state);
        game.RunUntil(() => m_activity.state == FlightActivity.State.ScoreCount, atMost: 6.1f);
        // Whoever tumbles through lamps has them, too.
        Assert.InRange(m_activity.score, 7, 30);
        var distance = m_activity.distance + m_activity.score * 10;
        game.RunUntil(() => m_activity.state == FlightActivity.State.Ended, atMost: 1);
        Assert.Equal((0, distance), (m_activity.score, m_activity.distance), static (a, b) => a.Item1 == b.Item1 && MathF.Abs(a.Item2 - b.Item2) < 1);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 3);
        Assert.Equal(MathF.Round(m_activity.distance), m_activity.score);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.2f);
        Assert.Equal((FlightActivity.State.Inactive, 0, 0), (m_activity.state, m_activity.distance, m_moth.Position.X));

        // Whoever closes it before all is counted has collected as much.
        game.Click("SiderunnerScreen/StartButton");
        game.Run(1);
        m_activity.AddScore(7);
        Meet<SiderunnerObstacle>();
        distance = m_activity.distance;
        game.Click("SiderunnerScreen/ExitButton");
        Assert.Equal(MathF.Round(distance + 70), m_activity.score);
    }

    [Fact]
    public void Ten_minutes_hold_no_more_than_one()
    {
        using var game = m_game;
        m_activity.StartGame();
        m_moth.Object.Require<SphereCollider>().Enabled = false;
        Fly(60, true);
        var before = game.Stage.Lookup.All<Widget>().Count;
        Fly(540, true);
        Assert.InRange(game.Stage.Lookup.All<Widget>().Count, before * 0.6f, before * 1.6f);
        Assert.Equal((FlightActivity.State.Playing, 70), (m_activity.state, MathF.Round(m_moth.Object.Require<Body>().Velocity.X)));
    }

    [Fact]
    public void Each_chunk_has_a_way_through_for_somebody_who_needs_time_for_each_move()
    {
        using var game = m_game;
        var chunks = game.Stage.Scenes.Loaded.SelectMany(static scene => scene.Roots).Select(static root => root.FindFromHere("ObstacleChunks")).OfType<SceneObject>().Single();
        Assert.NotEmpty(chunks.Children);
        var closed = from chunk in chunks.Children.Concat(chunks.Parent!.Child("SpecialChunks")!.Children)
            from speed in (float[])[4, 7, 13, 23, 38]
            from height in (float[])[-2.5f, 0, 2.5f]
            where !HasWay(chunk, speed, height)
            select $"{chunk.Name} at {speed} from {height}";
        Assert.Empty(closed);
    }

    /// <param name="sight">How far it looks ahead.</param>
    /// <param name="slowness">Seconds between two looks.</param>
    [Theory]
    [InlineData(9, 0.35f, 15, 65)]
    [InlineData(19, 0.05f, 65, 200)]
    public void Beginners_fly_for_a_while_and_practised_players_for_minutes(float sight, float slowness, float atLeast, float atMost)
    {
        using var game = m_game;
        var times = Enumerable.Range(1, 5).Select(seed => Play(seed, sight, slowness).Seconds).Order().ToArray();
        Assert.InRange(times[2], atLeast, atMost);
    }

    [Fact]
    public void Slow_hands_fly_for_a_while_and_idle_ones_land_at_the_first_obstacle()
    {
        using var game = m_game;
        var slow = Middle(seed => Play(seed, 15, 0.8f, late: 0.8f));
        var idle = Middle(seed => Play(seed, 0, float.PositiveInfinity, late: float.PositiveInfinity));
        Assert.True(slow.Seconds > 20 && idle.Seconds is > 5 and < 10 && idle.Score < slow.Score / 4, $"slow: {slow}, idle: {idle}");

        static (float Seconds, float Score) Middle(Func<int, (float Seconds, float Score)> play)
        {
            var flights = Enumerable.Range(1, 25).Select(play).ToList();
            return (flights.Select(static flight => flight.Seconds).Order().ElementAt(12), flights.Select(static flight => flight.Score).Order().ElementAt(12));
        }
    }

    /// <param name="late">Seconds after which the hand does what the eye sees. It misses its height by up to as many units.</param>
    internal (float Seconds, float Score) Play(int seed, float sight, float slowness, float late = 0)
    {
        m_game.Stage.Random.Seed(seed);
        m_activity.SetState(FlightActivity.State.Inactive);
        m_activity.StartGame();
        var (time, look, goal) = (0f, 0f, 0f);
        var (hand, chance) = (new Queue<bool>(), new Random(seed));
        for (; m_activity.playing && time < 400; time += m_game.FrameSeconds)
        {
            if (time >= look)
            {
                look = time + slowness;
                goal = FindLane(sight) + late * (2 * chance.NextSingle() - 1);
            }
            Look();
            hand.Enqueue(m_moth.Position.Y + m_moth.Object.Require<Body>().Velocity.Y * Math.Max(0.2f, late) < goal);
            Fly(m_game.FrameSeconds, hand.Count * m_game.FrameSeconds > late && hand.Dequeue());
        }
        return (time, m_activity.distance + m_activity.score * 10);
    }

    /// <summary>The height on the way to which nothing is met for longest, and most lamps are.</summary>
    private float FindLane(float sight)
    {
        var at = m_moth.Position;
        var speed = m_moth.Object.Require<Body>().Velocity.X;
        var dangers = InSight<SiderunnerObstacle>(at.X, sight).Select(thing => (Place: thing.Position, Way: (thing.Position - m_seen.GetValueOrDefault(thing, thing.Position)) / m_game.FrameSeconds)).ToList();
        var lamps = InSight<SiderunnerCollectible>(at.X, sight).Select(static thing => thing.Position).ToList();
        return Enumerable.Range(-8, 17).Select(static lane => lane / 2f).MaxBy(Judge);

        float Judge(float lane)
        {
            var time = 0f;
            for (; time < sight / speed; time += 0.04f)
            {
                var place = new Vector3(at.X + speed * time, at.Y + Math.Clamp(lane - at.Y, -5.5f * time, 5.5f * time), 0);
                if (dangers.Exists(danger => Vector3.Distance(danger.Place + danger.Way * time, place) < 1.75f))
                    break;
            }
            return time * 100 - MathF.Abs(lane - at.Y) * 0.3f + lamps.Count(lamp => MathF.Abs(lamp.Y - lane) < 0.9f);
        }
    }

    private IEnumerable<SceneObject> InSight<T>(float from, float sight) where T : Component =>
        m_game.Stage.Lookup.All<T>().Select(static thing => thing.Object).Where(thing => thing.Live && thing.Position.X - from is var ahead && ahead > -1.5f && ahead < sight);

    private void Look()
    {
        m_seen.Clear();
        foreach (var thing in m_game.Stage.Lookup.All<SiderunnerObstacle>())
            m_seen[thing.Object] = thing.Object.Position;
    }

    private void Fly(float seconds, bool up)
    {
        for (var time = 0f; time < seconds - 0.001f; time += m_game.FrameSeconds)
            m_game.Step(new FrameInput { Down = up, Pointer = new Vector2(300, 300) });
    }

    private void Meet<T>() where T : Component
    {
        var thing = m_game.Stage.Lookup.All<T>().First(static thing => thing.Object.Live).Object;
        thing.Position = m_moth.Position;
        m_game.Run(0.1f);
    }

    // ---- Is there a way?

    private static bool HasWay(SceneObject chunk, float speed, float height)
    {
        var spawns = chunk.GetAll<SiderunnerObstacleSpawn>(withInactive: true);
        var known = new HashSet<(int, int, int)>();
        return Goes(0, height, 0);

        bool Goes(float time, float y, float rise)
        {
            if (time * speed > 28)
                return true;
            return known.Add(((int)MathF.Round(time / Move), (int)MathF.Round(y * 20), (int)MathF.Round(rise * 5))) && (Try(true) || Try(false));

            bool Try(bool up)
            {
                var (now, at, lift) = (time, y, rise);
                for (; now < time + Move; now += Step)
                {
                    lift = Math.Clamp(lift + (up ? 29.4f : -9.8f) * Step, -6, 6);
                    at += lift * Step;
                    if (MathF.Abs(at) > 4.4f)
                        (at, lift) = (Math.Clamp(at, -4.4f, 4.4f), 0);
                    var moth = new Vector2(now * speed - 20, at);
                    if (spawns.Exists(spawn => Touches(spawn, moth, now)))
                        return false;
                }
                return Goes(now, at, lift);
            }
        }

        bool Touches(SiderunnerObstacleSpawn spawn, Vector2 moth, float time)
        {
            var away = Vector2.Abs(moth - Place(spawn, time));
            return SiderunnerActivity.Obstacles[spawn.type.ToString()].Require<Collider>() switch
            {
                SphereCollider round => away.Length() < round.Radius + 0.48f,
                BoxCollider box => Vector2.Max(away - new Vector2(box.Size.X, box.Size.Y) / 2, Vector2.Zero).Length() < 0.48f,
                _ => throw new InvalidOperationException(),
            };
        }

        Vector2 Place(SiderunnerObstacleSpawn spawn, float time)
        {
            var start = Flat(spawn.Object);
            var moving = time - Math.Max(0, start.X / speed);
            return moving <= 0 ? start : spawn.movementType switch
            {
                SiderunnerObstacleSpawn.MovementType.Forward => start - new Vector2(spawn.speed * moving, 0),
                SiderunnerObstacleSpawn.MovementType.UpDown => start + new Vector2(0, MathF.Cos(time * spawn.speed) * spawn.distance),
                SiderunnerObstacleSpawn.MovementType.Follow => start + Place(spawn.objectToFollow!.Require<SiderunnerObstacleSpawn>(), time) - Flat(spawn.objectToFollow!),
                _ => start,
            };
        }

        static Vector2 Flat(SceneObject thing) => new(thing.LocalPosition.X, thing.LocalPosition.Y);
    }
}
