namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: lets the player walk by tapping. It only remembers whether it may.</summary>
public class PlayerInput : ManagerBase
{
    public static PlayerInput? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void Enable() => Enabled = true;

    public void Disable() => Enabled = false;
}
