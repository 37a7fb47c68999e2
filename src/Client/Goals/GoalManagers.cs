namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: locks buttons whose requirements are not met. It locks none.</summary>
public class UIPrerequisitesManager : ManagerBase
{
    public static UIPrerequisitesManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void ResetStatus() { }
}
