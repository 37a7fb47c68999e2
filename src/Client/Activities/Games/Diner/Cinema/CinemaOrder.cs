namespace Nuvra.Activities.Cinema;

/// <summary>What a guest wants, or what stands on the tray: a product's name in each slot, or <see cref="EMPTY"/>.</summary>
public readonly record struct CinemaOrder(string DrinkSize, string DrinkType, string PopcornSize, string PopcornTopping, string Extra)
{
    public const string EMPTY = "EMPTY";

    public static readonly CinemaOrder Nothing = new(EMPTY, EMPTY, EMPTY, EMPTY, EMPTY);

    /// <summary>The words by which a product's name says where it belongs.</summary>
    public static readonly string[] SLOTS = ["DrinkSize", "DrinkType", "PopcornSize", "PopcornTop", "Extra"];

    public string this[int slot] => slot switch { 0 => DrinkSize, 1 => DrinkType, 2 => PopcornSize, 3 => PopcornTopping, _ => Extra };

    public bool Has(string product) => DrinkSize == product || DrinkType == product || PopcornSize == product || PopcornTopping == product || Extra == product;

    /// <summary>One of the unlocked products for each slot that has any.</summary>
    public static CinemaOrder Draw(string[][] products, int[] unlocked, RandomSource random)
    {
        return new CinemaOrder(Pick(0), Pick(1), Pick(2), Pick(3), Pick(4));

        string Pick(int slot) => unlocked[slot] > 0 ? products[slot][random.Range(0, unlocked[slot])] : EMPTY;
    }

    /// <summary>With one more product, which takes the place of another of its kind. Drinks need a cup, and toppings a box.</summary>
    public CinemaOrder With(string product) => Array.FindIndex(SLOTS, product.Contains) switch
    {
        0 => this with { DrinkSize = product },
        1 when DrinkSize != EMPTY => this with { DrinkType = product },
        2 => this with { PopcornSize = product },
        3 when PopcornSize != EMPTY => this with { PopcornTopping = product },
        4 => this with { Extra = product },
        _ => this,
    };
}
