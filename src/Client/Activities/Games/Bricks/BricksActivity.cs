using System.Xml.Linq;

namespace Nuvra.Activities.Bricks;

/// <summary>An actor whose arms are too short knocks down a cardboard town, with a ball and a drum on his head.</summary>
public class BricksActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    [Bind("BricksGame")] private BricksGame m_game = null!;

    public State state { get; private set; }

    protected override string reportName => "bricks";

    protected override void Init(XDocument config)
    {
        var settings = ActivityConfig.Read<BricksConfig>(config.Root);
        m_game.Init(this, settings);
        DispatchLoadingComplete();
        PlayMusic(settings.AudioIds.Music);
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Bricks activity] Activity: Reset");
        StartNewGame();
        m_game.StartGame();
    }

    /// <summary>The last ball is lost, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Bricks activity] Activity: Abort");
        if (state == State.Done)
            return;
        state = State.Done;
        SetScore(m_game.Score);
        m_game.EndGame();
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[Bricks activity] Activity: New Game");
        state = State.GameRunning;
        m_menuManager!.SetScreen("BricksScreen", true);
    }
}
