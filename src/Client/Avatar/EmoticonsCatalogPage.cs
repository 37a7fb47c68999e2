using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>A page of the sticker album, on a copy of the template that the page names.</summary>
public class EmoticonsCatalogPage : Component
{
    private const string SPECIAL_ITEM_LOCATOR_NAME = "special-item";

    private readonly List<EmoticonCatalogItem> m_emoticonItems = [];
    private CatalogLayout m_layout = null!;
    private EmoticonCatalogPageModel m_pageModel = null!;
    private AvatarModel m_avatarModel = null!;
    private Template m_cell = null!;

    /// <summary>Raised once all of the page is there.</summary>
    public event Action? OnPageReadyEvent;

    public string Template { get; private set; } = "";

    public string HeadlineTitle { get; private set; } = "";

    /// <summary>By the names of their places.</summary>
    public Dictionary<string, string> Texts => m_layout.Texts;

    /// <param name="avatarModel">Whose album it is.</param>
    /// <param name="cell">Is copied for each sticker.</param>
    public void Init(EmoticonCatalogPageModel pageModel, SceneObject parent, AvatarModel avatarModel, Template cell)
    {
        m_layout = new CatalogLayout(Object);
        (m_pageModel, m_avatarModel, m_cell) = (pageModel, avatarModel, cell);
        Template = pageModel.template ?? "";
        HeadlineTitle = pageModel.title ?? "";
        Object.Name = $"Page: {Template}";
        Object.SetParent(parent);
        Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        m_layout.LoadTexts(pageModel.texts);
        CatalogLayout.Guard("Exception loading images: ", LoadImages);
        CatalogLayout.Guard("Exception loading bundles: ", LoadItems);
        m_layout.ShowTexts();
        OnPageReadyEvent?.Invoke();
    }

    private void LoadImages()
    {
        foreach (var image in m_pageModel.images)
            if (m_layout.Find(image.id) is not { } place)
                App.Log.Warning($"[EmoticonsCatalogPage] Could not find image locator {image.id}");
            else if (place.Get<SpriteWidget>() is not { } sprite)
                App.Log.Warning($"[EmoticonsCatalogPage] Could not find sprite component for background image locator {image.id}");
            else if (sprite.Atlas?.Find(image.value ?? "") == null)
                App.Log.Warning($"[EmoticonsCatalogPage] Could not find background sprite name {image.value}");
            else
                sprite.Name = image.value!;
    }

    private void LoadItems()
    {
        foreach (var item in m_pageModel.items)
            CreateItem(item, isSpecial: false);
        if (!string.IsNullOrEmpty(m_pageModel.unlock))
            CreateItem(new EmoticonCatalogItemModel { id = SPECIAL_ITEM_LOCATOR_NAME, value = m_pageModel.unlock }, isSpecial: true);
    }

    private void CreateItem(EmoticonCatalogItemModel item, bool isSpecial)
    {
        if (m_layout.Find(item.id) is not { } place)
        {
            App.Log.Warning($"[EmoticonsCatalogPage] Locator name not found in locators dictionary: {item.id}");
            return;
        }
        var cell = m_cell.Make(Stage, place);
        try
        {
            var emoticon = cell.Require<EmoticonCatalogItem>();
            emoticon.Init(item, place, m_avatarModel, isSpecial);
            m_emoticonItems.Add(emoticon);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[StickersPage] Failed to instantiate/init emoticon bundle {item.id} error: {fault.Message}");
            cell.Destroy();
        }
    }
}
