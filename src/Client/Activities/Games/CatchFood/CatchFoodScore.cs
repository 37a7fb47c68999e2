namespace Nuvra.Activities.CatchFood;

/// <summary>Points, strikes, and how many fruits there were in a row.</summary>
public sealed class CatchFoodScore(int itemsForCombo, float scorePerItem)
{
    public const int MAX_STRIKE_COUNT = 3;
    public const int MAX_COMBO_LEVEL = 4;

    public int strikeCount { get; private set; }

    /// <summary>From 0; each fruit counts once more for each level.</summary>
    public int comboLevel { get; private set; }
    public float sessionScore { get; private set; }

    /// <summary>Fruits since the last level.</summary>
    public int comboItems { get; private set; }

    /// <summary>1 when the next fruit raises the level.</summary>
    public float comboProgress => itemsForCombo > 1 ? comboItems / (itemsForCombo - 1f) : 1;

    /// <summary>Strikes stay until then.</summary>
    public void Begin() => strikeCount = 0;

    public void Clear()
    {
        BreakCombo();
        sessionScore = 0;
    }

    /// <summary>A fruit; true if it has raised the level.</summary>
    public bool Catch()
    {
        comboItems++;
        var rises = comboItems >= itemsForCombo && comboLevel < MAX_COMBO_LEVEL;
        if (rises)
        {
            comboItems = 0;
            comboLevel++;
        }
        sessionScore += scorePerItem * (comboLevel + 1);
        return rises;
    }

    /// <summary>Something that was no fruit.</summary>
    public void Strike()
    {
        BreakCombo();
        strikeCount++;
    }

    public void BreakCombo() => comboItems = comboLevel = 0;
}
