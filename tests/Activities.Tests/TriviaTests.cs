using System.Numerics;
using Nuvra.Activities.Trivia;
using Nuvra.Client.Activities;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class TriviaTests
{
    [Fact]
    public void The_bus_takes_who_knows_the_answers_from_its_stop_to_the_tenth()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ChatManager.instance!.EnterRoom("london-landing", null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true, data.name: "london-landing" }, atMost: 30);
        game.ClickWorld(game.Stage.Lookup.ByName("door-activity-trivia")!.Position + new Vector3(0, 1, 0.1f));
        game.RunUntil(() => game.Screen == "ActivityStartScreen", atMost: 20);
        game.Run(0.5f);
        game.Click("ActivityStartScreen/StartButtons/StartButton");
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
        var activity = (TriviaActivity)ActivityBase.current!;

        // One mistake, and one question that nobody answers.
        Answer(isCorrect: false);
        game.RunUntil(() => activity.QuestionsAnsweredIncorrectly == 2, atMost: 40);
        game.Run(3);
        Assert.Equal(0, activity.score);
        for (var stop = 1; stop <= activity.Settings.NumberOfAnswersToWin; stop++)
        {
            Answer(isCorrect: true);
            Assert.Equal(stop, activity.QuestionsAnsweredCorrectly);
        }
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 10);
        Assert.InRange(activity.score, 1000, 1400);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((0f, 0, 0), (activity.score, activity.QuestionsAnsweredCorrectly, activity.QuestionsAnsweredIncorrectly));

        // After the last answer one need not wait for the applause.
        for (var mistake = 1; mistake <= 3; mistake++)
            Answer(isCorrect: false, seconds: mistake < 3 ? 3.6f : 1.5f);
        game.Click("TriviaScreen/TriviaExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 10);

        void Answer(bool isCorrect, float seconds = 3.6f)
        {
            TriviaAnswer? answer = null;
            game.RunUntil(() => (answer = game.Stage.Lookup.First<TriviaQuestion>() is { Ready: true } question ? question.Answers.First(one => one.IsAnswerCorrect == isCorrect) : null) != null, atMost: 10);
            answer!.Object.Find("TriviaAnswerButton")!.Require<Button>().Click();
            // Pressed again, it counts once.
            answer.Object.Find("TriviaAnswerButton")!.Require<Button>().Click();
            game.Run(seconds);
        }
    }
}
