using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Where one may stand: on free ground, and so that neither hides the other from the camera.</summary>
public static class FreePlace
{
    /// <summary>Metres from somebody at which neither hides the other.</summary>
    public const float CLEAR = 0.9f;

    /// <summary>Metres that do among friends, who rather stand close together than far away, and beside a thing such as the plan on its easel.</summary>
    public const float CLOSE = 0.75f;

    /// <summary>Metres from one place that is tried to the next.</summary>
    private const float STEP = 0.45f;

    /// <summary>Metres beside something within which it hides one.</summary>
    private const float BESIDE = 0.4f;

    /// <summary>Metres above the feet from which on somebody has to be seen.</summary>
    private const float NECK = 0.9f;

    /// <summary>Steps from somebody's feet to where one may stand, the nearest first, and rather beside them than before or behind.</summary>
    private static readonly Vector3[] STEPS =
    [
        .. from column in Enumerable.Range(-9, 19) from row in Enumerable.Range(-6, 13) orderby new Vector2(column, row * 1.4f).Length(), -row select new Vector3(column, 0, row) * STEP,
    ];

    /// <summary>The nearest place with room for one more, or else the emptiest.</summary>
    /// <param name="distance">Metres to others that are enough.</param>
    /// <param name="preferred">Where to look first.</param>
    public static Vector3 Find(Vector3 feet, float distance, params Vector3[] preferred)
    {
        Vector3[] others = [.. AvatarManager.instance!.FindPlaces(beforeMe: false)];
        var decorations = FindDecorations();
        // Only what is emptier: one would go to and fro between two places.
        Vector3[] emptier = [.. preferred.Prepend(feet).Concat(STEPS.Select(step => feet + step)).OrderByDescending(RoomAt).TakeWhile(place => place != feet)];
        // Whoever stands in a gap behind a thing fills it: then there is only the ground before the thing.
        return FirstWhere(IsGround) ?? (RoomAt(feet) < BESIDE ? FirstWhere(Pathfinder.instance!.LeadsStraight) : null) ?? feet;

        float RoomAt(Vector3 place) => Room(place, distance, others, decorations);

        Vector3? FirstWhere(Func<Vector3, Vector3, bool> isFree) => emptier.Where(place => isFree(feet, place)).Cast<Vector3?>().FirstOrDefault();
    }

    /// <summary>None of the others is nearer than that, and nothing swallows or hides one there.</summary>
    public static bool HasRoom(Vector3 place, float distance, IEnumerable<Vector3> others) => Room(place, distance, others, FindDecorations()) >= distance;

    /// <summary>One can go there straight, and then stands neither before nor behind a thing such as the plan.</summary>
    private static bool IsGround(Vector3 from, Vector3 place) =>
        App.stage.Lookup.All<PlacedObject>().All(thing => Distance(place, thing.Object.Position) >= CLOSE)
        && Pathfinder.instance!.LeadsStraight(from, place);

    /// <summary>Metres to whoever stands nearest if that is less than enough: half as many behind what hides one, and none in the midst of furniture.</summary>
    private static float Room(Vector3 place, float enough, IEnumerable<Vector3> others, Bounds[] decorations) =>
        PlayerRoomManager.instance?.FindPieceAround(place) != null ? 0
        : others.Select(other => Distance(place, other)).Append(enough).Min() / (IsHidden(place, decorations) ? 2 : 1);

    /// <summary>What events, missions and the owner of a room have put there, if it can hide somebody. Ways lead through it, and spawn points know nothing of it.</summary>
    public static Bounds[] FindDecorations() =>
    [
        .. App.stage.Lookup.All<ZoneLayer>().Where(static layer => layer != ZoneManager.instance?.mainLayer).SelectMany(static layer => layer.objectsContainer.Children)
            .Concat(PlayerRoomManager.instance?.furniture ?? []).Select(MeshRenderer.BoundsOf).OfType<Bounds>().Where(static box => box.Min.Y < 0.5f && box.Max.Y > 1),
    ];

    /// <summary>Whether one would stand in or behind one of them.</summary>
    public static bool IsHidden(Vector3 place, Bounds[] decorations)
    {
        var sight = FindSight(place);
        return Array.Exists(decorations, box =>
        {
            var depth = Math.Max(box.Min.Z - place.Z, 0);
            var seen = place + new Vector3(sight.X * depth, NECK + sight.Y * depth, depth);
            return seen.X > box.Min.X - BESIDE && seen.X < box.Max.X + BESIDE && seen.Y < box.Max.Y && seen.Z < box.Max.Z;
        });
    }

    /// <summary>Metres between two as the camera sees them: who stands behind somebody is near, however far behind, until it looks over them.</summary>
    private static float Distance(Vector3 place, Vector3 other)
    {
        var depth = other.Z - place.Z;
        var sight = FindSight(place) * depth;
        return new Vector2(other.X - place.X - sight.X, sight.Y).Length();
    }

    /// <summary>Metres to the side and up by which the way from somebody's neck to the camera leads with each metre. In a room, the camera does not come along.</summary>
    private static Vector2 FindSight(Vector3 feet)
    {
        if (ZoneManager.instance?.data is not { cameraState.position: var view, cameraBounds: var bounds })
            return default;
        var depth = Math.Max(Math.Clamp(feet.Z + view.Z, bounds.zMin, bounds.zMax) - feet.Z, 1);
        return new Vector2(Math.Clamp(feet.X + view.X, bounds.xMin, bounds.xMax) - feet.X, view.Y - NECK) / depth;
    }
}
