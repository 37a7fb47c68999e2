/*
 * Builds a tree of layers, category lists and tiles once the base class has the templates, and
 * then shows one list at a time. SetLayer switches the layer and makes its category buttons anew;
 * a button that is turned on leads through OnCategoryButtonClicked to SetCategory. The layers,
 * their category lists and the configuration's data share the same indices, so they have to be
 * built and cleared together. SetLayer needs the templates, and SetCategory needs the lists, so
 * both have to wait until the selector is ready.
 */
using System.Numerics;
using ElementData = Nuvra.Screens.CustomItem.CustomItemsScreen.CustomItemElementData;
using LayerData = Nuvra.Screens.CustomItem.CustomItemsScreen.CustomItemLayerData;

namespace Nuvra.Screens.CustomItem;

/// <summary>Colours, patterns and stickers: for the current layer a button for each category, and the tiles of one category.</summary>
public class CustomItemTextureSelector : CustomItemSelectorBase<LayerData>
{
    /// <summary>
    /// These three are positions in templateNames and have to follow its order.
    /// </summary>
    private const int TILE = 0;
    private const int LIST = 1;
    private const int BUTTON = 2;

    [Bind("CategoryButtonsGrid")] private Grid m_currentCategoryButtons = null!;
    [Bind("TextureLayers")] private SceneObject m_layersContainer = null!;

    private readonly List<SceneObject> m_layers = [];
    /// <summary>
    /// First by layer, then by category.
    /// </summary>
    private readonly List<List<SceneObject>> m_categoryLists = [];
    private int m_currentCategoryIndex;

    public int currentLayer { get; private set; }

    protected override string[] templateNames => ["CustomItemSmallListElement", "CustomItemCategoryList", "CustomItemTextureCategoryButton"];

    protected override void OnInit() => currentLayer = m_currentCategoryIndex = 0;

    protected override void CreateList()
    {
        for (var i = 0; i < m_elementsData.Length; i++)
        {
            var layer = Stage.Create($"Layer{i}", m_layersContainer);
            layer.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
            // This is the scene object's own layer, taken from the container, and not a layer of
            // the design.
            layer.SetLayer(m_layersContainer.Layer);
            m_layers.Add(layer);
            m_categoryLists.Add([.. m_elementsData[i].categories.Select((category, number) => CreateCategory(layer, category, number))]);
        }
    }

    private SceneObject CreateCategory(SceneObject layer, CustomItemsScreen.CustomItemTextureCategoryData category, int number)
    {
        var list = GetTemplate(LIST).Make(Stage, layer);
        list.Name = $"Category{number}";
        var grid = list.Find("TextureGrid")!.Require<Grid>();
        foreach (var texture in category.textuers)
            AddElement(grid.Object, TILE, texture);
        var (count, most) = (category.textuers.Length, m_config.maximumTexturesPerLibe);
        // Up to two full lines keep the configured width; longer lists are split over two wider
        // lines. With a maximum of 4, 8 tiles stay at 4 per line, while 11 get 6, which makes
        // lines of 6 and 5.
        grid.PerLine = count > most * 2 ? (count + 1) / 2 : most;
        grid.Arrange();
        return list;
    }

    /// <summary>
    /// Tiles that failed are gone by now, so each grid closes its gaps.
    /// </summary>
    protected override void OnReady()
    {
        foreach (var list in m_categoryLists.SelectMany(static lists => lists))
            list.Find("TextureGrid")!.Require<Grid>().Arrange();
    }

    protected override void DestroyList()
    {
        m_layersContainer.DestroyChildren();
        // Old entries left here would shift the indices, as CreateList only appends.
        m_layers.Clear();
        m_categoryLists.Clear();
    }

    // ---- What shows

    public void SetLayer(int index)
    {
        App.Log.Info($"[TextureSelector] Setting layer from {currentLayer} to {index}");
        // Set before the buttons are made, because their event may call SetCategory, which picks
        // the lists of currentLayer.
        currentLayer = index;
        for (var i = 0; i < m_layers.Count; i++)
            m_layers[i].Active = i == index;
        CreateCategoryButtons(index);
    }

    public void SetCategory(int index)
    {
        App.Log.Info($"[TextureSelector] Setting category from {m_currentCategoryIndex} to {index}");
        m_currentCategoryIndex = index;
        var lists = m_categoryLists[currentLayer];
        for (var i = 0; i < lists.Count; i++)
            lists[i].Active = i == index;
    }

    /// <summary>The tile that was made for this very record.</summary>
    public CustomItemModelListElement? GetListElementFromData(ElementData data) => m_listElements.Find(tile => ReferenceEquals(tile.data, data));

    private void CreateCategoryButtons(int layerIndex)
    {
        // The old buttons go first: the position of a button among its siblings later serves as
        // the category's index.
        m_currentCategoryButtons.Object.DestroyChildren();
        var categories = m_elementsData[layerIndex].categories;
        for (var i = 0; i < categories.Count; i++)
        {
            var button = GetTemplate(BUTTON).Make(Stage, m_currentCategoryButtons.Object);
            button.Name = $"categoryButton{i}";
            foreach (var label in button.GetAll<Label>(withInactive: true))
                StringManager.SetText(label, categories[i].categoryName);
        }
        m_currentCategoryButtons.Arrange();
        RegisterCategoryButtonEvents();
    }

    private void RegisterCategoryButtonEvents()
    {
        foreach (var toggle in m_currentCategoryButtons.Object.GetAll<Toggle>(withInactive: true))
            toggle.Changed.Replace(OnCategoryButtonClicked);
        // Each layer begins with its first category, and the button says so.
        if (m_currentCategoryButtons.Object.GetAll<Toggle>(withInactive: true).FirstOrDefault() is { } first)
            first.Value = true;
    }

    private void OnCategoryButtonClicked()
    {
        // Ignores changes until the selector has been ready, and those of a toggle that goes off,
        // so only the newly chosen button switches the list. Buttons are made in the order of the
        // categories, so the third one, at sibling index 2, shows category 2.
        if (initialized && Stage.Interface.Sender is Toggle { Value: true } toggle)
            SetCategory(toggle.Object.SiblingIndex);
    }
}
