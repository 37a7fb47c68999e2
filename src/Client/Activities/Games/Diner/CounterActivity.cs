using System.Xml.Linq;

namespace Nuvra.Activities.Diner;

/// <summary>Guests come to a counter one by one; the third who leaves hungry ends the game.</summary>
public abstract class CounterActivity : ActivityBase
{
    protected abstract CounterGame game { get; }

    /// <summary>Its name in the log.</summary>
    protected abstract string title { get; }

    protected override void Init(XDocument config)
    {
        game.Init(config.Root!);
        DispatchLoadingComplete();
        PlayMusic(game.config.AudioIds.Music);
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info($"[{title} activity] Activity: Reset");
        game.Reset();
        StartNewGame();
        game.StartGame();
    }

    /// <summary>No napkin is left, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info($"[{title} activity] Activity: Abort");
        SetScore(game.Score);
        game.SetState(CounterGame.State.Disabled);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info($"[{title} activity] Activity: New Game");
        m_menuManager!.SetScreen(game.screen.Object.Name, true);
    }
}
