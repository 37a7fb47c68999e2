namespace Nuvra.Activities.Hangman;

/// <summary>The score and how it changes, the words at the start and the end, and the way out.</summary>
public class HangmanScreen : MenuScreen
{
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind] private Moments m_changes = null!;
    [Bind("StartOSF")] private Banner m_startOSF = null!;
    [Bind("EndOSF")] private Banner m_endOSF = null!;
    [Bind("/Interface/HangmanGame")] private HangmanGame m_game = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "HangmanExitButton")
            m_game.EndGame();
    }

    public void Reset(int score)
    {
        m_scoreLabel.Set(score);
        m_startOSF.Clear();
        m_endOSF.Clear();
    }

    public void SetScore(int score) => m_scoreLabel.Value = score;

    public void ShowChange(int points) => m_changes.Play(points < 0 ? "Loss" : "Gain", text: $"{points:+0;-0}");

    public void ShowStart(string text, Action over) => m_startOSF.Show(HebrewInput.HebrewFix(text), over);

    public void ShowEnd(string text) => m_endOSF.Show(HebrewInput.HebrewFix(text));
}
