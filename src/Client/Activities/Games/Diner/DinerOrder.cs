namespace Nuvra.Activities.Diner;

/// <summary>What a guest wants, as the names of its pieces from the bottom up.</summary>
public static class DinerOrder
{
    /// <param name="unlocked">What there is; the first one is the bottom piece, which may also come in between.</param>
    /// <param name="min">Least and most pieces between bottom and top.</param>
    public static void Draw(List<string> order, IReadOnlyList<string> unlocked, string top, int min, int max, RandomSource random)
    {
        order.Clear();
        order.Add(unlocked[0]);
        var count = random.Range(min, max + 1);
        var last = 0;
        for (var i = 1; i <= count; i++)
        {
            // Never two bottom pieces on each other, nor one right below the top.
            last = random.Range(last == 0 || i == count ? 1 : 0, unlocked.Count);
            order.Add(unlocked[last]);
        }
        order.Add(top);
    }

    /// <summary>Whether a piece of the order lies elsewhere or not at all; all do as soon as there are too many or too few.</summary>
    public static bool IsWrong(IReadOnlyList<string> order, IReadOnlyList<string> tray, int piece) => tray.Count != order.Count || tray[piece] != order[piece];
}
