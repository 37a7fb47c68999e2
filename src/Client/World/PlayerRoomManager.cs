namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: the player's room in which one stands. Nobody is in one.</summary>
public class PlayerRoomManager : ManagerBase
{
    public static PlayerRoomManager? instance { get; private set; }

    /// <summary>The place is some player's room.</summary>
    public bool isInRoom => owner != null;

    /// <summary>It is one's own.</summary>
    public bool isEditable => owner != null && owner == Player.instance?.avatar?.data?.guid;

    /// <summary>Avatar guid of its owner.</summary>
    public string? owner { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    /// <summary>All furniture of the room stands.</summary>
    public bool ready => true;

    public void CreatePlayerRoom(AvatarModel host, string zoneName) { }

    public void DestroyPlayerRoom() { }

    public void StartEditing() { }
}
