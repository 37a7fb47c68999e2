using Nuvra.Activities.Breakout;

namespace Nuvra.Activities.BeeBreaker;

/// <summary>Bees empty combs that sink towards the open mouth of a lion who dreams of honey.</summary>
public class BeeBreakerActivity : BreakoutActivity
{
    protected override string reportName => "beebreaker";

    protected override string? savedLevel => null;
}
