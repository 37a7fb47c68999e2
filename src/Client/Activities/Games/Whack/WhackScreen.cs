using System.Globalization;

namespace Nuvra.Activities.Whack;

/// <summary>Score, multiplier, lives, the banners and the way out.</summary>
public class WhackScreen : MenuScreen
{
    [Bind("/")] private WhackActivity m_activity = null!;
    [Bind("/Interface/WhackGame")] private WhackGame m_game = null!;
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind] private SceneObject m_lives = null!;
    [Bind("Multiplier")] private Label m_multiLabel = null!;
    [Bind("Multiplier")] private TweenScale m_multiHop = null!;
    [Bind("StartOSF")] private TweenAlpha m_startOSF = null!;
    [Bind("EndOSF")] private SceneObject m_endOSF = null!;

    protected override void OnInit() => m_startOSF.Finished = () =>
    {
        m_startOSF.Object.Active = false;
        m_game.StartGame();
    };

    protected override void OnShow(string? param, string? guid) => Play(m_startOSF.Object);

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Abort();
    }

    public void Reset(int lives)
    {
        m_scoreLabel.Set(0);
        m_multiLabel.Text = "";
        m_endOSF.Active = false;
        SetLives(lives);
    }

    public void SetScore(int score, int multiplier)
    {
        m_scoreLabel.Value = score;
        m_multiLabel.Text = "x" + multiplier.ToString(CultureInfo.InvariantCulture);
        m_multiHop.Replay();
    }

    /// <summary>Lives go from the first icon on.</summary>
    public void SetLives(int lives)
    {
        m_multiLabel.Text = "";
        for (var i = 0; i < m_lives.Children.Count; i++)
            m_lives.Children[i].Active = i >= m_lives.Children.Count - lives;
    }

    public void ShowEndOSF() => Play(m_endOSF);

    private static void Play(SceneObject banner)
    {
        banner.Active = true;
        banner.GetAll<Tween>(withInactive: true).ForEach(static tween => tween.Replay());
    }
}
