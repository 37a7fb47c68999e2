using System.Xml.Linq;

namespace Nuvra.Activities.TwinCards;

/// <summary>Two racks of costumes and props have one thing in common; who finds it gets the next rack.</summary>
public class TwinCardsActivity : ActivityBase
{
    [Bind("TwinCardsGame")] private TwinCardsGame m_game = null!;

    protected override string reportName => "twincards";

    protected override void Init(XDocument config)
    {
        m_game.Init(this, ActivityConfig.Read<TwinCardsConfig>(config.Root));
        DispatchLoadingComplete();
        m_menuManager!.SetScreen("TwinCardsScreen", true);
    }

    protected override void Reset()
    {
        m_game.StartGame();
        m_menuManager!.SetScreen("TwinCardsScreen", true);
    }

    /// <summary>The time is up, or the player has had enough.</summary>
    public void Abort()
    {
        SetScore(m_game.Rules.Score);
        DispatchActivityComplete(false);
    }

    // The general reports of all games are enough.
    protected override void ReportAnalyticsActivityStarted() { }

    protected override void ReportAnalyticsActivityComplete(bool aborted) { }
}
