using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

public class CinemaCustomer : CounterCustomer;
