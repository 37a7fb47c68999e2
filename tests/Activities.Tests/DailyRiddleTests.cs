using System.Numerics;
using Nuvra.Activities.Riddle;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class DailyRiddleTests
{
    private const string Mission = "daily-kruger-riddle-1";

    [Theory]
    [InlineData("en_US", "potato")]
    [InlineData("he_IL", "תפוח אדמה")]
    public void A_riddle_is_asked_for_a_hint_is_bought_and_the_answer_is_paid_once(string locale, string wrong)
    {
        using var game = new TestGame(locale);
        game.EnterWorld();
        ChatManager.instance!.EnterRoom("kruger-landing", null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true, data.name: "kruger-landing" }, atMost: 30);
        game.Run(0.5f);
        MissionManager.instance!.StartMission(Mission, null, false);
        var door = game.Stage.Lookup.ByName("door-activity-riddle")!;
        Assert.True(IsWaiting());
        // A hint for another riddle, a month ago, is none for this one.
        Player.instance!.avatar!.data!.SetTrackedEvent("DAILY_RIDDLE_HINT", DailyRiddleRules.EncodeHint("_ _ _ _ _ _ _ _ _ _ _ _ q", App.Clock.Now.Day));
        game.ClickWorld(door.Position + new Vector3(0, 0.6f, 0.1f));
        var screen = Begin();

        var record = Player.instance.avatar.data;
        var coins = record.GetCurrencyBalance("coins");
        Write(wrong);
        game.RunUntil(() => screen.state == DailyRiddleScreen.State.WrongAnswerSequence, atMost: 1);
        Assert.Equal(coins, record.GetCurrencyBalance("coins"));

        game.RunUntil(() => screen.state == DailyRiddleScreen.State.Idle, atMost: 10);
        // The wrong answer stays, to be mended.
        Assert.Equal(HebrewInput.HebrewFix(wrong), game.TextOf("AnswerInput/Label"));
        // It takes no other click to go on writing without a hint.
        AskForHint("CancelButton");
        game.Step(new FrameInput().Type(wrong[..1]));
        Assert.Equal(HebrewInput.HebrewFix(wrong + wrong[..1]), game.TextOf("AnswerInput/Label"));
        AskForHint("OkButton");
        var activity = (DailyRiddleActivity)ActivityBase.current!;
        coins -= activity.Config.AnswerCost;
        var hint = game.TextOf("AnswerInput/Label");
        Assert.Equal((coins, HebrewInput.HebrewFix(activity.Config.HintText + activity.Question.Hint)), (record.GetCurrencyBalance("coins"), hint));

        // Whoever leaves finds the same riddle, and the hint that was paid for.
        var riddle = activity.Question.Id;
        game.Click("RiddleExitButton");
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 20);
        ActivityManager.instance!.ShowStartActivityDialog("activity-riddle");
        screen = Begin();
        activity = (DailyRiddleActivity)ActivityBase.current!;
        game.Click("HintButton");
        game.Run(0.3f);
        Assert.Equal((riddle, hint, coins), (activity.Question.Id, game.TextOf("AnswerInput/Label"), record.GetCurrencyBalance("coins")));

        Write(activity.Question.Answers[0]);
        var input = screen.Object.Find("AnswerInput")!.Require<TextInput>();
        input.Submit();
        input.Submit();
        Assert.Equal([riddle], record.dailyRiddle.questionsAnswered!);
        if (activity.Question.Reward!.RewardModel is { rewardType: RewardModel.RewardType.Currency } reward)
            Assert.Equal(coins + reward.count, record.GetCurrencyBalance("coins"));
        game.RunUntil(() => screen.state == DailyRiddleScreen.State.ShowReward, atMost: 5);
        game.Run(0.3f);
        game.Click("RewardPopup/Panel/OkButton");
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 20);
        game.Run(0.5f);
        Assert.False(IsWaiting());
        Assert.Contains(record.missions, static mission => mission.guid == Mission && mission.state == MissionStateModel.MissionStatus.Complete);

        ActivityManager.instance.ShowStartActivityDialog("activity-riddle");
        Assert.Equal(DailyRiddleScreen.State.NoQuestion, Begin().state);

        void AskForHint(string answer)
        {
            game.Click("HintButton");
            game.RunUntil(() => game.Popup == "OkCancelPopup", atMost: 2);
            game.Run(0.5f);
            game.Click($"OkCancelPopup/Panel/{answer}");
            game.Run(0.5f);
        }

        bool IsWaiting() => game.Stage.Lookup.ByName("door-activity-riddle")!.Find("Mark")!.Live;

        DailyRiddleScreen Begin()
        {
            game.RunUntil(() => game.Screen == "ActivityStartScreen", atMost: 20);
            game.Run(0.5f);
            game.Click("ActivityStartScreen/StartButtons/StartButton");
            game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
            var shown = game.Stage.Lookup.First<DailyRiddleScreen>()!;
            game.RunUntil(() => shown.state is DailyRiddleScreen.State.Idle or DailyRiddleScreen.State.NoQuestion, atMost: 10);
            return shown;
        }

        void Write(string answer)
        {
            game.Click("AnswerInput");
            game.Type(answer);
        }
    }
}
