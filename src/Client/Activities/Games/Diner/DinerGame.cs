using System.Xml.Linq;

namespace Nuvra.Activities.Diner;

/// <summary>Sandwiches, put together from the bottom up and handed in with the bell.</summary>
public class DinerGame : CounterGame
{
    /// <summary>Seconds after a wrong tray, until the next piece can be put down.</summary>
    private const float PAUSE = 0.2f;

    [Bind("IngredientsGrid")] private DinerIngredientsManager m_managerIng = null!;
    [Bind("OrderGrid")] private DinerOrderManager m_managerOrder = null!;
    [Bind("TrayGrid")] private DinerTrayManager m_managerTray = null!;
    [Bind("Bell")] private DinerBell m_bell = null!;
    [Bind("Pigeon")] private DinerPigeon m_pigeon = null!;
    [Bind("../DinerScreen")] private DinerScreen m_screen = null!;
    private DinerConfig m_config = null!;

    public override CounterScreen screen => m_screen;
    public override CounterConfig config => m_config;

    protected override int worth => m_managerTray.Tray.Count;
    protected override State afterMistake => State.Pausing;

    public override void Reset()
    {
        base.Reset();
        m_pigeon.Reset();
        CreateGrid();
    }

    protected override void Read(XElement root)
    {
        m_config = ActivityConfig.Read<DinerConfig>(root);
        m_managerIng.ButtonClickedEvent += OnButtonClicked;
        m_bell.CheckTrayEvent += CheckSolution;
    }

    protected override void Clear()
    {
        m_managerOrder.Clear();
        m_managerTray.Clear();
        m_bell.Shine(false);
    }

    protected override void OnArrived()
    {
        // The first guest of a level still orders from what there was before it.
        StepLevel();
        m_patienceTotal = m_config.Levels[level].patience;
        m_managerOrder.CreateOrder(m_managerIng, m_config.Settings, m_config.Levels[level]);
    }

    protected override void OnServed()
    {
        m_managerTray.Leave("Served");
        CreateGrid();
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Checking)
            Cover(true);
        base.OnEnter(state);
    }

    protected override void OnStep()
    {
        if (m_state != State.Pausing)
        {
            base.OnStep();
            return;
        }
        if (m_timer < PAUSE)
            return;
        m_patienceCurrent += m_patienceTotal * m_config.Levels[level].mistakeCost;
        m_managerTray.Clear();
        m_managerOrder.PointAt(0);
        SetState(State.Running);
    }

    private void CreateGrid() => m_managerIng.CreateGrid(m_config.Settings, m_config.Levels[level].types);

    private void OnButtonClicked(string piece)
    {
        ActivityBase.PlaySound(m_config.AudioIds.Click);
        m_managerTray.AddIngredient(piece);
        m_managerOrder.PointAt(m_managerTray.Tray.Count);
        m_bell.Shine(m_managerTray.Tray.Count == m_managerOrder.Order.Count);
    }

    private void CheckSolution()
    {
        ActivityBase.PlaySound(m_config.AudioIds.Bell);
        m_bell.Shine(false);
        m_correct = true;
        for (var i = 0; i < m_managerOrder.Order.Count; i++)
            if (DinerOrder.IsWrong(m_managerOrder.Order, m_managerTray.Tray, i))
            {
                m_correct = false;
                m_managerOrder.Highlight(i);
            }
        if (!m_correct)
            customer.React("Puzzled");
        if (!m_correct && m_managerTray.Tray.Count > 0)
        {
            m_managerTray.Leave("Eaten");
            m_pigeon.Eat();
        }
        SetState(State.Checking);
    }
}
