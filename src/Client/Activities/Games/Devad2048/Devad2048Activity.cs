using System.Xml.Linq;

namespace Nuvra.Activities.Devad2048;

/// <summary>Two ice creams that are alike make the next bigger one, until the kiosk's counter is full.</summary>
public class Devad2048Activity : ActivityBase
{
    [Bind("Devad2048Game")] private Devad2048Game m_game = null!;

    protected override string reportName => "devad2048";

    protected override void Init(XDocument config)
    {
        m_game.Init(this, new Devad2048Config(config.Root!));
        DispatchLoadingComplete();
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Devad2048 activity] Activity: Reset");
        m_game.Restart();
        StartNewGame();
    }

    /// <summary>The game has come to its last state, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Devad2048 activity] Activity: Abort");
        SetScore(m_game.Score);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[Devad2048 activity] Activity: New Game");
        m_menuManager!.SetScreen("Devad2048Screen", true);
    }
}
