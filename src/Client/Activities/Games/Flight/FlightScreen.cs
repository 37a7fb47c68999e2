namespace Nuvra.Activities.Flight;

/// <summary>Shows what the run has brought. Its buttons begin the run and end it.</summary>
public abstract class FlightScreen : MenuScreen
{
    protected abstract FlightActivity flight { get; }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            flight.Exit();
        else if (name == "StartButton")
            flight.StartGame();
    }
}
