namespace Nuvra.Activities.Hangman;

/// <summary>The bear on the ice. He has packed long ago, and in the end he floats to where it is warm.</summary>
public class HangmanBear : Component
{
    private const string WAITING = "Waiting";

    [Bind("Figure")] private Onlooker m_figure = null!;
    [Bind(".")] private TweenPosition m_tweenPosition = null!;

    public void SetSad() => m_figure.SetMood("Sorry");

    public void SetHappy()
    {
        m_figure.SetMood(WAITING);
        m_figure.React("Nodding");
    }

    public void Cheer() => m_figure.React("Cheering", strong: true);

    public void FloatAway()
    {
        m_figure.SetMood("Leaving");
        m_tweenPosition.PlayForward();
    }

    public void ResetGame()
    {
        m_figure.SetMood(WAITING);
        m_tweenPosition.ToStart();
        m_tweenPosition.Enabled = false;
    }
}
