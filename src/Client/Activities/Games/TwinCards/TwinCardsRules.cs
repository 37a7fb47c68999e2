namespace Nuvra.Activities.TwinCards;

/// <summary>What hangs on the two cards, and what a tap is worth. The cards always have exactly one thing in common.</summary>
/// <param name="things">All that there are, at least eleven.</param>
public sealed class TwinCardsRules(IReadOnlyList<string> things, RandomSource random)
{
    public const int THINGS_ON_CARD = 5;

    public string Match { get; private set; } = "";
    public string[] Left { get; private set; } = [];
    public string[] Right { get; private set; } = [];
    public int Score { get; private set; }

    /// <summary>1 at the start and after a mistake; each right tap adds 1 before it counts.</summary>
    public int Multiplier { get; private set; } = 1;

    /// <summary>Begins a new game with two cards.</summary>
    public void Deal()
    {
        (Score, Multiplier) = (0, 1);
        var drawn = Draw(things, 2 * THINGS_ON_CARD + 1);
        (Left, Right, Match) = (drawn[..THINGS_ON_CARD], drawn[THINGS_ON_CARD..^1], drawn[^1]);
        Left[random.Range(0, THINGS_ON_CARD)] = Match;
        Right[random.Range(0, THINGS_ON_CARD)] = Match;
    }

    /// <summary>The right card goes to the left, and a new one comes.</summary>
    public void Next()
    {
        Left = Right;
        Match = Left[random.Range(0, THINGS_ON_CARD)];
        Right = Draw([Match, .. Draw([.. things.Except(Left)], THINGS_ON_CARD - 1)], THINGS_ON_CARD);
    }

    /// <returns>False for what only one of the cards has.</returns>
    public bool Tap(string thing)
    {
        var isMatch = thing == Match;
        Multiplier = isMatch ? Multiplier + 1 : 1;
        if (isMatch)
            Score += Multiplier;
        return isMatch;
    }

    /// <summary>Different ones, in any order.</summary>
    private string[] Draw(IReadOnlyList<string> from, int count)
    {
        var left = from.ToList();
        var drawn = new string[count];
        for (var i = 0; i < count; i++)
        {
            var place = random.Range(0, left.Count);
            drawn[i] = left[place];
            left.RemoveAt(place);
        }
        return drawn;
    }
}
