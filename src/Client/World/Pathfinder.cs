using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>A way that somebody asked for; its owner looks at the result.</summary>
public sealed class NavQuery(Vector3 from, Vector3 to)
{
    public enum Result
    {
        Initial = 0,
        InvalidOrigin = 1,
        InvalidTarget = 2,
        PathFailed = 3,
        Denied = 4,
        Queued = 5,
        Complete = 6,
        Aborted = 7,
    }

    public Vector3 from { get; internal set; } = from;
    public Vector3 to { get; internal set; } = to;
    public Result result { get; internal set; }

    /// <summary>The points to walk through, once it is complete.</summary>
    public List<Vector3> path { get; internal set; } = [];

    public void Abort() => result = Result.Aborted;
}

/// <summary>
/// Finds ways across a zone, around whatever stands there: A* over a visibility graph. Straight ones are found at once, the
/// others in the next frame.
/// </summary>
public class Pathfinder : ManagerBase<Pathfinder>
{
    /// <summary>A corner at which a way can bend, and the corners that it sees.</summary>
    private sealed class NavGraphPoint(Vector3 position)
    {
        public readonly Vector3 position = position;
        public readonly List<(NavGraphPoint to, float distance)> connections = [];

        // For one search: metres from the start as known so far and metres to the target at least, and where the way comes from.
        public float cost;
        public float rest;
        public NavGraphPoint? before;
        public bool isDone;
    }

    public const string FLOOR_TAG = "Floor";

    /// <summary>As many can wait, and as many are answered in a frame.</summary>
    public const int MAX_QUERIES = 60;

    private readonly Queue<NavQuery> m_pendingQueries = new();
    private readonly List<NavGraphPoint> m_graphPoints = [];
    private NavPolygon? m_navPolygon;

    protected override void OnInit() => SetReady();

    /// <summary>Looks at the ground and at what stands on it now.</summary>
    public void BuildNavMesh()
    {
        ClearNavMesh();
        if (Stage.Lookup.ByTag(FLOOR_TAG)?.GetAll<PolygonCollider>().FirstOrDefault() is { } floor)
            m_navPolygon = NavPolygon.Cut(floor, Stage.Lookup.All<PolygonCollider>().Where(static other => other.Object.Tag != FLOOR_TAG));
        foreach (var contour in m_navPolygon?.contours ?? [])
            for (var i = 0; i < contour.Length; i++)
                if (IsVertexConcave(contour, i))
                    m_graphPoints.Add(new NavGraphPoint(contour[i]));
        foreach (var point in m_graphPoints)
            Connect(point, both: false);
    }

    public void ClearNavMesh()
    {
        m_navPolygon = null;
        m_graphPoints.Clear();
    }

    /// <param name="from">Where the way begins.</param>
    /// <param name="to">Where it leads.</param>
    /// <param name="autoCorrectOrigin">Takes the nearest ground if there is none at its beginning; otherwise the query fails.</param>
    /// <param name="autoCorrectTarget">The same for its end.</param>
    public NavQuery GetPath(Vector3 from, Vector3 to, bool autoCorrectOrigin, bool autoCorrectTarget)
    {
        var query = new NavQuery(from, to);
        query.result = Begin(query, autoCorrectOrigin, autoCorrectTarget);
        return query;
    }

    /// <summary>There is ground, and the way to it has no bend. Whoever only compares places asks this, and keeps no walk waiting.</summary>
    public bool LeadsStraight(Vector3 from, Vector3 to) =>
        m_navPolygon is { } ground && ground.Contains(to) && ground.InLineOfSight(ground.Contains(from) ? from : ground.NearestValidPoint(from), to);

    private NavQuery.Result Begin(NavQuery query, bool autoCorrectOrigin, bool autoCorrectTarget)
    {
        if (m_navPolygon == null)
            return NavQuery.Result.PathFailed;
        if (!m_navPolygon.Contains(query.to))
        {
            if (!autoCorrectTarget)
                return NavQuery.Result.InvalidTarget;
            query.to = m_navPolygon.NearestValidPoint(query.to);
        }
        if (!m_navPolygon.Contains(query.from))
        {
            if (!autoCorrectOrigin)
                return NavQuery.Result.InvalidOrigin;
            query.from = m_navPolygon.NearestValidPoint(query.from);
        }
        if (m_navPolygon.InLineOfSight(query.from, query.to))
        {
            query.path.Add(query.to);
            return NavQuery.Result.Complete;
        }
        if (m_pendingQueries.Count >= MAX_QUERIES)
            return NavQuery.Result.Denied;
        m_pendingQueries.Enqueue(query);
        return NavQuery.Result.Queued;
    }

    protected override void OnFrameStep()
    {
        for (var budget = MAX_QUERIES; budget > 0 && m_pendingQueries.TryDequeue(out var query);)
            if (query.result == NavQuery.Result.Queued)
            {
                Solve(query);
                budget--;
            }
    }

    private void Solve(NavQuery query)
    {
        query.result = NavQuery.Result.PathFailed;
        if (m_navPolygon == null)
            return;
        var start = new NavGraphPoint(query.from);
        var target = new NavGraphPoint(query.to);
        foreach (var point in (ReadOnlySpan<NavGraphPoint>)[start, target])
        {
            Connect(point, both: true);
            m_graphPoints.Add(point);
        }
        if (FindPath(start, target) is { } path)
        {
            query.path = path;
            query.result = NavQuery.Result.Complete;
        }
        foreach (var point in (ReadOnlySpan<NavGraphPoint>)[start, target])
        {
            m_graphPoints.Remove(point);
            foreach (var (other, _) in point.connections)
                other.connections.RemoveAll(connection => connection.to == point);
        }
    }

    /// <summary>Ties a point to all others that it sees, and them to it.</summary>
    private void Connect(NavGraphPoint point, bool both)
    {
        foreach (var other in m_graphPoints)
        {
            if (other == point || !m_navPolygon!.InLineOfSight(point.position, other.position))
                continue;
            var distance = Vector3.Distance(point.position, other.position);
            point.connections.Add((other, distance));
            if (both)
                other.connections.Add((point, distance));
        }
    }

    private List<Vector3>? FindPath(NavGraphPoint start, NavGraphPoint target)
    {
        foreach (var point in m_graphPoints)
            (point.cost, point.rest, point.isDone) = (float.PositiveInfinity, Vector3.Distance(point.position, target.position), false);
        start.cost = 0;
        for (NavGraphPoint? tail = start; tail != null; tail = FindNext())
        {
            if (tail == target)
            {
                var path = new List<Vector3> { target.position };
                for (; tail != start; tail = tail.before!)
                    path.Insert(0, tail.before!.position);
                return path;
            }
            tail.isDone = true;
            foreach (var (next, distance) in tail.connections)
                if (!next.isDone && tail.cost + distance < next.cost)
                    (next.cost, next.before) = (tail.cost + distance, tail);
        }
        return null;
    }

    /// <summary>The point that promises the shortest way; none if no other can be reached.</summary>
    private NavGraphPoint? FindNext()
    {
        var (best, least) = (default(NavGraphPoint), float.PositiveInfinity);
        foreach (var point in m_graphPoints)
            if (!point.isDone && point.cost + point.rest < least)
                (best, least) = (point, point.cost + point.rest);
        return best;
    }

    /// <summary>The border turns inwards there, so a way can lead around it.</summary>
    private static bool IsVertexConcave(Vector3[] points, int index)
    {
        var left = points[index] - points[(index + points.Length - 1) % points.Length];
        var right = points[(index + 1) % points.Length] - points[index];
        return left.X * right.Z - left.Z * right.X < 0;
    }
}
