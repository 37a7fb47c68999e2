namespace Nuvra.Activities.CatchFood;

/// <summary>Where lanes are, and what falls in them when.</summary>
public sealed class CatchFoodLanes(CatchFoodConfig config, CatchFoodDifficulty difficulty)
{
    private struct LaneStatus
    {
        /// <summary>When something last fell there.</summary>
        public float lastSpawn;

        /// <summary>It was no fruit.</summary>
        public bool badItem;
    }

    private readonly LaneStatus[] m_laneStatus = new LaneStatus[config.laneCount];
    private float m_nextSpawnTimestamp;
    private float m_lastGoodItemTimestamp;

    /// <summary>The right one of two.</summary>
    public int Middle => config.laneCount / 2;

    public float GetCenter(int lane) => (lane - (config.laneCount - 1) * 0.5f) * config.laneOffset + config.originOffset;

    /// <summary>The lane whose middle is nearest. Between two it is the right one.</summary>
    public int Find(float x) => Clamp((int)MathF.Floor((x - GetCenter(0)) / config.laneOffset + 0.5f));

    public int Clamp(int lane) => Math.Clamp(lane, 0, config.laneCount - 1);

    public void Restart()
    {
        Array.Fill(m_laneStatus, new LaneStatus { lastSpawn = float.MinValue });
        m_nextSpawnTimestamp = m_lastGoodItemTimestamp = 0;
    }

    /// <summary>Once a frame: does something begin to fall?</summary>
    /// <param name="now">Seconds since the game has begun.</param>
    /// <param name="inTheAir">How many things fall already.</param>
    /// <param name="bad">It is no fruit.</param>
    public bool TrySpawn(float now, int inTheAir, RandomSource random, out int lane, out bool bad)
    {
        var t = difficulty.At(now);
        lane = -1;
        bad = false;
        if (now < m_nextSpawnTimestamp && inTheAir >= difficulty.minItemCount.GetValueRounded(t))
            return false;
        bad = random.Range(0f, 1f) <= difficulty.badItemProbability.GetValue(t);
        if (!bad && now - m_lastGoodItemTimestamp < difficulty.minGoodItemInterval.GetValue(t))
            return false;
        lane = ChooseLane(bad, now - difficulty.minLaneInterval.GetValue(t), random);
        if (lane < 0)
            return false;
        m_laneStatus[lane] = new LaneStatus { lastSpawn = now, badItem = bad };
        m_nextSpawnTimestamp = now + random.Range(difficulty.minSpawnInterval.GetValue(t), difficulty.maxSpawnInterval.GetValue(t));
        if (!bad)
            m_lastGoodItemTimestamp = now;
        return true;
    }

    /// <summary>One of the free lanes; -1 if there is none, or if no fruit could be caught between all that is none.</summary>
    private int ChooseLane(bool bad, float latest, RandomSource random)
    {
        var (free, spoilt) = (0, 0);
        foreach (var status in m_laneStatus)
            if (status.lastSpawn <= latest)
            {
                free++;
                spoilt += status.badItem ? 1 : 0;
            }
        if (free == 0 || bad && spoilt >= config.laneCount - 1)
            return -1;
        var chosen = random.Range(0, free);
        for (var lane = 0; ; lane++)
            if (m_laneStatus[lane].lastSpawn <= latest && chosen-- == 0)
                return lane;
    }
}
