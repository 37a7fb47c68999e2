namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: takes the player from zone to zone. It puts the player into an empty zone at once and shows the "HUD".</summary>
public class ChatManager : ManagerBase
{
    public static ChatManager? instance { get; private set; }

    /// <summary>The player stands in a joined room.</summary>
    public bool ready { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void EnterRoom(string? name, string? spawnPoint)
    {
        ready = true;
        MenuManager.Instance?.SetScreen("HUD", true);
    }

    public void LeaveRoom() => ready = false;

    public void Disconnect() => ready = false;
}
