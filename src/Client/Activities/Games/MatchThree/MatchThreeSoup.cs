using System.Numerics;

namespace Nuvra.Activities.MatchThree;

/// <summary>The pot below the board. It splashes wherever something falls in.</summary>
public class MatchThreeSoup : Component
{
    [Bind] private Moments m_splashes = null!;
    [Bind("Pot")] private TweenScale m_gulp = null!;

    public void Splash(float x)
    {
        m_splashes.Play("Splash", new Vector3(m_splashes.Object.FromWorld(new Vector3(x, 0, 0)).X, 0, 0));
        m_gulp.Replay();
    }
}
