using System.Globalization;

namespace Nuvra.Activities.Lanes;

/// <summary>Points, lives and what a tap counts. The screen has one for wide windows, and one for phones.</summary>
public class LanesLayout : Component
{
    private static readonly Color s_lost = Color.Parse("#1F185099");

    [Bind("ScoreLabel")] private CountingNumber m_scoreLabel = null!;
    [Bind("Lives")] private SceneObject m_lives = null!;
    [Bind("Multiplier")] private SceneObject m_multi = null!;
    [Bind("MultiNumber")] private Label m_multiLabel = null!;
    [Bind("MultiNumber")] private TweenScale m_multiHop = null!;
    private int m_multiplier;

    [Bind("StartOSF")] public Banner StartOSF { get; private set; } = null!;
    [Bind("LevelUpOSF")] public Banner LevelOSF { get; private set; } = null!;

    public void UpdateScoreLabel(LanesRules rules)
    {
        m_scoreLabel.Value = rules.Score;
        if (m_multiplier == rules.Multiplier)
            return;
        m_multiplier = rules.Multiplier;
        m_multi.Active = rules.IsMultiplied;
        m_multiLabel.Text = string.Create(CultureInfo.InvariantCulture, $"x{m_multiplier}");
        m_multiHop.Replay();
    }

    public void SetLivesInHUD(int lives)
    {
        for (var i = 0; i < m_lives.Children.Count; i++)
            m_lives.Children[i].Require<SpriteWidget>().Color = i < lives ? Color.White : s_lost;
    }
}
