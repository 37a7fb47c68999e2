namespace Nuvra.Activities.Flight;

/// <summary>Shows what the run has brought. Its button ends the run.</summary>
public abstract class FlightScreen : MenuScreen
{
    protected abstract FlightActivity flight { get; }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            flight.Exit();
    }
}
