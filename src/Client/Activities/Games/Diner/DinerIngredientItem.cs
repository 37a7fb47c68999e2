namespace Nuvra.Activities.Diner;

public class DinerIngredientItem : CounterIngredientItem;
