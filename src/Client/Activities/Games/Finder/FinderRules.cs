using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>One row of the list: a kind of thing that somebody misses.</summary>
public sealed class FinderObjectiveItem(string spriteName, string itemName)
{
    public string spriteName { get; } = spriteName;
    public string itemName { get; } = itemName;

    /// <summary>Those that were chosen. Another one of the same kind will do as well.</summary>
    public List<FinderItem> list { get; } = [];

    /// <summary>Its place in the list.</summary>
    public int row { get; set; }

    /// <summary>How many are still to be found.</summary>
    public int totalObjectives { get; set; }
}

/// <summary>The numbers of a beach. Each further one is a little harder.</summary>
public sealed class FinderTuning(FinderSettings settings)
{
    public int numItems { get; private set; } = settings.numItems;
    public int numObjectives { get; private set; } = settings.numObjectives;
    public int scorePerItem { get; private set; } = settings.scorePerItem;
    public int timeBonusPerItem { get; private set; } = settings.timeBonusPerItem;
    public int mistakeScore { get; private set; } = settings.mistakeScore;
    public int mistakeAmount { get; private set; } = settings.mistakeAmount;
    public int hintDuration { get; private set; } = settings.hintDuration;
    public int hintSize { get; private set; } = settings.hintSize;
    public int hintPrice { get; } = settings.hintPrice;
    public float chanceOfDouble { get; private set; } = settings.chanceOfDouble;

    /// <summary>Seconds for a beach on which all is found.</summary>
    public int timeBonus => Math.Max(0, numObjectives * timeBonusPerItem);

    /// <summary>Things in a row of the grid, which is about as wide as it is high.</summary>
    public int itemsPerLine => (int)MathF.Round(MathF.Sqrt(numItems + numItems % 2));

    public void Advance()
    {
        numItems += (int)settings.itemDelta;
        numObjectives += (int)settings.objectiveDelta;
        scorePerItem += (int)settings.scoreDelta;
        timeBonusPerItem += (int)settings.timeBonusDelta;
        mistakeScore += (int)settings.mistakeScoreDelta;
        mistakeAmount += (int)settings.mistakeAmountDelta;
        hintDuration += (int)settings.hintDurationDelta;
        hintSize += (int)settings.hintSizeDelta;
        chanceOfDouble += settings.doubleDelta;
    }
}

/// <summary>Finds places at which things cover each other a little, but never so much that searching becomes guessing.</summary>
public sealed class FinderLayout
{
    /// <summary>Share of a thing that may be hidden.</summary>
    public const float MOST_COVERED = 1 / 3f;

    private const int TRIES = 24;

    private readonly List<(Rect Box, float Covered)> m_boxes = [];

    public void Clear() => m_boxes.Clear();

    /// <summary>Tries places until nothing below is hidden too much, or takes the best of them.</summary>
    /// <param name="next">Puts the thing somewhere else, and says where it is.</param>
    /// <param name="putBack">Puts it to a place that was tried before.</param>
    public void Place(Func<(Vector2 Place, Rect Box)> next, Action<Vector2> putBack)
    {
        var best = next();
        var least = FindWorst(best.Box);
        for (var i = 1; i < TRIES && least > MOST_COVERED; i++)
        {
            var other = next();
            var worst = FindWorst(other.Box);
            if (worst < least)
                (best, least) = (other, worst);
        }
        putBack(best.Place);
        for (var i = 0; i < m_boxes.Count; i++)
            m_boxes[i] = m_boxes[i] with { Covered = m_boxes[i].Covered + ShareCovered(m_boxes[i].Box, best.Box) };
        m_boxes.Add((best.Box, 0));
    }

    /// <summary>How much would be hidden of what suffers most.</summary>
    private float FindWorst(Rect box)
    {
        var worst = 0f;
        foreach (var (below, covered) in m_boxes)
            if (ShareCovered(below, box) is > 0 and var share)
                worst = Math.Max(worst, covered + share);
        return worst;
    }

    private static float ShareCovered(Rect below, Rect box) => below.Intersect(box) is var both ? both.Width * both.Height / (below.Width * below.Height) : 0;
}
