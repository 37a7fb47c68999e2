/*
 * Shows the state of the ice cream game and changes nothing in its rules: the game calls in with
 * scores and levels, and only the exit button calls back, to end the game. The game sets the
 * banners' duration once, then calls Reset at the start of each round, SetScore and ShowLevel as
 * ice creams merge, and StartEndTween when the round is lost. Pictures on the slate stand in order
 * of level, so child 0 is level 1.
 */
namespace Nuvra.Activities.Devad2048;

/// <summary>The score, the slate with all ice creams that there are, the banners of the end, and the way out.</summary>
public class Devad2048Screen : MenuScreen
{
    private static readonly Color s_unknown = Color.Parse("#1F185080");

    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("EndOSF1")] private TweenPosition m_endOSF1 = null!;
    [Bind("EndOSF2")] private TweenPosition m_endOSF2 = null!;
    [Bind("Slate")] private SceneObject m_slate = null!;
    [Bind("/Interface/Devad2048Game")] private Devad2048Game m_game = null!;

    protected override void OnInit() => ResetEndTween();

    protected override void OnButtonClicked(string name)
    {
        if (name == "Devad2048ExitButton")
            m_game.EndGame();
    }

    public void Reset(int score, int highestLevel)
    {
        ResetEndTween();
        m_scoreLabel.Set(score);
        // With a highest level of 2, children 0 and 1 are lit and the rest are dimmed.
        for (var i = 0; i < m_slate.Children.Count; i++)
            m_slate.Children[i].Require<SpriteWidget>().Color = i < highestLevel ? Color.White : s_unknown;
    }

    public void SetScore(int score) => m_scoreLabel.Value = score;

    /// <summary>This one has been reached for the first time.</summary>
    public void ShowLevel(int level)
    {
        // Levels count from 1 and children from 0, so level 5 lights child 4; a level of 0 has no
        // picture.
        var picture = m_slate.Children[level - 1];
        picture.Require<SpriteWidget>().Color = Color.White;
        picture.Require<TweenScale>().Replay();
    }

    /// <summary>
    /// The game passes its losing delay, after which it ends itself, so the banners travel for just
    /// as long. Other tweens on the banners keep their own durations.
    /// </summary>
    public void SetEndTweenDuration(float seconds) => m_endOSF1.Duration = m_endOSF2.Duration = seconds;

    public void StartEndTween()
    {
        foreach (var banner in new[] { m_endOSF1, m_endOSF2 })
        {
            // The banner is woken first, because the search below does not ask for inactive
            // tweens.
            banner.Object.Active = true;
            foreach (var tween in banner.Object.GetAll<Tween>())
                tween.PlayForward();
        }
    }

    private void ResetEndTween()
    {
        foreach (var banner in new[] { m_endOSF1, m_endOSF2 })
        {
            // Banners are usually asleep already when this runs, so the search has to include
            // inactive tweens; otherwise they would keep the pose of the last end.
            foreach (var tween in banner.Object.GetAll<Tween>(withInactive: true))
                tween.ToStart();
            banner.Object.Active = false;
        }
    }
}
