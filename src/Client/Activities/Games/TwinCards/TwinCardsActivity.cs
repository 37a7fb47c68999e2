using System.Xml.Linq;

namespace Nuvra.Activities.TwinCards;

/// <summary>Two racks of costumes and props have one thing in common; who finds it gets the next rack.</summary>
public class TwinCardsActivity : ActivityBase
{
    [Bind("TwinCardsGame")] private TwinCardsGame m_game = null!;

    protected override string reportName => "twincards";

    protected override float playedShare => m_game.PlayedShare;

    protected override void Init(XDocument config)
    {
        m_menuManager!.SetScreen("TwinCardsScreen", true);
        m_game.Init(this, ActivityConfig.Read<TwinCardsConfig>(config.Root));
        DispatchLoadingComplete();
    }

    protected override void Reset() => m_game.StartGame();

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
