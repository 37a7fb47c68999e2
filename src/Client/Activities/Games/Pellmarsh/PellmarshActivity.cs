using System.Xml.Linq;
using Pellmarsh;

namespace Nuvra.Activities.Pellmarsh;

/// <summary>A frog moves out with its suitcase, since an elephant sits in its pond. The elephant comes along: he wants to be friends.</summary>
public class PellmarshActivity : ArcadeActivity
{
    private const string MUSIC = "kruger-pellmarsh";

    [Bind("GameController")] private QPXGameController m_game = null!;

    public QPXGameController Game => m_game;

    protected override string reportName => "pellmarsh";
    protected override string title => "Pellmarsh";
    protected override string screenName => "PellmarshScreen";

    protected override void Init(XDocument config)
    {
        DispatchLoadingComplete();
        PlayMusic(MUSIC);
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Pellmarsh activity] Activity: Reset");
        m_game.Restart();
        StartNewGame();
    }

    protected override void OnEnd()
    {
        SetScore(m_game.score);
        m_game.GameOver(0);
    }
}
