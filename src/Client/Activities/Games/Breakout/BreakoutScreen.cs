namespace Nuvra.Activities.Breakout;

/// <summary>Points, words over the field, and the way out.</summary>
public class BreakoutScreen : MenuScreen
{
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("StartOSF")] private Banner m_startOSF = null!;
    [Bind("LevelOSF")] private Banner m_levelOSF = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;
    [Bind("Hint/Pull")] private SceneObject m_pull = null!;
    private BreakoutGame m_game = null!;

    /// <summary>What is called out before the first row comes.</summary>
    [Field] public string startText { get; set; } = "BREAKOUT__START";

    public void Init(BreakoutGame game) => m_game = game;

    protected override void OnShow(string? param, string? guid)
    {
        m_scoreLabel.Set(0);
        m_levelOSF.Clear();
        m_startOSF.Show(StringManager.Format(startText), m_game.Restart);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name.EndsWith("ExitButton"))
            m_game.EndGame();
    }

    public void SetScore(int score) => m_scoreLabel.Value = score;

    public void ShowLevelOSF(int level) => m_levelOSF.Show(StringManager.Format("BREAKOUT__LEVEL", level));

    /// <summary>A hand shows how to pull, until somebody has done it.</summary>
    /// <param name="shows">Or it is hidden.</param>
    /// <param name="over">Where the balls are, in the world. It is 2 high.</param>
    public void ShowHint(bool shows, float over = 0)
    {
        m_hint.Active = m_pull.Active = shows;
        m_hint.LocalPosition = m_hint.LocalPosition with { X = over * Object.GetAbove<InterfaceRoot>()!.Size.Y / 2 };
        // Its line leads inwards.
        m_hint.LocalScale = new(over < 0 ? -1 : 1, 1, 1);
    }

    /// <summary>The hand and its line make way while the player aims.</summary>
    public void ShowPull(bool shows) => m_pull.Active = shows;

    public void DisableStartOSF() => m_startOSF.Clear();
}
