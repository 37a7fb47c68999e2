namespace Nuvra.Activities.Breakout;

/// <summary>What chance and numbers decide, without a picture.</summary>
public static class BreakoutRules
{
    /// <summary>Which of several things a draw means.</summary>
    /// <param name="shares">Of each.</param>
    /// <param name="draw">0 to 1.</param>
    /// <param name="complete">The shares are meant to be all there is: what lies beyond them, by a hair, is the last one's.</param>
    /// <returns>Its index; -1 if the draw lies beyond all.</returns>
    public static int Pick(ReadOnlySpan<float> shares, float draw, bool complete = false)
    {
        var sum = 0f;
        for (var i = 0; i < shares.Length; i++)
            if (draw < (sum += shares[i]))
                return i;
        return complete ? shares.LastIndexOfAnyExcept(0) : -1;
    }

    /// <param name="level">How the numbers grow.</param>
    /// <param name="count">The count of the row; the first one has the level's starting number.</param>
    /// <param name="doubled">This row is a hard one.</param>
    public static int NumberOf(BreakoutLevel level, int count, out bool doubled)
    {
        doubled = level.LevelToDouble != 0 && count % level.LevelToDouble == 0;
        return count * level.IncreaseBrickNumber * (doubled ? 2 : 1);
    }

    /// <summary>Whether a pull of the player fires.</summary>
    /// <param name="pull">From where the finger is to where it went down.</param>
    /// <param name="horizon">Degrees above it that are too flat.</param>
    public static bool CanFire(System.Numerics.Vector2 pull, float horizon) =>
        pull != default && MathF.Acos(Math.Clamp(pull.Y / pull.Length(), -1, 1)) * 180 / MathF.PI <= 90 - horizon;
}
