using System.Xml.Linq;
using DrolvitGame;

namespace Nuvra.Activities.Drolvit;

/// <summary>A clockwork mouse runs for lost coins, and clockwork crocodiles for the mouse. There is no tune: one hears the sea, and a ticking.</summary>
public class DrolvitActivity : ArcadeActivity
{
    [Bind("GameController")] private QDXGameController m_game = null!;

    public QDXGameController Game => m_game;

    protected override string reportName => "drolvit";
    protected override string title => "Drolvit";
    protected override string screenName => "DrolvitScreen";

    protected override void Init(XDocument config)
    {
        m_game.Init(this);
        DispatchLoadingComplete();
        MusicManager.instance?.Stop();
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Drolvit activity] Activity: Reset");
        m_game.Restart();
        StartNewGame();
    }

    /// <summary>The controller has cleared its arena, and set the score.</summary>
    protected override void OnEnd() { }
}
