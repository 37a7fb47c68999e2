using System.Globalization;
using Nuvra.Activities.Diner;

namespace Nuvra.Activities.Cinema;

/// <summary>
/// What is sold. All names begin with what it is, and each but the extras' has its number from 1 behind the first "_":
/// "DrinkSize_2".
/// </summary>
public sealed class CinemaSettings : CounterSettings
{
    /// <summary>How large cups and boxes of the sizes 1 to 3 show.</summary>
    public float[] DrinkSpriteSizes { get; set; } = [0, 0, 0];
    public float[] PopcornSpriteSizes { get; set; } = [0, 0, 0];

    // As they are unlocked.
    public string[] DrinkSizes { get; set; } = [];
    public string[] DrinkTypes { get; set; } = [];
    public string[] PopcornSizes { get; set; } = [];
    public string[] PopcornToppings { get; set; } = [];
    public string[] Extras { get; set; } = [];

    /// <summary>By the slots of an order.</summary>
    public string[][] Products => [DrinkSizes, DrinkTypes, PopcornSizes, PopcornToppings, Extras];

    public float SizeOf(string product) =>
        product.Contains(CinemaOrder.SLOTS[0]) ? DrinkSpriteSizes[NumberOf(product) - 1]
        : product.Contains(CinemaOrder.SLOTS[2]) ? PopcornSpriteSizes[NumberOf(product) - 1] : 1;

    /// <summary>0 for a name without one.</summary>
    public static int NumberOf(string product) =>
        product.Split('_') is [_, var number, ..] && int.TryParse(number, CultureInfo.InvariantCulture, out var value) ? value : 0;
}

public sealed class CinemaLevel : CounterLevel
{
    // How many of each are unlocked; of what has none, nobody orders any.
    public int drinkSizes { get; set; }
    public int drinkTypes { get; set; }
    public int popcornSizes { get; set; }
    public int popcornToppings { get; set; }
    public int extras { get; set; }

    /// <summary>By the slots of an order.</summary>
    public int[] Unlocked => [drinkSizes, drinkTypes, popcornSizes, popcornToppings, extras];
}

public sealed class CinemaConfig : CounterConfig
{
    public CinemaSettings Settings { get; set; } = new();
    public CinemaLevel[] Levels { get; set; } = [];

    public override CounterSettings Common => Settings;
    public override IReadOnlyList<CounterLevel> AllLevels => Levels;

    protected override IEnumerable<string> FindFaults(int level)
    {
        var unlocked = Levels[level].Unlocked;
        if (unlocked.Sum() == 0)
            yield return "nothing is unlocked";
        if (unlocked[1] > 0 && unlocked[0] == 0 || unlocked[3] > 0 && unlocked[2] == 0)
            yield return "a drink needs a cup, and a topping a box";
        for (var slot = 0; slot < unlocked.Length; slot++)
        {
            var products = Settings.Products[slot];
            if (unlocked[slot] > products.Length)
                yield return $"{unlocked[slot]} are unlocked of {products.Length} {CinemaOrder.SLOTS[slot]}";
            foreach (var product in products)
                if (!product.Contains(CinemaOrder.SLOTS[slot]) || slot < 4 && NumberIsWrong(slot, product))
                    yield return $"'{product}' is no {CinemaOrder.SLOTS[slot]}";
        }
    }

    /// <summary>There are three sizes.</summary>
    private static bool NumberIsWrong(int slot, string product) => CinemaSettings.NumberOf(product) is var number && (number < 1 || slot is 0 or 2 && number > 3);
}
