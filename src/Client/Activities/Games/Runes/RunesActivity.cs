using System.Xml.Linq;

namespace Nuvra.Activities.Runes;

/// <summary>Pairs of painted stones on two rings that turn once their faces are down.</summary>
public class RunesActivity : ActivityBase
{
    [Bind("RunesGame")] private RunesGame m_game = null!;

    protected override string reportName => "runes";

    protected override float playedShare => m_game.TimerLabel.PlayedShare;

    protected override void Init(XDocument config)
    {
        m_menuManager!.SetScreen("RunesScreen", true);
        m_game.Init(this, ActivityConfig.Read<RunesConfig>(config.Root));
        StartNewGame();
        DispatchLoadingComplete();
    }

    protected override void Reset()
    {
        App.Log.Info("[Runes activity] Activity: Reset");
        m_menuManager!.SetScreen("RunesScreen", true);
        StartNewGame();
    }

    /// <summary>The time is up, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Runes activity] Activity: Abort");
        SetScore(m_game.Rules.Score);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[Runes activity] Activity: New Game");
        m_game.ResetGame();
    }
}
