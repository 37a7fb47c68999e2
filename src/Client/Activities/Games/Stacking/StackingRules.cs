namespace Nuvra.Activities.Stacking;

/// <summary>What a drop is worth, and who moves in next.</summary>
public sealed class StackingRules(StackingConfig config)
{
    private float m_multiplierTimeEnd;

    /// <summary>Storeys that have landed.</summary>
    public int Floor { get; private set; }

    public int Multiplier { get; private set; } = 1;

    /// <summary>Seconds for which the multiplier stays.</summary>
    public float TimeLeft(float now) => Math.Max(0, m_multiplierTimeEnd - now);

    public void Step(float now)
    {
        if (Multiplier > 1 && now >= m_multiplierTimeEnd)
            Multiplier = 1;
    }

    /// <summary>A storey has landed, and the multiplier is what it brings.</summary>
    /// <param name="aside">How far it lies from the one below; null for the first one.</param>
    /// <param name="now">Seconds.</param>
    /// <returns>The drop was perfect.</returns>
    public bool Land(float? aside, float now)
    {
        var isPerfect = aside <= config.perfectOffest;
        if (isPerfect)
        {
            m_multiplierTimeEnd = now + config.multiplierTime;
            Multiplier++;
        }
        Floor++;
        return isPerfect;
    }

    /// <param name="draw">Gives a whole number from 0 to below another one.</param>
    public StackingConfig.BlockData Draw(Func<int, int> draw)
    {
        var candidates = config.blocks.Where(block => block.FirstGain <= Floor).ToArray();
        var sum = candidates.Sum(block => block.WeightAt(Floor));
        var rest = sum == 0 ? 0 : draw(sum);
        foreach (var block in candidates)
            if ((rest -= block.WeightAt(Floor)) <= 0)
                return block;
        return candidates[0];
    }
}
