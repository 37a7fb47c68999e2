using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>How hard the rounds are, which garments are right, and what that brings.</summary>
public sealed class MemoryGameRules(MemoryGameConfig config)
{
    /// <summary>More do not fit on a shelf.</summary>
    private const int MOST_ITEMS = 6;

    private int m_roundsSinceLastMemorizationProgression;
    private int m_roundsSinceLastGuessTimeProgression;

    /// <summary>Wrong garments so far.</summary>
    public int strikes { get; private set; }

    /// <summary>Choices of each kind of garment.</summary>
    public int numberOfItemsPerCategory { get; private set; } = config.initialItemsPerCategory;

    /// <summary>Seconds for an answer.</summary>
    public float countDownLength { get; private set; } = config.initialSecondsToAnswer;

    /// <summary>From where it is counted down while one looks.</summary>
    public int memorizingTime { get; private set; } = config.InitialAvatarMemorizationSeconds;

    public bool lost => strikes >= config.wrongAnswerLimit;

    /// <summary>Head, top, trousers and shoes: which of them both wear alike.</summary>
    /// <param name="one">What somebody wears in a slot.</param>
    /// <param name="other">The same of the other one.</param>
    public static bool[] Compare(Func<Slot, string> one, Func<Slot, string> other)
    {
        return [IsSame(Slot.Hat) && IsSame(Slot.Hair), IsSame(Slot.TopBody), IsSame(Slot.LowerBody), IsSame(Slot.Shoes)];

        bool IsSame(Slot slot) => one(slot) == other(slot);
    }

    /// <summary>Counts what is wrong.</summary>
    /// <returns>The points for the rest.</returns>
    public int Judge(bool[] results, int multiplier)
    {
        var right = results.Count(static result => result);
        strikes = Math.Min(strikes + results.Length - right, config.wrongAnswerLimit);
        return right == results.Length ? right * multiplier : right;
    }

    /// <summary>Makes the next round harder.</summary>
    public void Progress()
    {
        numberOfItemsPerCategory = Math.Clamp(numberOfItemsPerCategory + 1, 0, MOST_ITEMS);
        if (++m_roundsSinceLastGuessTimeProgression >= config.roundsIntervalToReduceSeconds)
        {
            countDownLength = Math.Clamp(countDownLength - config.secondsToReduceEachRound, config.minimumSecondsToAnswer, config.initialSecondsToAnswer);
            m_roundsSinceLastGuessTimeProgression = 0;
        }
        if (++m_roundsSinceLastMemorizationProgression < config.RoundsIntervalToReduceMemorizationTime)
            return;
        memorizingTime = Math.Clamp(memorizingTime - config.MemorizingSecondsToReduceEachRound, config.MinimumSecondsToMemorize, config.InitialAvatarMemorizationSeconds);
        m_roundsSinceLastMemorizationProgression = 0;
    }
}
