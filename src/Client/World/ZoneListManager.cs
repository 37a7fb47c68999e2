namespace Nuvra.Client.World;

/// <summary>Knows the headers of all zones of the world, fetched once for each session.</summary>
public class ZoneListManager : ManagerBase<ZoneListManager>
{
    private readonly Dictionary<string, ZoneHeaderModel> m_zones = [];

    protected override void OnInit()
    {
        m_zones.Clear();
        FetchZoneList();
    }

    public ZoneHeaderModel? GetZone(string? name) => name == null ? null : m_zones.GetValueOrDefault(name);

    public ZoneHeaderModel[] AllZones() => [.. m_zones.Values];

    /// <summary>The next session fetches the list anew.</summary>
    public void Teardown() => m_initialized = false;

    private void FetchZoneList()
    {
        App.Log.Info("[ZoneListManager] Loading zone list...");
        m_requestCounter[0]++;
        ZoneAPI.GetZoneHeaders(OnGetZoneListResult);
    }

    private void OnGetZoneListResult(bool success, ZoneHeaderModel[]? zones)
    {
        if (!success)
        {
            App.Log.Warning("[ZoneListManager] Could not load zone list, retrying...");
            if (m_requestCounter[0] > getMaximumRequestAttempts[0])
                PopupManager.Instance?.ShowDisconnectPopup("[ZoneListManager] Could not load zone list");
            else
                // Not inside this answer: without a connection it would come at once, again and again.
                Stage.Post(FetchZoneList);
            return;
        }
        // Of two with one name the last counts: without this list nobody could play.
        foreach (var zone in zones!)
            m_zones[zone.name ?? ""] = zone;
        App.Log.Info($"[ZoneListManager] Loaded data for {m_zones.Count} zones");
        SetReady();
    }
}
