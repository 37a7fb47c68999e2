namespace Nuvra.Activities.Tapper;

/// <summary>How far a play has come, and what the next tap is worth.</summary>
public sealed class TapperProgression(TapperGameData data)
{
    private float m_spawnTimer;
    private float m_spawnIntervalTimer;

    public int BombsClicked { get; private set; }
    public int Lives => data.Lives - BombsClicked;
    public float Score { get; private set; }

    /// <summary>Seconds of play.</summary>
    public float GameTimer { get; private set; }
    public float SpawnInterval { get; private set; } = data.InitialSpawnInterval;
    public int Multiplier { get; private set; } = 1;

    /// <summary>Taps towards the next one.</summary>
    public int MultiplierStep { get; private set; }

    public bool Over => BombsClicked >= data.Lives || GameTimer >= data.Time;

    /// <returns>What it brought.</returns>
    public float TapItem(float value)
    {
        if (++MultiplierStep >= data.ItemsPerMultiplier)
        {
            MultiplierStep = 0;
            Multiplier++;
        }
        Score += value * Multiplier;
        return value * Multiplier;
    }

    public void TapBomb()
    {
        ResetMultiplier();
        BombsClicked++;
    }

    public void ResetMultiplier() => (Multiplier, MultiplierStep) = (1, 0);

    /// <summary>Lets time pass; true when something is thrown.</summary>
    /// <param name="seconds">Of this frame.</param>
    /// <param name="flying">What is in the air already.</param>
    public bool Step(float seconds, int flying)
    {
        GameTimer += seconds;
        m_spawnTimer += seconds;
        m_spawnIntervalTimer += seconds;
        if (Over)
            return false;
        if (m_spawnIntervalTimer >= data.SpawnIntervalDecreaseInterval)
        {
            SpawnInterval -= data.SpawnIntervalStepDecrease;
            m_spawnIntervalTimer = 0;
        }
        if (m_spawnTimer <= SpawnInterval || flying >= data.MaximumItemsOnScreen)
            return false;
        m_spawnTimer = 0;
        return true;
    }

    /// <summary>Chooses one of those whose time has come, by their weights; -1 without any.</summary>
    /// <param name="entries">When each may come, and how often it does.</param>
    /// <param name="chance">From 0 to 1.</param>
    public int Draw(IReadOnlyList<(float time, float weight)> entries, float chance)
    {
        var (sum, first) = (0f, -1);
        for (var i = entries.Count - 1; i >= 0; i--)
            if (entries[i].time <= GameTimer)
                (sum, first) = (sum + entries[i].weight, i);
        var left = sum * chance;
        for (var i = Math.Max(first, 0); i < entries.Count; i++)
            if (entries[i].time <= GameTimer && (left -= entries[i].weight) <= 0)
                return i;
        return first;
    }
}
