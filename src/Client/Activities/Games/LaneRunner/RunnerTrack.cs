namespace Nuvra.Activities.LaneRunner;

/// <summary>Puts on the street what <see cref="RunnerTrack"/> asks for.</summary>
public interface IRunnerStreet
{
    /// <returns>How long it is; null when there is none left.</returns>
    int? PlaceObstacle(ObstacleType type, int lane, int distance);

    /// <returns>Whether there was one left.</returns>
    bool PlaceCoin(int lane, int distance);

    /// <inheritdoc cref="PlaceCoin"/>
    bool PlacePowerup(int lane, int distance);

    /// <summary>Whether one begins between two places of a lane, or of any lane.</summary>
    bool HasObstacle(int? lane, float from, float to);

    /// <summary>Whether something to collect lies there.</summary>
    bool HasPrize(int lane, float from, float to);
}

/// <summary>Decides what lies on the street, row after row, and how a run grows harder.</summary>
public sealed class RunnerTrack
{
    /// <summary>So many frames at least lie between two obstacles, however quick the run has become.</summary>
    private const float FRAMES_BETWEEN = 40;

    /// <summary>The first obstacle in the runner's way appears so far ahead, where it is small and pale: more than four seconds at the start.</summary>
    private const int FIRST_AHEAD = 36;

    /// <summary>Who has had one so near before him had to do something about it.</summary>
    private const int NEAR = 16;

    /// <summary>Nothing else lies so close before or behind it, in any lane: one can step aside.</summary>
    private const int ROOM = 6;

    private readonly RunnerParameters m_params;
    private readonly RandomSource m_random;
    private readonly IRunnerStreet m_street;

    /// <summary>Up to where each lane takes nothing more.</summary>
    private readonly int[] m_lanesNextAvailableDistance;
    private readonly int[] m_free;

    /// <summary>From here on something may be put into the runner's way.</summary>
    private float m_firstInWay;
    private Growing m_tall, m_threeLane, m_short, m_coin, m_speed;

    public RunnerTrack(RunnerParameters parameters, RandomSource random, IRunnerStreet street)
    {
        (m_params, m_random, m_street) = (parameters, random, street);
        m_lanesNextAvailableDistance = new int[parameters.NumberOfLanes];
        m_free = new int[parameters.NumberOfLanes];
        Restart();
    }

    /// <summary>Units a frame, without power-ups.</summary>
    public float Speed => m_speed.Value;

    /// <summary>Empties the street and makes it easy again.</summary>
    public void Restart()
    {
        Array.Clear(m_lanesNextAvailableDistance);
        m_firstInWay = m_params.FirstObstacleDistance > 0 ? m_params.FirstObstacleDistance : float.PositiveInfinity;
        m_tall = new(m_params.ProbabilityObstacleTall);
        m_threeLane = new(m_params.ProbabilityThreeLane);
        m_short = new(m_params.ProbabilityObstacleShort);
        m_coin = new(m_params.ProbabilityCoin);
        m_speed = new(m_params.SpeedStart);
    }

    /// <summary>One tile more was run.</summary>
    public void GrowHarder()
    {
        m_speed.Next(m_params.SpeedIncreaseInterval, m_speed.Value < m_params.MaximumLogicalSpeed ? m_params.SpeedStep : m_params.SpeedStepAfterThreshold);
        m_tall.Next(m_params.IntervalObstacleTall, m_params.StepIncreaseObstacleTall);
        m_threeLane.Next(m_params.IntervalThreeLane, m_params.StepIncreaseThreeLane);
        m_short.Next(m_params.IntervalObstacleShort, m_params.StepIncreaseObstacleShort);
        m_coin.Next(m_params.IntervalCoin, m_params.StepIncreaseCoins);
    }

    /// <summary>Lays out one row. One lane at least stays without a tall obstacle.</summary>
    public void GenerateTileAtDistance(int distance)
    {
        var count = 0;
        for (var lane = 0; lane < m_lanesNextAvailableDistance.Length; lane++)
            if (m_lanesNextAvailableDistance[lane] < distance)
                m_free[count++] = lane;
        if (count < 2)
            return;
        var placed = 0;
        for (var i = 0; i < count; i++)
        {
            var k = m_random.Range(i, count);
            (m_free[i], m_free[k]) = (m_free[k], m_free[i]);
            var lane = m_free[i];
            var kind = m_random.Range(0, 5);
            var chance = m_random.Range(0f, 1f);
            if (kind == 0 && chance <= m_tall.Value && placed < count - 1)
            {
                PlaceObstacle(ObstacleType.NonJumpable, lane, distance);
                placed++;
            }
            else if (kind == 1 && chance <= m_short.Value)
            {
                PlaceObstacle(ObstacleType.Jumpable, lane, distance);
                placed++;
            }
            else if (kind == 2 && chance <= m_params.ProbabilityPowerup && m_street.PlacePowerup(lane, distance))
                m_lanesNextAvailableDistance[lane] = distance + m_params.PowerupGap + 1;
            else if (kind == 3 && placed == 0 && chance <= m_threeLane.Value && m_lanesNextAvailableDistance.Max() <= distance)
            {
                PlaceObstacle(ObstacleType.TripleWidth, m_params.NumberOfLanes / 2, distance);
                placed = 3;
            }
            else if (kind == 4 && chance <= m_coin.Value && m_street.PlaceCoin(lane, distance))
                m_lanesNextAvailableDistance[lane] = distance + (int)m_params.CoinGap + 1;
        }
    }

    /// <summary>
    /// Chance may leave the runner's lane free for twenty seconds, and then nothing happens at all. So until something was in its way,
    /// a low obstacle comes into the lane where it runs.
    /// </summary>
    /// <param name="lane">Where the runner is now.</param>
    /// <param name="distance">How far along the street.</param>
    public void PlaceFirstInWay(int lane, float distance)
    {
        var place = (int)distance + FIRST_AHEAD;
        if (place < m_firstInWay)
            return;
        if (m_street.HasObstacle(lane, distance, distance + NEAR))
            m_firstInWay = float.PositiveInfinity;
        else if (!m_street.HasObstacle(lane, distance, place + Gap(m_params.ObstacleGap)) && !m_street.HasObstacle(null, place - ROOM, place + ROOM)
            && !m_street.HasPrize(lane, place - 2, place + 2))
            m_street.PlaceObstacle(ObstacleType.Jumpable, lane, place);
    }

    private void PlaceObstacle(ObstacleType type, int lane, int distance)
    {
        if (m_lanesNextAvailableDistance[lane] >= distance || m_street.PlaceObstacle(type, lane, distance) is not { } length)
            return;
        if (type == ObstacleType.TripleWidth)
            Array.Fill(m_lanesNextAvailableDistance, distance + length + Gap(m_params.ThreeLaneGap));
        else
            m_lanesNextAvailableDistance[lane] = distance + length + Gap(m_params.ObstacleGap);
    }

    /// <summary>What a lane stays free of: very quick figures need more room than designers gave them, or nobody gets through.</summary>
    private int Gap(float tiles) => (int)Math.Max(tiles, Speed * FRAMES_BETWEEN);

    /// <summary>A value that takes a step each time when more tiles than its interval were run.</summary>
    private struct Growing(float start)
    {
        private int m_tiles;

        public float Value { get; private set; } = start;

        public void Next(float interval, float step)
        {
            if (++m_tiles <= interval)
                return;
            Value += step;
            m_tiles = 0;
        }
    }
}
