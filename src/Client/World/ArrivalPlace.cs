using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>
/// Whoever arrives in the midst of furniture steps out of it at once, and beside other players as soon as they have said where
/// they are: to the first free place of a few rows around the spawn point, or else the emptiest.
/// </summary>
public class ArrivalPlace : Component
{
    /// <summary>Seconds within which the others answer.</summary>
    private const float ANSWERS = 0.4f;

    /// <summary>Metres from one place to the next.</summary>
    private const float APART = 1.3f;

    private static readonly Vector3[] PLACES = [.. from row in new[] { 0, 1, -1 } from column in new[] { 0, 1, -1, 2, -2, 3, -3 } select new Vector3(column, 0, row) * APART];

    private readonly List<PlayerAvatar> m_others = [];
    private Vector3 m_arrival;
    private float m_timer;

    protected override void OnEnabled() => ChatManager.OnRoomEntered += OnRoomEntered;

    protected override void OnDisabled() => ChatManager.OnRoomEntered -= OnRoomEntered;

    private void OnRoomEntered(string room, string? zoneGroup)
    {
        m_timer = ANSWERS;
        var avatar = Player.instance!.avatar!;
        m_arrival = avatar.Object.Position;
        // Furniture stands already, so nobody is ever seen in the midst of it.
        StepAside(avatar);
        m_arrival = avatar.Object.Position;
    }

    protected override void OnFrameStep()
    {
        if (m_timer > 0 && (m_timer -= App.Clock.Delta) <= 0 && Player.instance?.avatar is { } avatar && avatar.Object.Position == m_arrival)
            StepAside(avatar);
    }

    /// <summary>Where one can step to from there, the same row first.</summary>
    public static IEnumerable<Vector3> FindPlacesAround(Vector3 feet) =>
        PLACES.Select(step => feet + step).Where(place => Pathfinder.instance?.GetPath(feet, place, false, false) is { result: NavQuery.Result.Complete });

    private void StepAside(PlayerAvatar avatar)
    {
        m_others.Clear();
        m_others.AddRange(Stage.Lookup.All<PlayerAvatar>().Where(other => other != avatar && !other.visual.hidden));
        if (Room(m_arrival) >= APART)
            return;
        // MaxBy takes the first of those that have room enough.
        avatar.Object.Position = FindPlacesAround(m_arrival).DefaultIfEmpty(m_arrival).MaxBy(place => Math.Min(Room(place), APART));
        avatar.Stop();
    }

    /// <summary>
    /// Metres to whoever stands nearest, and none in the midst of a piece of furniture. Who stands between the place and the camera would
    /// hide it, and counts as three times as near.
    /// </summary>
    private float Room(Vector3 place)
    {
        if (PlayerRoomManager.instance?.FindPieceAround(place) != null)
            return 0;
        return m_others.Count == 0 ? float.MaxValue : m_others.Min(other =>
        {
            var way = other.Object.Position - place;
            return (way.Z > 0 ? way with { Z = way.Z / 3 } : way).Length();
        });
    }
}
