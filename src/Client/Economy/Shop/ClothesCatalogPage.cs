namespace Nuvra.Client.Economy;

/// <summary>A page of a shop, on a copy of the template that the catalog names for it.</summary>
public class ClothesCatalogPage : Component
{
    private readonly List<ClothesCatalogBundle> m_bundles = [];
    private readonly List<(AssetRequest Request, string? Place)> m_imageRequests = [];
    private CatalogLayout m_layout = null!;
    private int m_bundlesToLoad;
    private bool m_isReady;

    public event Action<ClothesCatalogBundle>? OnBundleClickedEvent;

    /// <summary>All of the page is there. Never raised within <see cref="Init"/>.</summary>
    public event Action? OnPageReadyEvent;

    public string Template { get; private set; } = "";

    /// <summary>As it is drawn.</summary>
    public string HeadlineTitle { get; private set; } = "";

    /// <summary>By the names of their places.</summary>
    public IReadOnlyDictionary<string, string> Texts => m_layout.Texts;

    public IReadOnlyList<ClothesCatalogBundle> bundles => m_bundles;

    /// <param name="bundleTemplate">Is copied for each offer.</param>
    public void Init(CatalogPageModel pageModel, SceneObject parent, Template bundleTemplate)
    {
        m_layout = new CatalogLayout(Object);
        Template = pageModel.template ?? "";
        HeadlineTitle = pageModel.title ?? "";
        Object.Name = $"Page: {Template}";
        Object.SetParent(parent, Keep.Nothing);
        Object.SetLayer(parent.Layer);
        m_layout.LoadTexts(pageModel.texts);
        CatalogLayout.Guard("Exception loading images: ", () =>
        {
            foreach (var image in pageModel.images)
                m_imageRequests.Add((PackageManager.instance!.GetAsset(image.value!), image.id));
        });
        foreach (var item in pageModel.items)
            CatalogLayout.Guard("Exception loading bundles: ", () => CreateBundle(item, bundleTemplate));
        m_layout.ShowTexts();
    }

    private void CreateBundle(CatalogItemModel item, Template template)
    {
        var place = m_layout.Find(item.id) ?? throw new InvalidOperationException($"The page {Template} has no place {item.id}");
        var made = template.Make(Stage, place);
        try
        {
            var bundle = made.Require<ClothesCatalogBundle>();
            bundle.Init(item, place);
            bundle.OnBuyButtonClickedEvent += clicked => OnBundleClickedEvent?.Invoke(clicked);
            bundle.OnAllItemsLoadedEvent += () => m_bundlesToLoad--;
            m_bundles.Add(bundle);
            m_bundlesToLoad++;
        }
        catch
        {
            made.Destroy();
            throw;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_isReady)
            return;
        for (var i = 0; i < m_imageRequests.Count; i++)
            if (m_imageRequests[i] is { Request.isComplete: true } image)
            {
                m_imageRequests.RemoveAt(i--);
                if (image.Request.state != AsyncState.Success)
                    App.Log.Warning($"Could not load asset: {image.Request.errorMessage}");
                else if (m_layout.Find(image.Place)?.Get<PictureWidget>() is { } picture)
                    picture.Texture = image.Request.result as Texture;
            }
        if (m_bundlesToLoad > 0 || m_imageRequests.Count > 0)
            return;
        m_isReady = true;
        OnPageReadyEvent?.Invoke();
    }
}
