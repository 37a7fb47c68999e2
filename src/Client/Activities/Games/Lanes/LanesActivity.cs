/*
 * Runs one round of the lanes game between the activity's start and its reported end. Init hands
 * the parsed configuration to the game, while Reset only sets the game up again; both then go
 * through StartNewGame, which hides the overlay and shows the start. Abort closes the round and
 * passes on the score.
 */
using System.Xml.Linq;

namespace Nuvra.Activities.Lanes;

public class LanesActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    [Bind("LanesGame")] private LanesGame m_game = null!;
    [Bind("LanesScreen")] private LanesScreen m_screen = null!;

    /// <summary>Lies over the lanes while nobody plays.</summary>
    [Bind] private SceneObject m_overlay = null!;

    public State state { get; private set; }

    protected override string reportName => "lanes";

    protected override void Init(XDocument config)
    {
        m_game.Init(LanesConfig.Read(config.Root!));
        StartNewGame();
        DispatchLoadingComplete();
    }

    protected override void Reset()
    {
        App.Log.Info("[Lanes activity] Activity: Reset");
        m_game.SetupGame();
        StartNewGame();
    }

    /// <summary>The last life is lost, or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Lanes activity] Activity: Abort");
        // A second call in the same round ends here, so score and completion are reported once;
        // StartNewGame opens the way again by setting GameRunning.
        if (state == State.Done)
            return;
        // Set before StopGame, so that a call coming back from there would already return above.
        state = State.Done;
        m_overlay.Active = true;
        m_game.StopGame();
        SetScore(m_game.Rules.Score);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[Lanes activity] Activity: New Game");
        m_overlay.Active = false;
        state = State.GameRunning;
        m_menuManager!.SetScreen("LanesScreen", true);
        m_screen.ShowStart();
    }
}
