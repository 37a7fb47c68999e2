using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>A page of the sticker album, on a copy of the template that the page names.</summary>
public class EmoticonsCatalogPage : Component
{
    private const string SPECIAL_ITEM_LOCATOR_NAME = "special-item";

    private readonly List<EmoticonCatalogItem> m_emoticonItems = [];
    private readonly Dictionary<string, SceneObject> m_locators = [];
    private EmoticonCatalogPageModel m_pageModel = null!;
    private AvatarModel m_avatarModel = null!;
    private Template m_cell = null!;

    /// <summary>Raised once all of the page is there.</summary>
    public event Action? OnPageReadyEvent;

    public string Template { get; private set; } = "";

    public string HeadlineTitle { get; private set; } = "";

    /// <summary>By the names of their places.</summary>
    public Dictionary<string, string> Texts { get; } = [];

    /// <param name="avatarModel">Whose album it is.</param>
    /// <param name="cell">Is copied for each sticker.</param>
    public void Init(EmoticonCatalogPageModel pageModel, SceneObject parent, AvatarModel avatarModel, Template cell)
    {
        Guard("exception0: ", () => MapLocators(Object));
        (m_pageModel, m_avatarModel, m_cell) = (pageModel, avatarModel, cell);
        Template = pageModel.template ?? "";
        HeadlineTitle = pageModel.title ?? "";
        Object.Name = $"Page: {Template}";
        Object.SetParent(parent);
        Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
        Guard("Exception loading texts: ", LoadTexts);
        Guard("Exception loading images: ", LoadImages);
        Guard("Exception loading bundles: ", LoadItems);
        Guard("Exception applying template: ", ApplyTexts);
        OnPageReadyEvent?.Invoke();
    }

    /// <summary>What is wrong with one part of a page costs no other part.</summary>
    private static void Guard(string warning, Action load)
    {
        try
        {
            load();
        }
        catch (Exception fault)
        {
            App.Log.Warning(warning + fault.Message);
        }
    }

    private void MapLocators(SceneObject node)
    {
        m_locators.Add(node.Name, node);
        foreach (var child in node.Children)
            MapLocators(child);
    }

    private void LoadTexts()
    {
        foreach (var text in m_pageModel.texts)
            Texts[text.id!] = text.value ?? "";
    }

    private void LoadImages()
    {
        foreach (var image in m_pageModel.images)
            if (!m_locators.TryGetValue(image.id ?? "", out var place))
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
        if (!m_locators.TryGetValue(item.id, out var place))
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

    private void ApplyTexts()
    {
        foreach (var (id, text) in Texts)
            if (m_locators.GetValueOrDefault(id)?.Get<Label>() is { } label)
                label.Text = HebrewInput.HebrewFix(text);
    }
}
