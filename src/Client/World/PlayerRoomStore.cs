namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: sells and upgrades rooms. It is ready at once and has none for sale.</summary>
public class PlayerRoomStore : ManagerBase
{
    public static PlayerRoomStore? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    /// <summary>Enters the player's room in a city, or offers the city's first one.</summary>
    public void EnterRoomOrUnlockFirst(string zoneGroup, string? spawnPoint) => ComingSoon.Tell();

    public void UpgradePlayerRoom(string newRoomName, string? spawnPoint) => ComingSoon.Tell();

    /// <summary>Whether a room was upgraded, in one or more steps, from another.</summary>
    public bool AreRoomsDependant(string? parentRoom, string? childRoom) => false;

    public void Teardown() => m_initialized = false;
}
