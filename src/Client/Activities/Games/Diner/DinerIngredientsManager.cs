namespace Nuvra.Activities.Diner;

/// <summary>What can be put on the tray: the top piece, what is unlocked, and locks.</summary>
public class DinerIngredientsManager : Component
{
    private readonly List<string> m_currentIng = [];
    private readonly List<DinerIngredientItem> m_cells = [];
    [Bind("../Instantiables/IngredientCell")] private DinerIngredientItem m_prefab = null!;

    public event Action<string>? ButtonClickedEvent;

    /// <summary>What is unlocked, the bottom piece first. The top piece is not in it: it is always there.</summary>
    public IReadOnlyList<string> CurrentIng => m_currentIng;

    /// <param name="types">How many are unlocked.</param>
    public void CreateGrid(DinerSettings settings, int types)
    {
        while (m_cells.Count < settings.IngTotal)
        {
            var cell = m_prefab.Object.Copy(Object).Require<DinerIngredientItem>();
            cell.Chosen += item => ButtonClickedEvent?.Invoke(item.Type);
            m_cells.Add(cell);
        }
        m_currentIng.Clear();
        m_currentIng.AddRange(settings.Ingredients.AsSpan(2, types));
        for (var i = 0; i < m_cells.Count; i++)
            // The top piece stands before the bottom one in the list.
            m_cells[i].SetType(settings.Ingredients[i <= types ? i + 1 : 0], active: i <= types);
    }
}
