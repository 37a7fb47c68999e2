using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

public class CinemaScreen : CounterScreen;
