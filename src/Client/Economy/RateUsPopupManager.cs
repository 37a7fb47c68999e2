namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: asks now and then how players like the game. It never does.</summary>
public class RateUsPopupManager : ManagerBase
{
    public static RateUsPopupManager? Instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => Instance = this;

    public void ShowPopup() { }

    public void Teardown() => m_initialized = false;
}
