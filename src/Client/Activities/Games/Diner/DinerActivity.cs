namespace Nuvra.Activities.Diner;

/// <summary>Lunch break at the studio: sandwiches for everybody, and nobody had time to change.</summary>
public class DinerActivity : CounterActivity
{
    [Bind("DinerGame")] private DinerGame m_game = null!;

    protected override string reportName => "diner";
    protected override string title => "Diner";
    protected override CounterGame game => m_game;
}
