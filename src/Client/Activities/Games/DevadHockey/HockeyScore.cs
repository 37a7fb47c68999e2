namespace Nuvra.Activities.DevadHockey;

/// <summary>Counts goals. Each one in a row is worth one point more than the one before, up to five. The player's side is the right one.</summary>
public sealed class HockeyScore
{
    /// <summary>Where the puck goes next: to the middle, or to who has to serve.</summary>
    public enum BoardState
    {
        CenterPuck = 0,
        RightGoal = 1,
        LeftGoal = 2,
    }

    private const int MOST_FOR_A_GOAL = 5;

    public BoardState next { get; private set; }
    public int right { get; private set; }
    public int left { get; private set; }
    public int rightStreak { get; private set; }
    public int leftStreak { get; private set; }

    /// <summary>The last mallet that touched the puck was the player's.</summary>
    public bool playerCollidedLast { get; set; }

    /// <summary>All that the player has shot, whatever they counted.</summary>
    public int playerGoals { get; private set; }

    public void Reset()
    {
        next = BoardState.CenterPuck;
        right = left = rightStreak = leftStreak = playerGoals = 0;
        playerCollidedLast = false;
    }

    /// <summary>The puck is in the computer's goal.</summary>
    public void ScoreForPlayer()
    {
        next = BoardState.LeftGoal;
        leftStreak = 0;
        playerGoals++;
        right += rightStreak = Math.Min(rightStreak + 1, MOST_FOR_A_GOAL);
    }

    /// <summary>The puck is in the player's goal. Who shot it there alone loses a point, and both streaks go on.</summary>
    public void ScoreForComputer()
    {
        next = BoardState.RightGoal;
        if (playerCollidedLast)
        {
            right = Math.Max(0, right - 1);
            return;
        }
        rightStreak = 0;
        left += leftStreak = Math.Min(leftStreak + 1, MOST_FOR_A_GOAL);
    }
}
