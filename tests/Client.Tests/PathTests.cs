using System.Globalization;
using System.Numerics;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Ways across a floor of ten by ten metres around the origin.</summary>
public class PathTests
{
    private const string Box = "-1 -1  1 -1  1 1  -1 1";
    private const string Bench = "-2 -0.1  2 -0.1  2 0.1  -2 0.1";

    private readonly Stage m_stage = ClientStage.Make();
    private readonly Pathfinder m_finder;

    public PathTests()
    {
        m_finder = m_stage.Create("Pathfinder").Add<Pathfinder>();
        m_finder.Init();
        Put("-5 -5  5 -5  5 5  -5 5").Tag = Pathfinder.FLOOR_TAG;
    }

    /// <summary>Each case: what stands there, from where to where, and the points of the way.</summary>
    [Theory]
    [InlineData("nothing in the way", "", "-3 0", "3 0", "3 0")]
    [InlineData("along an edge", Box, "-3 1", "3 1", "3 1")]
    [InlineData("around a corner", Box, "-3 0.5", "0.5 1.2", "-3 0.5 > -1 1 > 0.5 1.2")]
    [InlineData("not through a thin thing", Bench, "-1.9 -0.1", "2 0.1", "-1.9 -0.1 > 2 -0.1 > 2 0.1")]
    [InlineData("from an edge straight away", Box, "-1 0.3", "-4 0.9", "-4 0.9")]
    [InlineData("to the nearest edge of what one taps", Bench, "0 3", "0.5 0.02", "0.5 0.1")]
    [InlineData("to the border when one taps beyond it", "", "0 0", "5.1 2", "5 2")]
    [InlineData("from the border when one is beyond it", "", "0 -5.1", "0 3", "0 3")]
    [InlineData("not between two that overlap, drawn in opposite directions", "-5 -1  1 -1  1 1  -5 1|-1 -1  -1 1  5 1  5 -1", "0 3", "0 0", "0 1")]
    [InlineData("to the nearest place when there is no way", "-5 -3  5 -3  5 -2  -5 -2", "0 0", "1 -4", "1 -2")]
    public void Leads_around_what_stands_there(string what, string things, string from, string to, string way)
    {
        foreach (var points in things.Split('|', StringSplitOptions.RemoveEmptyEntries))
            Put(points);
        m_finder.BuildNavMesh();
        var query = m_finder.GetPath(Read(from), Read(to), true, true);
        m_stage.Step(0.01f);
        Assert.Equal((what, NavQuery.Result.Complete), (what, query.result));
        Assert.Equal(way, string.Join(" > ", query.path.Select(static point => string.Create(CultureInfo.InvariantCulture, $"{point.X:0.##} {point.Z:0.##}"))));
    }

    [Fact]
    public void Things_count_where_they_stand_and_as_large_as_they_are()
    {
        var thing = Put("-0.5 -0.25  0.5 -0.25  0.5 0.25  -0.5 0.25");
        (thing.Position, thing.LocalScale) = (new Vector3(1, 0, 1), new Vector3(2, 1, 4));
        m_finder.BuildNavMesh();
        Assert.Equal(NavQuery.Result.InvalidTarget, m_finder.GetPath(new(1, 0, 2.1f), new(1.9f, 0, 1.9f), false, false).result);
        Assert.Equal(NavQuery.Result.InvalidOrigin, m_finder.GetPath(new(0.1f, 0, 0.1f), new(1, 0, 2.1f), false, false).result);
        Assert.Equal(NavQuery.Result.Complete, m_finder.GetPath(new(-0.1f, 0, 2.1f), new(2.1f, 0, 2.1f), false, false).result);
    }

    [Fact]
    public void Sixty_can_wait_and_none_for_ever()
    {
        Put(Box);
        m_finder.BuildNavMesh();
        // Whoever only compares places does not stand in the line.
        Assert.False(m_finder.LeadsStraight(new(-3, 0, 0), new(3, 0, 0)));
        var queries = Enumerable.Range(0, Pathfinder.MAX_QUERIES + 1).Select(_ => Ask()).ToArray();
        queries[0].Abort();
        Assert.Equal([NavQuery.Result.Queued, NavQuery.Result.Denied], queries[^2..].Select(static query => query.result));
        m_stage.Step(0.01f);
        Assert.Equal([NavQuery.Result.Aborted, NavQuery.Result.Complete, NavQuery.Result.Complete], [queries[0].result, queries[1].result, queries[^2].result]);
        var late = Ask();
        m_finder.ClearNavMesh();
        m_stage.Step(0.01f);
        Assert.Equal([NavQuery.Result.PathFailed, NavQuery.Result.PathFailed], [late.result, Ask().result]);

        NavQuery Ask() => m_finder.GetPath(new(-3, 0, 0), new(3, 0, 0), true, true);
    }

    /// <summary>
    /// Measures the machine, so it runs only when asked for: dotnet run -c Release --project tests/Client.Tests -- -explicit only
    /// </summary>
    [Fact(Explicit = true)]
    public void Crosses_a_crowded_place_within_a_millisecond()
    {
        for (var i = 0; i < 64; i++)
            Put("-0.3 -0.3  0.3 -0.3  0.3 0.3  -0.3 0.3").Position = new Vector3(i / 8 * 1.2f - 4.2f, 0, i % 8 * 1.2f - 4.2f);
        m_finder.BuildNavMesh();
        var times = new List<double>();
        for (var i = 0; i < 2000; i++)
        {
            var start = TimeProvider.System.GetTimestamp();
            var query = m_finder.GetPath(new(-4.9f, 0, i % 9 - 4), new(4.9f, 0, 4 - i % 7), true, true);
            m_stage.Step(0.01f);
            times.Add(TimeProvider.System.GetElapsedTime(start).TotalMilliseconds);
            Assert.Equal(NavQuery.Result.Complete, query.result);
        }
        // The first ones are still being compiled.
        var sorted = times.Skip(1000).Order().ToArray();
        TestContext.Current.SendDiagnosticMessage($"First {times[0]:0.00} ms, then half within {sorted[500]:0.00} ms, 90 % within {sorted[900]:0.00} ms");
        Assert.InRange(sorted[900], 0, 1);
    }

    private SceneObject Put(string points)
    {
        var thing = m_stage.Create("Thing");
        thing.Add<PolygonCollider>().Points = [.. points.Split("  ").Select(Read).Select(static point => new Vector2(point.X, point.Z))];
        return thing;
    }

    private static Vector3 Read(string point)
    {
        var parts = point.Split(' ').Select(static part => float.Parse(part, CultureInfo.InvariantCulture)).ToArray();
        return new Vector3(parts[0], 0, parts[1]);
    }
}
