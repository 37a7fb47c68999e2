using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

public class CinemaIngredientItem : CounterIngredientItem;
