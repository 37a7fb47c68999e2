using System.Numerics;
using Nuvra.Activities.Flight;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class SlingTests
{
    private readonly TestGame m_game = new();
    private readonly SlingActivity m_activity;
    private readonly SlingPlayer m_goat;
    private readonly Camera m_camera;

    /// <summary>Kept between frames.</summary>
    private Vector2 m_pointer;

    public SlingTests()
    {
        m_game.EnterWorld();
        ActivityTests.Start(m_game, "devad-sling");
        m_game.FrameSeconds = 1 / 60f;
        m_activity = (SlingActivity)ActivityBase.current!;
        m_goat = m_game.Stage.Lookup.First<SlingPlayer>()!;
        m_camera = m_game.Stage.Cameras.Main!;
        m_game.Run(0.5f);
    }

    [Fact]
    public void The_goat_is_pulled_let_go_hangs_again_and_is_lost()
    {
        using var game = m_game;
        // Too weak a pull, whether or not it leaves the strap: it hangs again, and still.
        foreach (var pull in (float[])[0.4f, 1.1f])
        {
            Pull(new Vector3(0, -pull, 0));
            game.Run(2);
            Assert.Equal((0, false, false), (m_activity.distance, m_goat.Speed > 0.5f, m_goat.IsFlying));
        }
        // Nor does a tug that ends just beyond the strap.
        Point(m_goat.Object.Position);
        Frame(false);
        for (var i = 0; i < 12; i++)
        {
            Frame(true, pressed: i == 0);
            Point(Strap + new Vector3(0, 0.5f, 0));
        }
        Point(Strap + new Vector3(0, 1, 0));
        Frame(false);
        game.Run(2);
        Assert.Equal((false, false), (m_goat.Speed > 0.5f, m_goat.IsFlying));
        // Pulled further it flies, and without a strap it falls to the back.
        m_activity.AddScore(3);
        Pull(new Vector3(0, -2, 0));
        game.RunUntil(() => m_goat.IsFlying, atMost: 0.5f);
        game.Run(0.1f);
        Assert.True(m_activity.distance > 1);
        foreach (var strap in game.Stage.Lookup.All<SlingPeg>().ToList())
            strap.Object.Active = false;
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 20);
        Assert.Equal((FlightActivity.State.Ended, MathF.Round(m_activity.distance)), (m_activity.state, m_activity.score));
        Assert.True(m_activity.score >= 30);
        game.Run(0.5f);
        m_camera.Object.Move(new Vector3(0, 300, 0));
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.2f);
        // However far one has come, the next play is in the picture at once.
        Assert.InRange(m_camera.Object.Position.Y, 2, 3.3f);
        Assert.Equal((FlightActivity.State.Playing, 0, Vector3.Zero, false), (m_activity.state, m_activity.distance, m_goat.Position, m_goat.IsFlying));
    }

    [Fact]
    public void A_pull_ends_at_the_edge_of_the_window()
    {
        using var game = m_game;
        Point(m_goat.Object.Position);
        Frame(false);
        Frame(true, pressed: true);
        m_pointer = new Vector2(-9000, -5000);
        for (var i = 0; i < 60; i++)
            Frame(true);
        Frame(false);
        game.Run(0.05f);
        Assert.InRange(m_goat.Speed, 10, 100);
    }

    /// <summary>Also in a window that was made larger after the game had begun.</summary>
    [Fact]
    public void The_view_moves_as_far_in_each_window()
    {
        using var game = m_game;
        Assert.Equal(Look(720), Look(2160), 0.02f);

        float Look(int height)
        {
            game.Stage.Size = new Vector2(height * 16f / 9, height);
            m_activity.SetState(FlightActivity.State.Inactive);
            game.Run(1);
            Point(m_goat.Object.Position);
            Frame(false);
            Frame(true, pressed: true);
            m_pointer.Y = height;
            for (var i = 0; i < 90; i++)
                Frame(true);
            var strap = m_camera.ToScreen(Strap).Y / height;
            Frame(false);
            return strap;
        }
    }

    /// <summary>Some have another window beside it.</summary>
    [Fact]
    public void Half_a_display_shows_the_goat_and_room_for_its_pull()
    {
        using var game = m_game;
        game.Stage.Size = new Vector2(960, 1040);
        game.Run(1);
        Assert.InRange(m_camera.ToScreen(m_goat.Position).X, 150, 480);
    }

    [Fact]
    public void A_long_way_holds_no_more_than_a_short_one()
    {
        using var game = m_game;
        Ride(200);
        var before = game.Stage.Lookup.All<Widget>().Count;
        Ride(4000);
        Assert.InRange(game.Stage.Lookup.All<Widget>().Count, 1, before * 1.6f);

        void Ride(float distance)
        {
            for (var way = 0f; way < distance; way += 0.5f)
            {
                m_goat.Position += new Vector3(0, 0.5f, 0);
                Frame(false);
            }
        }
    }

    [Fact]
    public void From_each_strap_a_throw_leads_on()
    {
        using var game = m_game;
        var carriages = game.Stage.Scenes.Loaded.SelectMany(static scene => scene.Roots).Select(static root => root.FindFromHere("ObstacleChunks")).OfType<SceneObject>().Single().Children;
        Assert.NotEmpty(carriages);
        var closed = new List<string>();
        foreach (var carriage in carriages)
            // Behind it comes one with its door up, or down.
            for (var next = 0; next < 2; next++)
            {
                SceneObject[] laid = [Lay(carriage, 1000), Lay(carriages[next], 1010)];
                var straps = laid.SelectMany(static chunk => chunk.GetAll<SlingPeg>()).Select(static peg => peg.Object.Position).ToList();
                closed.AddRange(straps.Where(strap => strap.Y < 1005 && FindPull(straps, strap) == null).Select(strap => $"{carriage.Name} {strap.Y - 1000:0.0} {-strap.X:0.0}, then {carriages[next].Name}"));
                foreach (var chunk in laid)
                    chunk.Destroy();
                game.Run(0.05f);
            }
        Assert.Empty(closed);

        SceneObject Lay(SceneObject original, float height)
        {
            var chunk = original.Copy(m_activity.Object, new Vector3(0, height, 0), Quaternion.Identity);
            foreach (var spawn in chunk.GetAll<FlightSpawn>())
                spawn.Init(m_activity);
            return chunk;
        }
    }

    /// <summary>Somebody who has never played pulls straight away from a strap in sight, now more, now less.</summary>
    [Fact]
    public void A_first_play_lasts_for_a_while()
    {
        using var game = m_game;
        var times = Enumerable.Range(1, 25).Select(seed => Play(seed, 12, 1, 300, FindNextStrap).Seconds).Order().ToArray();
        // Fewer than a quarter are over within 25 seconds.
        Assert.True(times[6] > 25 && times[12] < 100, string.Join(' ', times));
    }

    /// <param name="error">Degrees by which it may miss its aim.</param>
    [Theory]
    [InlineData(6, 1, 50, 1500)]
    [InlineData(1, 0.35f, 400, 9000)]
    public void A_player_gets_from_carriage_to_carriage(float error, float slowness, float atLeast, float atMost)
    {
        using var game = m_game;
        var reached = Enumerable.Range(1, 5).Select(seed => Play(seed, error, slowness, 200).Score).Order().ToArray();
        Assert.InRange(reached[2], atLeast, atMost);
    }

    /// <summary>Aims at a strap ahead, always the furthest to which a throw leads.</summary>
    internal (float Seconds, float Score) Play(int seed, float error, float slowness, float atMost, Func<Random, Vector3?>? aim = null)
    {
        var chance = new Random(seed);
        m_game.Stage.Random.Seed(seed);
        m_activity.SetState(FlightActivity.State.Inactive);
        Frame(false);
        var (time, wait) = (0f, slowness);
        for (; m_activity.state is FlightActivity.State.Playing && time < atMost; time += m_game.FrameSeconds)
        {
            Frame(false);
            if (m_goat.IsFlying || (wait -= m_game.FrameSeconds) > 0)
                continue;
            wait = slowness;
            if ((aim == null ? FindPull() : aim(chance)) is not { } pull)
                continue;
            var (sin, cos) = MathF.SinCos((float)(chance.NextDouble() * 2 - 1) * error * MathF.PI / 180);
            Pull(new Vector3(pull.X * cos - pull.Y * sin, pull.X * sin + pull.Y * cos, 0));
            time += 0.4f;
        }
        return (time, m_activity.distance + m_activity.score * 10);
    }

    private Vector3? FindPull() => FindPull(Straps, Strap);

    private Vector3? FindNextStrap(Random chance)
    {
        var ahead = Straps.Where(strap => strap.Y - Strap.Y is > 0.8f and < 7).OrderBy(static strap => strap.Y).Take(2).ToList();
        var goal = ahead.Count == 0 ? Strap + Vector3.UnitY : ahead[chance.Next(ahead.Count)];
        return Vector3.Normalize(Strap - goal) * (1.5f + chance.NextSingle() * 1.2f);
    }

    private List<Vector3> Straps => [.. m_game.Stage.Lookup.All<SlingPeg>().Where(static peg => peg is { Object.Live: true, IsDark: false }).Select(static peg => peg.Object.Position)];

    /// <summary>What the goat holds on to.</summary>
    private Vector3 Strap => m_goat.Object.Require<SlingJoint2D>().ConnectedRigidBody!.Position;

    /// <summary>How far to pull for the furthest strap ahead; null if none can be reached. The throw is worked out as a player feels it.</summary>
    private Vector3? FindPull(List<Vector3> straps, Vector3 start)
    {
        var walls = m_game.Stage.Lookup.All<Collider>().Where(collider => collider is { Running: true, Trigger: false } and RoundCollider && collider.Object != m_goat.Object).Select(Wall.Of)
            .Concat(m_game.Stage.Lookup.All<SlingObstacle>().Where(static spray => spray.Object is { Live: true } thing && thing.Get<Particles>() != null).Select(static spray => new Wall(spray.Object.Position, spray.Object.Up * 2.6f, 0.4f)))
            .Where(wall => MathF.Abs(wall.From.Y - start.Y) < 12).ToList();
        (float Height, Vector3? Pull) best = (start.Y + 0.5f, null);
        for (var length = 1.5f; length <= 3; length += 0.25f)
            for (var angle = -60; angle <= 60; angle += 4)
            {
                var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
                var way = new Vector3(sin, cos, 0);
                var velocity = way * (10 * length);
                var place = start - way * length;
                for (var time = 0f; time < 1.2f; time += 0.02f)
                {
                    velocity.Y -= 19.62f * 0.02f;
                    place += velocity * 0.02f;
                    if (time < 0.11f)
                        continue;
                    if (MathF.Abs(place.X) > 2.2f || walls.Exists(wall => wall.IsNear(place)))
                        break;
                    if (straps.FindIndex(strap => Vector3.Distance(strap, place) < 0.7f) is >= 0 and var caught && straps[caught] != start)
                    {
                        if (straps[caught].Y > best.Height)
                            best = (straps[caught].Y, -way * length);
                        break;
                    }
                }
            }
        return best.Pull;
    }

    /// <summary>Grabs the goat, pulls it away from its strap, and lets go.</summary>
    private void Pull(Vector3 way)
    {
        var strap = Strap;
        Point(m_goat.Object.Position);
        Frame(false);
        for (var i = 0; i < 12; i++)
        {
            Frame(true, pressed: i == 0);
            Point(strap + way);
        }
        Frame(true);
        Frame(false);
    }

    private void Point(Vector3 place)
    {
        var seen = m_camera.ToScreen(place);
        m_pointer = new Vector2(seen.X, seen.Y);
    }

    private void Frame(bool down, bool pressed = false) => m_game.Step(new FrameInput { Pointer = m_pointer, Down = down, Pressed = pressed });

    /// <summary>Something with round ends that is in the way.</summary>
    private readonly record struct Wall(Vector3 From, Vector3 Way, float Radius)
    {
        public static Wall Of(Collider collider)
        {
            var half = collider is CapsuleCollider pill ? collider.Object.Up * (pill.Height / 2 - pill.Radius) : Vector3.Zero;
            return new Wall(collider.Object.Position - half, half * 2, ((RoundCollider)collider).Radius);
        }

        public bool IsNear(Vector3 place)
        {
            var along = Way == Vector3.Zero ? 0 : Math.Clamp(Vector3.Dot(place - From, Way) / Way.LengthSquared(), 0, 1);
            return Vector3.Distance(place, From + Way * along) < Radius + 0.34f;
        }
    }
}
