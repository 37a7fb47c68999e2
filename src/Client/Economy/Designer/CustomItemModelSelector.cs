/*
 * Fills a single grid with one tile for each garment, and arranges it again once the base class is
 * ready, because tiles that failed to load have been removed by then.
 */
using ElementData = Nuvra.Screens.CustomItem.CustomItemsScreen.CustomItemElementData;

namespace Nuvra.Screens.CustomItem;

/// <summary>The garments that can be painted.</summary>
public class CustomItemModelSelector : CustomItemSelectorBase<ElementData>
{
    [Bind("ListGrid")] private Grid m_grid = null!;

    protected override string[] templateNames => ["CustomItemListElement"];

    protected override void CreateList()
    {
        foreach (var model in m_elementsData)
            AddElement(m_grid.Object, 0, model);
        m_grid.Arrange();
    }

    protected override void OnReady() => m_grid.Arrange();

    protected override void DestroyList() => m_grid.Object.DestroyChildren();
}
