namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: builds and holds the present zone. There is none.</summary>
public class ZoneManager : ManagerBase
{
    /// <summary>A zone could not be built.</summary>
    public static event Action? OnZoneInitFailed;

    public static ZoneManager? instance { get; private set; }

    public ZoneModel? data { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void PlayZoneMusic() { }

    protected void RaiseZoneInitFailed() => OnZoneInitFailed?.Invoke();
}
