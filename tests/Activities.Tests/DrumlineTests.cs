using Nuvra.Activities.Drumline;
using Nuvra.Client.Activities;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class DrumlineTests
{
    private static readonly string[] s_keys = ["Right", "Down", "Up", "Left"];
    private static readonly string[][] s_keysOfTwo = [["Up", "Right", "Down", "Left"], ["W", "D", "S", "A"]];

    [Fact]
    public void Three_tunes_are_drummed_until_somebody_wakes_up_and_the_best_session_is_paid()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        Assert.Equal("activity-drumline", ActivityManager.CheckIfMultiplayerEnabled("activity-drumline"));
        ActivityTests.Start(game, "activity-drumline");
        var activity = (DrumlineActivity)ActivityBase.current!;
        game.Click("DrumlineScreen/Hud/OSFWidget/StartOSF/ButtonStart");

        // Two, three and four notes, by keys and by taps.
        for (var note = 0; note < 9; note++)
        {
            Await(DrumlineActivity.State.AwaitingInput);
            if (note % 2 == 0)
                game.Play($"key {s_keys[activity.expected]}");
            else
                game.Play($"click DrumlineScreen/Drum{activity.expected + 1}/ButtonDrum{activity.expected + 1}");
            Await(DrumlineActivity.State.AwaitingInputInterval);
            Assert.Equal(note + 1, activity.sessionScore);
        }
        Await(DrumlineActivity.State.AwaitingInput);
        game.Play($"key {s_keys[(activity.expected + 1) % s_keys.Length]}");
        Await(DrumlineActivity.State.WrongSelection);
        Assert.Contains(game.Stage.Lookup.All<DrumlineButton>(), static drum => drum.Object.Find("Bad")!.Active);
        Await(DrumlineActivity.State.Inactive);
        Assert.Equal((0, 9), (activity.sessionScore, activity.score));

        // Nobody answers.
        game.Click("DrumlineScreen/Hud/OSFWidget/StartOSF/ButtonStart");
        Await(DrumlineActivity.State.AwaitingInput);
        Await(DrumlineActivity.State.Outro);
        game.Click("DrumlineScreen/Hud/CloseButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 6);
        Assert.Equal(9, activity.score);
        Assert.NotEmpty(activity.rewards);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.False(activity.Object.Find("LateOSF")!.Active);

        void Await(DrumlineActivity.State state) => game.RunUntil(() => activity.state == state, atMost: 12);
    }

    [Fact]
    public void Two_at_one_keyboard_drum_together()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        ActivityManager.instance!.StartActivity("activity-drumline", true);
        game.RunUntil(static () => ActivityBase.current is { loaded: true }, atMost: 20);
        var activity = (DrumlineActivity)ActivityBase.current!;
        game.RunUntil(() => game.Stage.Lookup.First<DrumlineMultiplayerScreen>() != null, atMost: 5);
        game.Run(0.5f);
        game.Click("DrumlineMultiplayerScreen/Hud/OSFWidget/StartOSF/ButtonStart");
        for (var note = 0; note < 2; note++)
        {
            game.RunUntil(() => activity.state == DrumlineActivity.State.AwaitingInput, atMost: 12);
            game.Play($"key {s_keysOfTwo[1][activity.expected]}");
            Assert.Equal((DrumlineActivity.State.AwaitingInput, note), (activity.state, activity.sessionScore));
            game.Play($"key {s_keysOfTwo[0][activity.expected]}");
            game.RunUntil(() => activity.state == DrumlineActivity.State.AwaitingInputInterval, atMost: 1);
        }
        Assert.Equal(2, activity.sessionScore);
    }
}
