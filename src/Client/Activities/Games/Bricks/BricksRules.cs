using System.Numerics;

namespace Nuvra.Activities.Bricks;

/// <summary>How the town grows, and where a ball goes.</summary>
public static class BricksRules
{
    /// <summary>How many hits a new house needs.</summary>
    /// <param name="chances">Shares of 1, 2, … hits.</param>
    /// <param name="deltas">What each level adds to them.</param>
    /// <param name="draw">0 to 1; what lies beyond all shares is the last one's.</param>
    public static int DrawHits(ReadOnlySpan<float> chances, ReadOnlySpan<float> deltas, int level, float draw)
    {
        var (sum, last) = (0f, 1);
        for (var i = 0; i < chances.Length; i++)
        {
            var share = chances[i] + deltas[i] * level;
            sum += share;
            // Of a kind that is used up nothing is drawn. What it lacks is missing from the next one, not from the toughest.
            if (share <= 0)
                continue;
            if (draw <= sum)
                return i + 1;
            last = i + 1;
        }
        return last;
    }

    /// <summary>Whether the level rises with this number of rows that have gone.</summary>
    public static bool Rises(int rows, float rowsToDelta) => rowsToDelta > 0 && rows % rowsToDelta == 0;

    /// <summary>Where a ball leaves to: always upwards, and straight up if there is no other way.</summary>
    public static Vector2 LaunchWay(Vector2 way) => way.Length() < 1e-4f ? Vector2.UnitY : Vector2.Normalize(way with { Y = MathF.Abs(way.Y) });
}
