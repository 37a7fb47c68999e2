using System.Xml.Linq;

namespace Nuvra.Activities.Whack;

/// <summary>The leading lady has her hair in curlers, and pigeons with cameras pop up everywhere. One tap for each camera.</summary>
public class WhackActivity : ActivityBase
{
    [Bind("WhackGame")] private WhackGame m_game = null!;

    protected override string reportName => "whack";

    protected override void Init(XDocument config)
    {
        var settings = new WhackConfig(config.Root!);
        m_game.Init(settings);
        DispatchLoadingComplete();
        PlayMusic(settings.Sounds.Music);
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Whack activity] Activity: Reset");
        m_game.Reset();
        StartNewGame();
    }

    /// <summary>Ends the play with what was reached.</summary>
    public void Abort()
    {
        App.Log.Info("[Whack activity] Activity: Abort");
        SetScore(m_game.Score);
        m_game.EndGame();
        DispatchActivityComplete(false);
    }

    // The general reports of all games are enough.
    protected override void ReportAnalyticsActivityStarted() { }

    protected override void ReportAnalyticsActivityComplete(bool aborted) { }

    private void StartNewGame()
    {
        App.Log.Info("[Whack activity] Activity: New Game");
        m_menuManager!.SetScreen("WhackScreen", true);
    }
}
