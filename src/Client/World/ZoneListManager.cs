namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: the list of all zones. It is ready at once and knows none.</summary>
public class ZoneListManager : ManagerBase
{
    public static ZoneListManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public ZoneHeaderModel? GetZone(string? name) => null;

    public void Teardown() => m_initialized = false;
}
