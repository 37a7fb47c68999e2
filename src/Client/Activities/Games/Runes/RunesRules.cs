namespace Nuvra.Activities.Runes;

/// <summary>What is painted on the stones of each level, and what pairs are worth.</summary>
public sealed class RunesRules(RunesConfig config, RandomSource random)
{
    /// <summary>A level with fewer colours takes the first of these.</summary>
    private static readonly RunesType.FamilyType[] s_allFamilies = [RunesType.FamilyType.Blue, RunesType.FamilyType.Green, RunesType.FamilyType.Red, RunesType.FamilyType.Yellow];

    public int Level { get; private set; }
    public int Score { get; private set; }

    /// <summary>Pairs found in this level.</summary>
    public int MatchesFound { get; private set; }

    /// <summary>Seconds left in which the next pair is worth more.</summary>
    public float BonusCountdown { get; private set; }

    /// <summary>It counts: between two levels it waits.</summary>
    public bool BonusRunning { get; private set; }

    public RunesLevel Layout => config.Levels[Level];
    public bool IsSolved => MatchesFound == Layout.NumberOfPairs;

    public void Restart()
    {
        (Level, Score, MatchesFound) = (0, 0, 0);
        StopBonus();
    }

    /// <summary>A picture for each pair, in any order.</summary>
    public RunesType[] ChooseTypes()
    {
        var all = s_allFamilies.Take(Layout.FamiliesToUse)
            .SelectMany(family => Enumerable.Range(Layout.DifficultyMinimum, Layout.DifficultyMaximum - Layout.DifficultyMinimum + 1).Select(difficulty => new RunesType(family, difficulty)));
        return [.. Shuffle(all).Take(Layout.NumberOfPairs)];
    }

    public RunesType[] Shuffle(IEnumerable<RunesType> types) => [.. types.OrderBy(_ => random.Range(0f, 1f))];

    /// <summary>Two stones are turned up.</summary>
    public bool CheckMatch(RunesType first, RunesType second)
    {
        if (first != second)
        {
            Score = Math.Max(0, Score - config.Settings.penaltyPoint);
            StopBonus();
            return false;
        }
        Score += BonusRunning ? config.Settings.bonusPoint : config.Settings.matchPoint;
        MatchesFound++;
        if (!IsSolved)
            (BonusRunning, BonusCountdown) = (true, config.Settings.bonusTime);
        return true;
    }

    /// <summary>After the last level it comes again.</summary>
    public void AdvanceLevel()
    {
        Level = Math.Min(Level + 1, config.Levels.Length - 1);
        MatchesFound = 0;
        BonusRunning = false;
    }

    /// <summary>One looks for pairs again, with what is left of the bonus.</summary>
    public void Continue() => BonusRunning = BonusCountdown > 0;

    public void Pass(float seconds)
    {
        if (BonusRunning && (BonusCountdown -= seconds) <= 0)
            StopBonus();
    }

    private void StopBonus() => (BonusRunning, BonusCountdown) = (false, 0);
}
