namespace Nuvra.Client.Activities;

/// <summary>
/// A game that goes on until somebody falls or leaves. It ends once, however it ends, and keeps the world's keyboard away
/// meanwhile, which would take touches.
/// </summary>
public abstract class ArcadeActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    private State m_state;
    private SoftKeyboard? m_keyboard;

    /// <summary>Its name in the log.</summary>
    protected abstract string title { get; }

    /// <summary>Shown with each play.</summary>
    protected abstract string screenName { get; }

    public void StartNewGame()
    {
        App.Log.Info($"[{title} activity] Activity: New Game");
        m_keyboard ??= Stage.Lookup.First<SoftKeyboard>();
        ShowKeyboard(false);
        SetState(State.GameRunning);
    }

    public void SetState(State state)
    {
        if (state == State.GameRunning)
            m_menuManager?.SetScreen(screenName);
        m_state = state;
    }

    /// <summary>The play is over, or the player has had enough: both are paid.</summary>
    public void Abort()
    {
        App.Log.Info($"[{title} activity] Activity: Abort");
        if (m_state == State.Done)
            return;
        m_state = State.Done;
        OnEnd();
        ShowKeyboard(true);
        DispatchActivityComplete(false);
    }

    /// <summary>Sets the score and clears away what the play has left.</summary>
    protected abstract void OnEnd();

    protected override void Cleanup() => ShowKeyboard(true);

    private void ShowKeyboard(bool show)
    {
        if (m_keyboard.Exists())
            m_keyboard.Object.Active = show;
    }
}
