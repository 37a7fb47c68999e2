using System.Xml.Linq;
using QVZ;

namespace Nuvra.Activities.SpaceAce;

/// <summary>A hamster in a cardboard rocket on two strings, and the painted saucers of a film about the moon.</summary>
public class SpaceAceActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    private const string MUSIC = "spaceace-music";

    [Bind("CS10Waves")] private QVZGameController m_game = null!;
    private State m_state;

    /// <summary>It would take touches while one flies.</summary>
    private SoftKeyboard? m_keyboard;

    public QVZGameController Game => m_game;

    protected override string reportName => "spaceace";

    protected override void Init(XDocument config)
    {
        m_game.Init(this);
        DispatchLoadingComplete();
        MusicManager.instance?.Stop();
        m_keyboard = Stage.Lookup.First<SoftKeyboard>();
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[SpaceAce activity] Activity: Reset");
        m_game.Init(this);
        StartNewGame();
    }

    protected override void Cleanup() => ShowKeyboard(true);

    public void StartNewGame()
    {
        App.Log.Info("[SpaceAce activity] Activity: New Game");
        ShowKeyboard(false);
        PlayMusic(MUSIC);
        SetState(State.GameRunning);
    }

    public void SetState(State state)
    {
        if (state == State.GameRunning)
            m_menuManager?.SetScreen("SpaceAceScreen");
        m_state = state;
    }

    /// <summary>The rocket has fallen, or the player has had enough: both are paid.</summary>
    public void Abort()
    {
        App.Log.Info("[SpaceAce activity] Activity: Abort");
        if (m_state == State.Done)
            return;
        m_state = State.Done;
        SetScore(m_game.score);
        m_game.ClearProgress();
        ShowKeyboard(true);
        DispatchActivityComplete(false);
    }

    private void ShowKeyboard(bool show)
    {
        if (m_keyboard.Exists())
            m_keyboard.Object.Active = show;
    }
}
