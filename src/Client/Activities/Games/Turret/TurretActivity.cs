using System.Xml.Linq;

namespace Nuvra.Activities.Turret;

/// <summary>A snowman sneezes half a market into the air. A penguin with a snowball cannon would like to keep its head dry.</summary>
public class TurretActivity : ActivityBase
{
    [Bind("TurretGame")] private TurretGame m_game = null!;
    [Bind("Interface/TurretScreen")] private TurretScreen m_screen = null!;

    protected override string reportName => "turret";

    protected override void Init(XDocument config)
    {
        m_game.Init(this, TurretConfig.Read(config));
        DispatchLoadingComplete();
        Reset();
    }

    protected override void Reset()
    {
        m_menuManager!.SetScreen("TurretScreen", true);
        m_screen.SetScreenElementsVisible(true);
        m_game.Restart();
    }

    /// <param name="aborted">Whoever leaves early gets nothing.</param>
    internal void Exit(bool aborted)
    {
        m_screen.SetScreenElementsVisible(false);
        DispatchActivityComplete(aborted);
    }
}
