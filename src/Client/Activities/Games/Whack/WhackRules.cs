namespace Nuvra.Activities.Whack;

/// <summary>What counts, and who comes next: no picture, no clock.</summary>
public sealed class WhackRules(WhackConfig config, RandomSource random)
{
    private readonly List<WhackMoleType>[] m_bags = new List<WhackMoleType>[config.Waves.Length];
    private int m_hits;

    public int Score { get; private set; }
    public int Wave { get; private set; }
    public int Lives { get; private set; }

    /// <summary>Hits without a mistake.</summary>
    public int Multiplier { get; private set; }

    /// <summary>Seconds between two that pop up.</summary>
    public float Delay { get; private set; }

    public void Begin()
    {
        (Score, Wave, Multiplier, m_hits) = (0, 0, 0, 0);
        Lives = config.Settings.Lives;
        for (var i = 0; i < m_bags.Length; i++)
            m_bags[i] = Fill(config.Waves[i]);
        DrawDelay();
    }

    /// <summary>Who pops up next; null if this wave has nobody.</summary>
    public WhackMoleType? Draw() => m_bags[Wave] is { Count: > 0 } bag ? bag[random.Range(0, bag.Count)] : null;

    public void Hit(int score)
    {
        Score += score * ++Multiplier;
        var most = config.Waves[Wave].TotalMoles;
        if (++m_hits < most)
            return;
        m_hits = 0;
        if (Wave >= most || Wave >= config.Waves.Length - 1)
            return;
        Wave++;
        DrawDelay();
    }

    /// <summary>False if it was the last life.</summary>
    public bool LoseLife()
    {
        Multiplier = 0;
        return --Lives > 0;
    }

    private void DrawDelay() => Delay = random.Range(config.Waves[Wave].DelayMin, config.Waves[Wave].DelayMax);

    private List<WhackMoleType> Fill(WhackWave wave)
    {
        var bag = new List<WhackMoleType>();
        var weights = wave.TypeProbability;
        for (var i = 0; i < wave.TotalMoles; i++)
        {
            var left = random.Range(0f, weights.Sum());
            for (var kind = 0; kind < weights.Length; kind++)
                if ((left -= weights[kind]) < 0)
                {
                    bag.Add(config.MoleTypes[kind]);
                    break;
                }
        }
        return bag;
    }
}
