using Nuvra.Activities.Bouncer;

namespace Nuvra.Client.Tests;

public class BouncerTests
{
    [Theory]
    [InlineData("kkk", 3, 3, false, false)]
    [InlineData("kkkkkk-", 0, 6, true, false)]
    [InlineData("kkkkkk-kk", 2, 6, false, false)]
    [InlineData("kkkkkk-kkk", 3, 6, false, true)]
    [InlineData("kkkkkk-kkkkkk", 6, 6, false, true)]
    [InlineData("kkkkkk-kkkkkkk", 7, 7, false, false)]
    public void The_best_round_stays_and_is_held_before_ones_eyes(string moves, int bounces, int best, bool isFirstKick, bool isNearRecord)
    {
        var score = new BouncerScore();
        score.BeginSession();
        foreach (var move in moves)
            if (move == '-')
                score.BeginRound();
            else
            {
                score.Add(1);
                score.Kick();
            }
        Assert.Equal((bounces, best, isFirstKick, isNearRecord), (score.Bounces, score.Best, score.IsFirstKick, score.IsNearRecord));
    }

    [Fact]
    public void A_record_is_told_once()
    {
        var score = new BouncerScore();
        score.BeginSession();
        Assert.DoesNotContain(true, Enumerable.Range(0, 8).Select(_ => score.Add(1)).ToList());
        score.BeginRound();
        Assert.Equal([6], Enumerable.Range(0, 9).Where(_ => score.Add(2)).Select(static i => i + 2));
    }

    [Theory]
    [InlineData("Bottom", true, BouncerGame.Contact.None)]
    [InlineData("Bottom", false, BouncerGame.Contact.Fall)]
    [InlineData("FlipperRight", false, BouncerGame.Contact.Bounce)]
    [InlineData("FlipperRight", true, BouncerGame.Contact.None)]
    [InlineData("Right", false, BouncerGame.Contact.PushLeft)]
    [InlineData("Left", false, BouncerGame.Contact.PushRight)]
    [InlineData("Top", true, BouncerGame.Contact.SlowDown)]
    public void What_the_ball_touches_counts_after_the_first_kick(string name, bool isFirstKick, BouncerGame.Contact expected) =>
        Assert.Equal(expected, BouncerGame.Judge(name, isFirstKick));
}
