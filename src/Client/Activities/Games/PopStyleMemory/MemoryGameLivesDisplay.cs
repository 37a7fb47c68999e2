/*
 * Shows the strikes as a row of marks; Init must come first, since SetStrikes takes its marks from
 * the pool made there.
 */
namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A mark for each garment that was wrong.</summary>
public class MemoryGameLivesDisplay : Component
{
    [Bind("X")] private TweenScale m_strikePrefab = null!;
    [Bind("LivesContainer")] private Grid m_strikesContainer = null!;
    private Pool<TweenScale> m_strikes = null!;
    private int m_shown;

    public void Init() => m_strikes = new Pool<TweenScale>(m_strikePrefab, m_strikesContainer.Object);

    public void SetStrikes(int strikes)
    {
        if (strikes < m_shown)
        {
            m_strikes.Clear();
            m_shown = 0;
        }
        // Goes on from what is shown: from 1 to 3 strikes, two new marks play.
        for (; m_shown < strikes; m_shown++)
            m_strikes.Take().Replay();
        m_strikesContainer.Arrange();
    }
}
