namespace Nuvra.Client.Economy;

/// <summary>Fetches catalogs and keeps the last one.</summary>
public class CatalogLoader : Component
{
    /// <summary>Stands for the latest question. An earlier shop's answer would open here, and vanish under the fingers when the right one comes.</summary>
    private object? m_request;

    /// <summary>Called after each catalog that came.</summary>
    public Action? OnCatalogLoaded { get; set; }

    public CatalogModel? Catalog { get; private set; }

    public void LoadCatalog(string catalogName)
    {
        var request = m_request = new object();
        CatalogAPI.GetCatalog(catalogName, (success, catalog) =>
        {
            if (request == m_request)
                OnCatalogReceived(success, catalog);
        });
    }

    private void OnCatalogReceived(bool success, CatalogModel? catalog)
    {
        if (!success || Destroyed)
            return;
        Catalog = catalog;
        OnCatalogLoaded?.Invoke();
    }
}
