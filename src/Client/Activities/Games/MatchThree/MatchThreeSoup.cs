namespace Nuvra.Activities.MatchThree;

/// <summary>The pot below the board. It splashes wherever something falls in.</summary>
public class MatchThreeSoup : Component
{
    [Bind] private SceneObject m_splashes = null!;
    [Bind("Pot")] private TweenScale m_gulp = null!;
    private int m_next;

    public void Splash(float x)
    {
        // Drops fly on with their own splash, so each one has its place until it is needed again.
        var splash = m_splashes.Children[m_next++ % m_splashes.Children.Count];
        splash.Position = splash.Position with { X = x };
        splash.Require<Particles>().Play();
        m_gulp.Replay();
    }
}
