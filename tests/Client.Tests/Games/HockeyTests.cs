/*
 * Checks the hockey game's score, the computer player's decisions, the pull of the mallet and the
 * clock, with plain values in place of a running game. For the decisions, Mind brings a
 * HockeyDecisions into a named state, View turns short strings into what it sees, and Tell turns
 * its answer back into a string to compare. The random number is fixed by the test, so whether the
 * computer strikes is settled beforehand.
 */
using System.Numerics;
using Nuvra.Activities.DevadHockey;

namespace Nuvra.Client.Tests;

public class HockeyTests
{
    /// <summary>p: the player's goal, c: the computer's, o: the player's own.</summary>
    [Theory]
    [InlineData("ppppp", 15, 0, 5, 0)]
    [InlineData("pppppp", 20, 0, 5, 0)]
    [InlineData("pppcp", 7, 1, 1, 0)]
    [InlineData("ccp", 1, 3, 1, 0)]
    [InlineData("o", 0, 0, 0, 0)]
    [InlineData("ppop", 5, 0, 3, 0)]
    [InlineData("cco", 0, 3, 0, 2)]
    public void Goals_in_a_row_count_more_each_time(string goals, int right, int left, int rightStreak, int leftStreak)
    {
        // Goals in a row count 1, 2, 3, 4, 5 and then 5 each, so five give 15 and six give 20. A
        // goal of the other side starts the row again. An own goal takes one point from the
        // player, not below zero, and leaves both streaks alone: "ppop" runs 1, 3, 2, 5.
        var score = new HockeyScore();
        foreach (var goal in goals)
        {
            // True for an own goal too: it is scored for the computer, and only this flag, set
            // before the call, tells it from a real one.
            score.playerCollidedLast = goal != 'c';
            if (goal == 'p')
                score.ScoreForPlayer();
            else
                score.ScoreForComputer();
            Assert.Equal(goal == 'p' ? HockeyScore.BoardState.LeftGoal : HockeyScore.BoardState.RightGoal, score.next);
        }
        Assert.Equal((right, left, rightStreak, leftStreak), (score.right, score.left, score.rightStreak, score.leftStreak));
    }

    private const string Nothing = "-";

    /// <summary>The mallet starts at -110, 0. A move is written "go x y" or "push x y".</summary>
    [Theory]
    [InlineData("waits at home while the puck leaves", "Idle", "0 0 50", "-105 0", "go 0 0", "Idle")]
    [InlineData("walks home while the puck leaves", "Idle", "0 0 50", "-80 0", "go -140 0", "Idle")]
    [InlineData("sees the puck come", "Idle", "0 0 -50", "-110 0", Nothing, "Defending")]
    [InlineData("follows it up and down only", "Defending", "-60 50 -50", "-110 0", "go 0 98.99", "Defending")]
    [InlineData("lets a far one come", "Defending", "100 50 -50", "-110 0", Nothing, "Defending")]
    [InlineData("follows once more when it turns", "Defending", "-60 50 50", "-110 0", "go 0 98.99", "Idle")]
    [InlineData("strikes again in its half", "Attacking", "-60 10 -50", "-110 0", "push 4000 800", "Attacking")]
    [InlineData("gives up what has left", "Attacking", "60 10 50", "-110 0", Nothing, "Idle")]
    [InlineData("waits for its serve to arrive", "Starting", "-60 0 0", "-110 0", Nothing, "Starting")]
    [InlineData("rests between goals", "Disabled", "-60 0 -50", "-110 0", Nothing, "Disabled")]
    public void The_raccoon(string what, string state, string puck, string mallet, string move, string next)
    {
        // Following aims at the puck with speed 140 and then drops the sideways part: from -110 0
        // to -60 50 is a diagonal, so 140 / √2 = 98.99 remains upwards. A push is the way to the
        // puck times the force: (50, 10) * 80 = 4000 800. Home counts as reached within 20, so
        // -105 stands still and -80 walks.
        var mind = Mind(state);
        // The tuple is filled from left to right, so the state is read after Step has changed it.
        // The description is compared with itself only to name the case in a failure.
        Assert.Equal((what, move, next), (what, Tell(mind.Step(View(puck, mallet))), mind.state.ToString()));
    }

    [Theory]
    [InlineData("Idle", "-60 0 -50", "push 4000 0", "Attacking")]
    [InlineData("Defending", "-60 0 -50", "push 4000 0", "Attacking")]
    [InlineData("Defending", "-140 0 -50", Nothing, "Defending")]
    [InlineData("Starting", "-60 0 -50", Nothing, "Starting")]
    [InlineData("Disabled", "-60 0 -50", Nothing, "Disabled")]
    public void It_strikes_at_what_comes_near_on_the_right(string state, string puck, string move, string next)
    {
        var mind = Mind(state);
        Assert.Equal((move, next), (Tell(mind.Notice(View(puck, "-110 0"))), mind.state.ToString()));
        // The same view with a draw of 0.9, above the attackChance of 0.8, must give no move and
        // leave the state as it was.
        mind = Mind(state, chance: 0.9f);
        Assert.Equal((Nothing, state), (Tell(mind.Notice(View(puck, "-110 0"))), mind.state.ToString()));
    }

    [Fact]
    public void A_serve_ends_at_the_puck()
    {
        var mind = Mind("Starting");
        Assert.Equal("push 4000 0", Tell(Mind("Idle", chance: 0.5f).Serve(View("-60 0 0", "-110 0"))));
        // The first touch only ends the serve and goes to Idle. The second one, now from Idle,
        // pushes: 20 to the puck times 80 is 1600.
        mind.Touch(View("-60 0 0", "-80 0"));
        Assert.Equal(HockeyDecisions.State.Idle, mind.state);
        Assert.Equal("push 1600 0", Tell(mind.Touch(View("-60 0 0", "-80 0"))));
    }

    /// <summary>Whatever the frame rate, the mallet comes nearer to the hand with each frame and never shoots past it.</summary>
    [Theory]
    [InlineData(1 / 144f, 0.05f)]
    [InlineData(1 / 60f, 0.5f)]
    [InlineData(1 / 20f, 0.9f)]
    public void The_mallet_follows_the_hand(float frame, float least) => Assert.InRange(HockeyUserInput.Pull(frame) * frame, least, 1.0001f);

    [Theory]
    [InlineData(90, "01:30")]
    [InlineData(65, "01:05")]
    [InlineData(0, "00:00")]
    public void The_clock_shows_minutes_and_seconds(int seconds, string text) => Assert.Equal(text, HockeyTimer.Format(seconds));

    /// <summary>In a state that it has come to by itself; it draws always the same number.</summary>
    private static HockeyDecisions Mind(string state, float chance = 0.5f)
    {
        // The lambda reads this variable at each call, not its value now. It stays 0 while the
        // state is built, below attackChance, so that the Notice for "Attacking" surely strikes.
        var drawn = 0f;
        var mind = new HockeyDecisions(() => drawn) { start = new Vector2(-110, 0), speed = 140, force = 80, trackDistance = 160, distanceFromStart = 20, attackChance = 0.8f };
        // "Disabled" needs no case, since it is the state of a new HockeyDecisions. A misspelt
        // name would end up there as well.
        switch (state)
        {
            case "Idle":
                mind.Wait();
                break;
            case "Starting":
                mind.Serve(View("-60 0 0", "-110 0"));
                break;
            case "Defending":
                mind.Wait();
                mind.Step(View("0 0 -50", "-110 0"));
                break;
            case "Attacking":
                mind.Wait();
                mind.Notice(View("-60 0 -50", "-110 0"));
                break;
        }
        // From here on the mind draws the number that the test asked for.
        drawn = chance;
        return mind;
    }

    /// <param name="puck">Its place, and its speed to the right.</param>
    private static HockeyView View(string puck, string mallet)
    {
        // The puck has three numbers and the mallet two. The puck's speed up or down is always 0,
        // and the computer's half is where x is below 0; the middle line itself does not belong to
        // it.
        var (at, home) = (Numbers(puck), Numbers(mallet));
        return new HockeyView(new Vector2(at[0], at[1]), new Vector2(at[2], 0), new Vector2(home[0], home[1]), at[0] < 0);
    }

    private static float[] Numbers(string text) => [.. text.Split(' ').Select(static word => float.Parse(word, System.Globalization.CultureInfo.InvariantCulture))];

    /// <summary>
    /// A velocity of zero is an order to stand still and gives "go 0 0", while no velocity and no
    /// push gives "-". Adding 0 turns a negative zero into a plain one, which would otherwise be
    /// written as "-0".
    /// </summary>
    private static string Tell(HockeyMove move) =>
        move.Velocity is { } go ? FormattableString.Invariant($"go {MathF.Round(go.X, 2) + 0} {MathF.Round(go.Y, 2) + 0}")
        : move.Push != default ? FormattableString.Invariant($"push {MathF.Round(move.Push.X)} {MathF.Round(move.Push.Y)}") : Nothing;
}
