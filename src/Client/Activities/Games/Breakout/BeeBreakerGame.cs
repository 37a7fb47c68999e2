using Nuvra.Activities.Breakout;

namespace Nuvra.Activities.BeeBreaker;

public class BeeBreakerGame : BreakoutGame
{
    protected override BreakoutLevel level => Config.Levels[0];

    /// <summary>The rows that follow are harder, and begin with the other length.</summary>
    protected override void RiseLevel()
    {
        if (m_sessionLevel < Config.Levels.Length - 1)
            ShowLevel(++m_sessionLevel);
    }

    /// <summary>Not a cloud in the sky.</summary>
    protected override void CreateClouds() { }
}
