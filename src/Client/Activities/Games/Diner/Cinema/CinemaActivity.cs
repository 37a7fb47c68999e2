using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

/// <summary>Cocoa and popcorn for an open-air cinema in the snow. The queue stands with its back to the film.</summary>
public class CinemaActivity : CounterActivity
{
    [Bind("CinemaGame")] private CinemaGame m_game = null!;

    protected override string reportName => "Cinema";
    protected override string title => "Cinema";
    protected override CounterGame game => m_game;
}
