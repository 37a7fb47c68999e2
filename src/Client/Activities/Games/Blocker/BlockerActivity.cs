using System.Xml.Linq;

namespace Nuvra.Activities.Blocker;

/// <summary>It rains on a fox from all sides. The umbrella keeps the rain away, but the cake, too.</summary>
public class BlockerActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    [Bind("Interface/BlockerScreen")] private BlockerScreen m_screen = null!;
    [Bind("BlockerGame")] private BlockerGame m_game = null!;

    public State state { get; private set; }

    protected override string reportName => "blocker";

    protected override void Init(XDocument config)
    {
        m_game.Init(this, BlockerConfig.Read(config));
        DispatchLoadingComplete();
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Blocker activity] Activity: Reset");
        m_game.ResetGame();
        StartNewGame();
    }

    /// <summary>The last sock is wet, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Blocker activity] Activity: Abort");
        if (state == State.Done)
            return;
        state = State.Done;
        SetScore(m_game.Score);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[Blocker activity] Activity: New Game");
        state = State.GameRunning;
        PlayMusic(m_game.Config.AudioIds.Music);
        m_menuManager!.SetScreen("BlockerScreen", true);
        m_screen.ResetGame();
    }
}
