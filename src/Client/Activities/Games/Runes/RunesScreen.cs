namespace Nuvra.Activities.Runes;

/// <summary>Score and way out.</summary>
public class RunesScreen : MenuScreen
{
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("/Interface/RunesGame")] private RunesGame m_game = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "RunesExitButton")
            m_game.StopGame();
    }

    public void ResetScore() => m_scoreLabel.Set(0);

    public void UpdateScoreLabel() => m_scoreLabel.Value = m_game.Rules.Score;
}
