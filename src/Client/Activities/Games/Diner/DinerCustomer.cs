namespace Nuvra.Activities.Diner;

public class DinerCustomer : CounterCustomer;
