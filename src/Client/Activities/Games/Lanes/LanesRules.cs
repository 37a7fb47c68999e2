namespace Nuvra.Activities.Lanes;

/// <summary>Points, lives, and how levels grow.</summary>
public sealed class LanesRules(LanesConfig config)
{
    private const int LIVES = 3;
    private const float STEPS_A_SECOND = 50;

    private readonly LanesSettings m_settings = config.Settings;
    private float m_multiTimer;

    /// <summary>From 0.</summary>
    public int Level { get; set; }
    public int Score { get; private set; }
    public int Lives { get; private set; } = LIVES;
    public int Multiplier { get; private set; } = 1;
    public bool IsMultiplied { get; private set; }

    /// <summary>Seconds.</summary>
    public float LevelTime => Level < config.Levels.Length ? config.Levels[Level].time : config.Levels[^1].time + m_settings.MaxLevelTimeDelta * Level;

    /// <summary>Units in a physics step.</summary>
    public float Speed => Level < config.Levels.Length ? config.Levels[Level].speed : config.Levels[^1].speed + m_settings.MaxLevelSpeedDelta * Level;

    /// <summary>Seconds between two chunks: never so few that they would lie on one another.</summary>
    public float SpawnDelay => Math.Max(m_settings.StartingSpawnDelay - m_settings.DelayDeltaPerLevel * Level, LongestChunk * LanesObject.ROW / (STEPS_A_SECOND * Speed));

    private int LongestChunk { get; } = config.Chunks.SelectMany(static chunk => chunk.Tiles).Select(static tile => tile.Row + 1).DefaultIfEmpty().Max();

    public void AddScore()
    {
        Score += m_settings.Point * Multiplier;
        if (Score < m_settings.MultiPointsStart + m_settings.MultiPointsDelta * Level)
            return;
        IsMultiplied = true;
        m_multiTimer = 0;
        Multiplier = Math.Min(Multiplier + m_settings.MultiValueDelta, m_settings.MultiMax);
    }

    /// <returns>The last good tap is too long ago for the next one to count more.</returns>
    public bool IsMultiOver(float seconds) => IsMultiplied && (m_multiTimer += seconds) >= m_settings.MultiActiveTime;

    public void StopMulti()
    {
        IsMultiplied = false;
        Multiplier = 1;
        m_multiTimer = 0;
    }

    public void LoseLife() => Lives--;
}
