using System.Numerics;
using BuffType = Nuvra.Client.Economy.BuffsManager.BuffData.BuffType;

namespace Nuvra.Client.Avatar;

/// <summary>Finds an avatar's way, and leads it along: on foot or in its car.</summary>
internal sealed class AvatarWalk(PlayerAvatar avatar)
{
    /// <summary>Degrees within which an avatar counts as facing the camera.</summary>
    private const float FACING = 0.1f;

    /// <summary>Metres and degrees per second, on foot and in a car.</summary>
    private readonly float m_moveSpeed = Setting("avatar_move_speed"), m_rotateSpeed = Setting("avatar_turn_speed");
    private readonly float m_carMoveSpeed = Setting("avatar_car_move_speed"), m_carRotateSpeed = Setting("avatar_car_turn_speed");
    private NavQuery? m_way;

    /// <summary>Where it was sent to.</summary>
    public Vector3 target { get; private set; }

    /// <summary>Where the way that was found ends.</summary>
    public Vector3 end => m_way is { path: [.., var last] } ? last : avatar.Object.Position;

    public bool isSearching => m_way is { result: NavQuery.Result.Queued };
    public bool isFound => m_way is { result: NavQuery.Result.Complete };
    public bool isFacingCamera => Poses.Angle(avatar.Object.Rotation, Quaternion.Identity) <= FACING;

    /// <summary>Others show by a sign over their heads that they are quicker.</summary>
    private float SpeedBoost =>
        avatar.emitMessages ? BuffsManager.instance?.activeBuffsByType?.GetValueOrDefault(BuffType.SpeedBoost)?.value ?? 1
        : avatar.visual.buffIndicators.GetValueOrDefault(BuffType.SpeedBoost) is { Active: true } ? 2 : 1;

    private static float Setting(string name) => Config.Instance?.GetValue(name, 0f) ?? 0;

    public void Search(Vector3 position)
    {
        m_way?.Abort();
        target = position;
        m_way = Pathfinder.instance!.GetPath(avatar.Object.Position, position, true, true);
    }

    public void Forget() => m_way = null;

    /// <summary>Goes on for a frame; false once the avatar is there.</summary>
    public bool Step()
    {
        if (m_way is { path.Count: > 0 })
        {
            var place = avatar.Object;
            var way = m_way.path[0] - place.Position;
            var distance = way.Length();
            if (distance > 0)
                TurnTo(Poses.LookAlong(way, Vector3.UnitY));
            var step = (avatar.visual.IsCarEquipped ? m_carMoveSpeed : m_moveSpeed) * SpeedBoost * App.Clock.Delta;
            if (step >= distance)
            {
                place.Position = m_way.path[0];
                m_way.path.RemoveAt(0);
            }
            else
                place.Position += way / distance * step;
            avatar.anim.PlayMove();
        }
        if (m_way is { path.Count: > 0 })
            return true;
        m_way = null;
        return false;
    }

    public void TurnTo(Quaternion rotation) =>
        avatar.Object.Rotation = Poses.RotateTowards(avatar.Object.Rotation, rotation, (avatar.visual.IsCarEquipped ? m_carRotateSpeed : m_rotateSpeed) * App.Clock.Delta);
}
