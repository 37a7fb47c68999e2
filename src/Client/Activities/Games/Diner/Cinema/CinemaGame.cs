using System.Xml.Linq;
using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

/// <summary>A guest is served the moment the tray is as ordered. A wrong product costs nothing but the time to press another.</summary>
public class CinemaGame : CounterGame
{
    [Bind("Ingredients")] private CinemaIngredientsManager m_managerIng = null!;
    [Bind("Orders")] private CinemaOrderManager m_managerOrder = null!;
    [Bind("Trays")] private CinemaTrayManager m_managerTray = null!;
    [Bind("../CinemaScreen")] private CinemaScreen m_screen = null!;
    private CinemaConfig m_config = null!;

    public override CounterScreen screen => m_screen;
    public override CounterConfig config => m_config;

    protected override int worth => 1;
    protected override State afterMistake => State.Running;

    protected override void Read(XElement root)
    {
        m_config = ActivityConfig.Read<CinemaConfig>(root);
        m_managerTray.Init(m_config.Settings);
        m_managerIng.ButtonClickedEvent += OnButtonClicked;
    }

    protected override void Clear()
    {
        m_managerOrder.Clear();
        m_managerTray.Clear();
    }

    protected override void OnComing() => m_managerIng.CreateGridForLevel(m_config.Settings, m_config.Levels[level]);

    protected override void OnArrived()
    {
        m_patienceTotal = m_config.Levels[level].patience;
        m_managerOrder.CreateOrder(m_config.Settings, m_config.Levels[level]);
        m_managerTray.Expect(m_managerOrder.Order);
    }

    protected override void OnServed()
    {
        m_managerTray.Leave();
        StepLevel();
    }

    private void OnButtonClicked(string product)
    {
        ActivityBase.PlaySound(m_config.AudioIds.Click);
        m_managerTray.AddIngredient(product);
        m_managerOrder.Compare(m_managerTray.Tray);
        if (!m_managerOrder.Order.Has(product))
            customer.React("Puzzled");
        m_correct = m_managerTray.Tray == m_managerOrder.Order;
        SetState(State.Checking);
    }
}
