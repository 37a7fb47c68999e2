/*
 * Runs the hockey game as an activity: reads the configuration, reports that loading is complete,
 * and starts the game with screen and music. Reset clears the game and starts it again with the
 * configuration already read. Abort is the way to the end, and reports the score and the
 * completion once for each start.
 */
using System.Xml.Linq;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Air hockey against the raccoon who lives in a litter bin.</summary>
public class HockeyActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    [Bind("HockeyGame")] private HockeyGame m_game = null!;
    private HockeyConfig m_HockeyConfig = new();

    public State state { get; private set; }

    protected override string reportName => "devad_Hockey";

    protected override float playedShare => m_game.playedShare;

    protected override void Init(XDocument config)
    {
        state = State.Loading;
        m_HockeyConfig = HockeyConfig.Read(config.Root!);
        DispatchLoadingComplete();
        StartGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[Hockey activity] Activity: Reset");
        m_game.ResetGame();
        StartGame();
    }

    /// <summary>Ends the play with what was reached, whether time is up or the player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[Hockey activity] Activity: Abort");
        // A second call would report the result again. Done is set before the rest, so a call that
        // comes back here meanwhile ends at this check too.
        if (state == State.Done)
            return;
        state = State.Done;
        // The right side is the player's.
        SetScore(m_game.score.right);
        m_game.StopGame();
        DispatchActivityComplete(false);
    }

    private void StartGame()
    {
        App.Log.Info("[Hockey activity] Activity: New Game");
        // Also leaves Done after a Reset, so that Abort works again.
        state = State.GameRunning;
        m_menuManager?.SetScreen("HockeyScreen");
        PlayMusic(m_HockeyConfig.sounds.Music);
        m_game.Init(m_HockeyConfig);
    }
}
