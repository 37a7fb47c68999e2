namespace Nuvra.Activities.Diner;

public class DinerScreen : CounterScreen;
