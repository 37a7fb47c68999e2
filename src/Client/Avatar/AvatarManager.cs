namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: the other players' avatars. It shows nobody.</summary>
public class AvatarManager : ManagerBase
{
    public static AvatarManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void Enable() => Object.Active = true;

    public void Disable() => Object.Active = false;

    public void Teardown() { }
}
