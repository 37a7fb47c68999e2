using Nuvra.Activities.Breakout;

namespace Nuvra.Activities.BeeBreaker;

/// <summary>Rows of like combs, each second one shorter by a comb, so that they lie in the gaps of the others.</summary>
public class BeeBreakerVertGrid : BreakoutVertGrid
{
    protected override void CreateCells(int number)
    {
        for (var i = m_game.SessionLevel % 2; i < m_game.Config.Settings.Columns; i++)
            CreateBrick(0, number);
    }
}
