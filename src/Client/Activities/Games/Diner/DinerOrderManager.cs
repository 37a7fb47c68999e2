namespace Nuvra.Activities.Diner;

/// <summary>What the guest wants, in a speech bubble that grows with it.</summary>
public class DinerOrderManager : Component
{
    private readonly List<string> m_order = [];
    private readonly List<DinerOrderItem> m_cells = [];
    [Bind("../Instantiables/OrderCell")] private DinerOrderItem m_prefab = null!;
    [Bind("../Bubble")] private SpriteWidget m_bubble = null!;
    [Bind("../Bubble")] private TweenScale m_pop = null!;
    [Bind("../Next")] private SceneObject m_next = null!;
    [Bind(".")] private Grid m_grid = null!;
    private Pool<DinerOrderItem> m_pool = null!;

    /// <summary>Height of the bubble around its pieces.</summary>
    [Field] private float m_margin = 172;

    /// <summary>From the bottom up, as it must be pressed.</summary>
    public IReadOnlyList<string> Order => m_order;

    protected override void OnCreated() => m_pool = new Pool<DinerOrderItem>(m_prefab, Object);

    public void CreateOrder(DinerIngredientsManager ingredients, DinerSettings settings, DinerLevel level)
    {
        Clear();
        DinerOrder.Draw(m_order, ingredients.CurrentIng, settings.Ingredients[1], level.ingMin, level.ingMax, Stage.Random);
        foreach (var piece in m_order)
        {
            m_cells.Add(m_pool.Take());
            m_cells[^1].Show(piece, m_cells.Count, settings.Highlight);
        }
        m_grid.Arrange();
        m_bubble.Size = m_bubble.Size with { Y = m_margin - m_grid.Cell.Y * Object.LocalScale.Y * m_order.Count };
        m_bubble.Object.Active = true;
        m_pop.Replay();
        PointAt(0);
    }

    /// <summary>Shows which piece comes next.</summary>
    public void PointAt(int piece)
    {
        m_next.Active = piece < m_cells.Count;
        if (m_next.Active)
            m_next.LocalPosition = m_next.LocalPosition with { Y = Object.LocalPosition.Y + m_cells[piece].Object.LocalPosition.Y };
    }

    public void Highlight(int piece) => m_cells[piece].Highlight();

    public void Clear()
    {
        m_order.Clear();
        m_cells.Clear();
        m_pool.Clear();
        m_bubble.Object.Active = m_next.Active = false;
    }
}
