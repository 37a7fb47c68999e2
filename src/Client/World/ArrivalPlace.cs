using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>
/// Whoever arrives in the midst of furniture steps out of it at once, and beside other players as soon as they have said where
/// they are: to the nearest free place, or else the emptiest.
/// </summary>
public class ArrivalPlace : Component
{
    /// <summary>Seconds within which the others answer, also on a slow line.</summary>
    private const float ANSWERS = 3;

    /// <summary>Friends who arrive together may step to the same place: whoever came later looks again, so often, after a second each.</summary>
    private const int LOOKS = 4;

    /// <summary>Metres from one to the next of those who arrive.</summary>
    private const float APART = 1.3f;

    /// <summary>The places are looked for around it each time, or one would drift away step by step.</summary>
    private Vector3 m_spawnPoint;
    private Vector3 m_arrival;
    private float m_timer;
    private int m_looks;

    protected override void OnEnabled() => ChatManager.OnRoomEntered += OnRoomEntered;

    protected override void OnDisabled() => ChatManager.OnRoomEntered -= OnRoomEntered;

    private void OnRoomEntered(string room, string? zoneGroup)
    {
        (m_timer, m_looks) = (ANSWERS, LOOKS);
        m_spawnPoint = Player.instance!.avatar!.Object.Position;
        // Furniture stands already, so nobody is ever seen in the midst of it.
        StepAside(APART);
    }

    protected override void OnFrameStep()
    {
        var isFirst = m_looks == LOOKS;
        if (m_looks == 0 || ((m_timer -= App.Clock.Delta) > 0 && !(isFirst && AvatarManager.instance is { knowsAllPlaces: true })))
            return;
        (m_timer, m_looks) = (1, m_looks - 1);
        if (Player.instance?.avatar is { isFree: true } avatar && avatar.Object.Position == m_arrival)
            StepAside(isFirst ? APART : FreePlace.CLEAR);
        else
            m_looks = 0;
    }

    private void StepAside(float distance)
    {
        var avatar = Player.instance!.avatar!;
        m_arrival = avatar.Object.Position;
        if (FreePlace.HasRoom(m_arrival, distance, AvatarManager.instance!.FindPlaces(beforeMe: true)))
            return;
        m_arrival = avatar.Object.Position = FreePlace.Find(m_spawnPoint, APART);
        avatar.Stop();
    }
}
