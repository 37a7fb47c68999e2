using System.Numerics;
using Nuvra.Activities.MatchThree;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class MatchThreeTests
{
    [Fact]
    public void Vegetables_are_swiped_into_the_soup_until_time_is_up_and_each_combo_is_paid_once_more()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-matchthree");
        var activity = (MatchThreeActivity)ActivityBase.current!;
        var board = game.Stage.Lookup.First<MatchThreeBoard>()!;
        var camera = activity.Object.Find("Camera")!.Require<Camera>();
        var pointer = new SimulatedPointer(game.Stage, game.Step);

        game.RunUntil(() => activity.state == MatchThreeActivity.State.Playing, atMost: 10);
        while (activity.state == MatchThreeActivity.State.Playing)
        {
            if (board.idle && board.Rules.FindMatchingMove(out var from, out var to))
            {
                pointer.PressAt(PlaceOf(from));
                // Often between two cells: that counts for the nearer one.
                pointer.MoveTo(Vector2.Lerp(PlaceOf(from), PlaceOf(to), 0.52f));
                pointer.Release();
                // Time may run out during the swipe.
                Assert.False(board.idle && activity.state == MatchThreeActivity.State.Playing);
            }
            game.Run(0.1f);
        }
        game.RunUntil(() => activity.state == MatchThreeActivity.State.Outro, atMost: 20);
        var cleared = activity.score;
        var bonus = activity.config.ComboScores.Sum(combo => combo.Value * activity.CombosCounter.GetValueOrDefault(combo.Key));
        Assert.True(cleared > 1000 && bonus > 0);
        game.RunUntil(() => activity.state == MatchThreeActivity.State.Done, atMost: 30);
        Assert.Equal(cleared + bonus, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((MatchThreeActivity.State.IntroBoard, 0f, 0), (activity.state, activity.score, activity.CombosCounter.Values.Sum()));

        Vector2 PlaceOf(MatchThreeCoordinate cell) => camera.ToScreen(board.GridToWorld(cell)) is var place ? new Vector2(place.X, place.Y) : default;
    }

    [Fact]
    public void Who_leaves_at_once_keeps_the_points_but_is_not_paid_for_a_whole_play()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-matchthree");
        var activity = (MatchThreeActivity)ActivityBase.current!;
        game.RunUntil(() => activity.state == MatchThreeActivity.State.Playing, atMost: 10);
        activity.SetScore(3000);
        game.Click("MatchThreeScreen/ButtonClose");
        Assert.Equal((3000f, 0), (activity.score, activity.rewards.Length));
    }
}
