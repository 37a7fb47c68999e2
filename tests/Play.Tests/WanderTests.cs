using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>The player goes here and there in each city, on the ground and around all that stands on it.</summary>
[Collection("One game at a time")]
public sealed class WanderTests : IDisposable
{
    private const int Walks = 15;

    /// <summary>Metres between the places where it is tried whether one can stand there.</summary>
    private const float Grid = 0.25f;

    /// <summary>Further in one sees a foot in a thing.</summary>
    private const float Touch = 0.02f;

    private readonly TestGame m_game = new();
    private Vector2[] m_floor = [];
    private Vector2[][] m_things = [];

    public WanderTests() => m_game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);

    public void Dispose() => m_game.Dispose();

    private static Vector2 Here => Player.instance!.avatar!.Object.Position is var place ? new(place.X, place.Z) : default;

    [Fact]
    public void Gets_everywhere_and_never_into_a_thing()
    {
        var random = new Random(7);
        foreach (var zone in ZoneListManager.instance!.AllZones())
        {
            ChatManager.instance!.EnterRoom(zone.name, null);
            m_game.RunUntil(static () => ChatManager.instance!.ready, 30);
            var floor = m_game.Stage.Lookup.ByTag(Pathfinder.FLOOR_TAG)!.GetAll<PolygonCollider>()[0];
            m_floor = Outline(floor);
            m_things = [.. m_game.Stage.Lookup.All<PolygonCollider>().Where(other => other != floor).Select(Outline)];
            foreach (var host in m_game.Stage.Lookup.All<BoxCollider>().Where(static box => box.Object is { Parent.Name: var door, Name: not "Sign" } && door.StartsWith("door-")))
                Assert.True(host.Object.ToWorld(host.Center) is var place && Room(new(place.X, place.Z)) < 0, $"{zone.name}: one walks through who waits at {host.Object.Parent!.Name}");
            var places = FindPlaces();
            var (low, high) = (m_floor.Aggregate(Vector2.Min) - Vector2.One, m_floor.Aggregate(Vector2.Max) + Vector2.One);
            for (var i = 0; i < Walks; i++)
            {
                // Now and then a tap goes somewhere else, onto a thing or into the sea: then it is enough to stay on the ground.
                var isPlace = i % 4 > 0;
                var target = isPlace ? places[random.Next(places.Count)] : low + (high - low) * new Vector2(random.NextSingle(), random.NextSingle());
                Walk(target, $"{zone.name}, from {Here} to {target}");
                Assert.True(!isPlace || Vector2.Distance(Here, target) < Touch, $"{zone.name}: it never got to {target} but stands at {Here}");
            }
        }
    }

    private void Walk(Vector2 target, string what)
    {
        Player.instance!.avatar!.MoveTo(new Vector3(target.X, 0, target.Y));
        // On its way it is still for a frame or two at most.
        for (var still = 0; still < 5;)
        {
            var before = Here;
            m_game.Run(TestGame.Frame);
            if (Room(Here) is var room && room < -Touch)
                Assert.Fail($"{what}: at {Here} it is {-room} m within a thing or beyond the floor");
            still = Here == before ? still + 1 : 0;
        }
    }

    /// <summary>All places to which one can go from here, with so much room that no thing lies between two neighbours.</summary>
    private List<Vector2> FindPlaces()
    {
        var found = new List<Vector2> { Here };
        var known = new HashSet<(int, int)> { (0, 0) };
        var open = new Queue<(int x, int y)>(known);
        while (open.TryDequeue(out var at))
            foreach (var next in new[] { (at.x + 1, at.y), (at.x - 1, at.y), (at.x, at.y + 1), (at.x, at.y - 1) })
                if (known.Add(next) && found[0] + Grid * new Vector2(next.Item1, next.Item2) is var place && Room(place) > Grid / 2)
                {
                    found.Add(place);
                    open.Enqueue(next);
                }
        return found;
    }

    /// <summary>Metres to the nearest thing, or to the end of the floor; negative inside and beyond.</summary>
    private float Room(Vector2 place)
    {
        var room = -Distance(m_floor, place);
        foreach (var thing in m_things)
            room = Math.Min(room, Distance(thing, place));
        return room;
    }

    private static Vector2[] Outline(PolygonCollider collider)
    {
        var (place, scale) = (collider.Object.Position, collider.Object.LocalScale);
        return [.. collider.Points.Select(point => new Vector2(place.X + scale.X * point.X, place.Z + scale.Z * point.Y))];
    }

    /// <summary>To an outline, negative inside.</summary>
    private static float Distance(Vector2[] outline, Vector2 place)
    {
        var (least, isInside, previous) = (float.MaxValue, false, outline[^1]);
        foreach (var current in outline)
        {
            var way = current - previous;
            least = Math.Min(least, Vector2.Distance(place, previous + way * Math.Clamp(Vector2.Dot(place - previous, way) / way.LengthSquared(), 0, 1)));
            isInside ^= previous.Y > place.Y != current.Y > place.Y && place.X < previous.X + (place.Y - previous.Y) / way.Y * way.X;
            previous = current;
        }
        return isInside ? -least : least;
    }
}
