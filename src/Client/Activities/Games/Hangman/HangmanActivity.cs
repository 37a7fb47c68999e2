using System.Xml.Linq;

namespace Nuvra.Activities.Hangman;

/// <summary>Guess the word. Each wrong letter melts a piece of the ice on which a bear waits for his holidays.</summary>
public class HangmanActivity : ActivityBase
{
    [Bind("HangmanGame")] private HangmanGame m_game = null!;

    protected override string reportName => "hangman";

    protected override void Init(XDocument config)
    {
        StartNewGame();
        m_game.Init(this, ActivityConfig.Read<HangmanConfig>(config.Root));
        DispatchLoadingComplete();
    }

    protected override void Reset()
    {
        App.Log.Info("[Hangman activity] Activity: Reset");
        StartNewGame();
        m_game.Restart();
    }

    /// <summary>Ends the play with the score that was set last: whoever leaves keeps what the last solved word brought.</summary>
    public void Abort()
    {
        App.Log.Info("[Hangman activity] Activity: Abort");
        DispatchActivityComplete(false);
    }

    /// <summary>Before the game begins: what the screen shows goes when it is set again.</summary>
    private void StartNewGame()
    {
        App.Log.Info("[Hangman activity] Activity: New Game");
        m_menuManager!.SetScreen("HangmanScreen", true);
    }
}
