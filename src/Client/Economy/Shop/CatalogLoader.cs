namespace Nuvra.Client.Economy;

/// <summary>Fetches catalogs and keeps the one that came last, whichever was asked for.</summary>
public class CatalogLoader : Component
{
    /// <summary>Called after each catalog that came.</summary>
    public Action? OnCatalogLoaded { get; set; }

    public CatalogModel? Catalog { get; private set; }

    public void LoadCatalog(string catalogName) => CatalogAPI.GetCatalog(catalogName, OnCatalogReceived);

    private void OnCatalogReceived(bool success, CatalogModel? catalog)
    {
        if (!success || Gone)
            return;
        Catalog = catalog;
        OnCatalogLoaded?.Invoke();
    }
}
