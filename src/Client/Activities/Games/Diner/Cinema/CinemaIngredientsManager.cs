namespace Nuvra.Activities.Cinema;

/// <summary>Everything that is sold, a row for each slot of an order.</summary>
public class CinemaIngredientsManager : Component
{
    private readonly List<CinemaIngredientItem> m_cells = [];
    [Bind("../Instantiables/ProductCell")] private CinemaIngredientItem m_prefab = null!;
    [Bind] private Grid m_drinkSizesGrid = null!;
    [Bind] private Grid m_drinkTypesGrid = null!;
    [Bind] private Grid m_popcornSizesGrid = null!;
    [Bind] private Grid m_popcornToppingsGrid = null!;
    [Bind] private Grid m_extrasGrid = null!;

    public event Action<string>? ButtonClickedEvent;

    public void CreateGridForLevel(CinemaSettings settings, CinemaLevel level)
    {
        var (products, unlocked) = (settings.Products, level.Unlocked);
        if (m_cells.Count == 0)
            Fill(products);
        var cell = 0;
        for (var slot = 0; slot < products.Length; slot++)
            for (var i = 0; i < products[slot].Length; i++)
                if (i < unlocked[slot])
                    m_cells[cell++].SetType(products[slot][i], active: true, settings.SizeOf(products[slot][i]));
                else
                    m_cells[cell++].SetType(CinemaIngredientItem.LOCKED, active: false);
    }

    private void Fill(string[][] products)
    {
        var grids = new[] { m_drinkSizesGrid, m_drinkTypesGrid, m_popcornSizesGrid, m_popcornToppingsGrid, m_extrasGrid };
        for (var slot = 0; slot < products.Length; slot++)
            foreach (var _ in products[slot])
            {
                m_cells.Add(m_prefab.Object.Copy(grids[slot].Object).Require<CinemaIngredientItem>());
                m_cells[^1].Chosen += item => ButtonClickedEvent?.Invoke(item.Type);
            }
    }
}
