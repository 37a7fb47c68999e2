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

    /// <summary>Metres from a thing, such as the plan on its easel, at which one would stand behind it.</summary>
    private const float BEHIND = 0.8f;

    private static readonly Vector3[] PLACES = [.. from row in new[] { 0, 1, -1 } from column in new[] { 0, 1, -1, 2, -2, 3, -3 } select new Vector3(column, 0, row) * APART];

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

    private void StepAside(PlayerAvatar avatar)
    {
        if (Room(m_arrival) >= APART)
            return;
        avatar.Object.Position = FindRoom(m_arrival);
        avatar.Stop();
    }

    /// <summary>The first place with room for one more, or else the emptiest.</summary>
    /// <param name="preferred">Where to look before the rows around the feet, of which the same one comes first.</param>
    public static Vector3 FindRoom(Vector3 feet, params Vector3[] preferred)
    {
        var things = Player.instance!.Stage.Lookup.All<PlacedObject>();
        return preferred.Concat(PLACES.Select(step => feet + step))
            .Where(place => things.All(thing => Distance(place, thing) >= BEHIND) && Pathfinder.instance?.GetPath(feet, place, false, false) is { result: NavQuery.Result.Complete })
            .Prepend(feet)
            // The first of those that have room enough.
            .MaxBy(static place => Math.Min(Room(place), APART));
    }

    /// <summary>Metres to whoever stands nearest, and none in the midst of a piece of furniture.</summary>
    private static float Room(Vector3 place)
    {
        if (PlayerRoomManager.instance?.FindPieceAround(place) != null)
            return 0;
        var own = Player.instance!.avatar!;
        return own.Stage.Lookup.All<PlayerAvatar>().Where(other => other != own && !other.visual.hidden).Select(other => Distance(place, other)).DefaultIfEmpty(float.MaxValue).Min();
    }

    /// <summary>What stands between the place and the camera would hide it, and counts as three times as near.</summary>
    private static float Distance(Vector3 place, Component other)
    {
        var way = other.Object.Position - place;
        return (way.Z > 0 ? way with { Z = way.Z / 3 } : way).Length();
    }
}
