namespace Nuvra.Activities.Bricks;

/// <summary>Points, the balls that are left, and the way out.</summary>
public class BricksScreen : MenuScreen
{
    /// <summary>From the upper edge of a window at 16:9 to the points, which stand below the way out.</summary>
    private const float USUAL_PLACE = 339;

    /// <summary>By how much lower they stand for each unit by which a window is higher: in a narrow one the houses reach to its edge.</summary>
    private const float SINKING = 2.94f;

    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("Counters")] private Anchors m_counters = null!;
    [Bind("Lives")] private SceneObject m_lives = null!;
    [Bind("Banner")] private Banner m_banner = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;
    [Bind("/BricksGame")] private BricksGame m_game = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "BricksExitButton")
            m_game.LeaveGame();
    }

    protected override void OnFrameStep()
    {
        var height = Object.GetAbove<InterfaceRoot>()!.Size.Y;
        m_counters.Top = new(1, -USUAL_PLACE - SINKING * Math.Max(0, height - InterfaceRoot.UsualHeight));
    }

    public void SetScore(int score) => m_scoreLabel.Value = score;

    /// <summary>The first ones go first.</summary>
    public void SetLives(int lives)
    {
        var icons = m_lives.Children;
        for (var i = 0; i < icons.Count; i++)
            icons[i].Active = i >= icons.Count - lives;
    }

    public void Reset(int lives)
    {
        m_banner.Clear();
        m_scoreLabel.Set(0);
        SetLives(lives);
        ShowHint(true);
    }

    /// <summary>A finger taps until somebody has launched the ball.</summary>
    public void ShowHint(bool shows) => m_hint.Active = shows;

    public void ShowLevel(int level) => m_banner.Show(StringManager.Format("BRICKS__TAKE", level + 1));
}
