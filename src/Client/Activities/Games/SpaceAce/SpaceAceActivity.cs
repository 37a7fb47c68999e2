using System.Xml.Linq;
using QVZ;

namespace Nuvra.Activities.SpaceAce;

/// <summary>A hamster in a cardboard rocket on two strings, and the painted saucers of a film about the moon.</summary>
public class SpaceAceActivity : ArcadeActivity
{
    private const string MUSIC = "spaceace-music";

    [Bind("CS10Waves")] private QVZGameController m_game = null!;

    public QVZGameController Game => m_game;

    protected override string reportName => "spaceace";
    protected override string title => "SpaceAce";
    protected override string screenName => "SpaceAceScreen";

    protected override void Init(XDocument config)
    {
        m_game.Init(this);
        DispatchLoadingComplete();
        MusicManager.instance?.Stop();
        Begin();
    }

    protected override void Reset()
    {
        App.Log.Info("[SpaceAce activity] Activity: Reset");
        m_game.Init(this);
        Begin();
    }

    private void Begin()
    {
        PlayMusic(MUSIC);
        StartNewGame();
    }

    protected override void OnEnd()
    {
        SetScore(m_game.score);
        m_game.ClearProgress();
    }
}
