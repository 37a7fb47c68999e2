using System.Globalization;
using System.Text.Json.Nodes;
using System.Xml.Linq;
using Nuvra.Activities.MPTrivia;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server.Tests;
using State = Nuvra.Activities.MPTrivia.MultiplayerTriviaActivity.State;

namespace Nuvra.Activities.Tests;

/// <summary>The quiz for two: here is one player, and the other one is a bare connection to the same server.</summary>
[Collection("One game at a time")]
public class MultiplayerTriviaTests
{
    private const string Id = "mp-activity-trivia";

    private static MultiplayerTriviaActivity Activity => (MultiplayerTriviaActivity)MultiplayerActivityBase.current!;

    private static MultiplayerTriviaUIAnswer[] Answers => [.. App.stage.Lookup.First<MultiplayerTriviaScreen>()!.Object.GetAll<MultiplayerTriviaUIAnswer>(withInactive: true)];

    private static void Send(TestClient player, object message)
    {
        var whole = JsonNode.Parse(System.Text.Json.JsonSerializer.Serialize(message))!.AsObject();
        whole["type"] = "mpa";
        player.Send(whole.ToJsonString());
    }

    private static void Press(TestClient player) => player.Get("mpactivity/start", new { activity = Id, zone = "viz-landing", zoneGroup = "viz", teams = new[] { 1, 1 } });

    private static void Begin(TestGame game, TestClient other, bool asHost)
    {
        if (!asHost)
            Press(other);
        game.Click("MultiplayerButton");
        game.Click($"MULTIPLAYER_GAME:{Id}");
        if (asHost)
        {
            game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
            Press(other);
        }
        game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.WaitingStart, atMost: 20);
        Send(other, new { mpt = "mpt-ready" });
        game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.Playing, atMost: 5);
        Assert.Equal(asHost, Activity.isHost);
    }

    private static XElement[] ReadQuestions(TestGame game) => [.. Xml.Parse(game.Stage.Assets.Get<TextAsset>("mp-trivia-config_en_us:MultiplayerTriviaConfig")!.Text).Descendants("Question")];

    private static int FindRight(XElement[] questions, string question)
    {
        var right = questions.Where(entry => (string)entry.Attribute("text")! == question).Select(static entry => (string)entry.Element("Correct")!.Attribute("text")!).First();
        return Array.FindIndex(Answers, answer => answer.text == right);
    }

    private static int CountStars(int player) =>
        Enumerable.Range(1, 5).Count(star => App.stage.Lookup.First<MultiplayerTriviaScreen>()!.Object.Find($"Player{player}Progress")!.Find($"Star{star}")!.Require<SpriteWidget>().Size.X == 140);

    /// <summary>From the card in the list to the reward. In each round: what one says, how long the other one took, and whose star it is.</summary>
    [Fact]
    public void The_faster_right_answer_gets_the_star_and_five_of_them_win()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: true);
        // Quiet, for those who think.
        Assert.Equal(0.5f, MusicManager.instance!.currentTrack!.Volume);
        var questions = ReadQuestions(game);
        var (mine, others) = (0, 0);
        foreach (var (own, second, seconds, winner) in (ValueTuple<bool?, bool?, float, int>[])
        [
            (true, true, 99, 0), (true, true, 0, 1), (false, true, 99, 1), (true, false, 0, 0), (false, false, 0, -1), (null, null, 0, -1),
            (true, null, 0, 0), (true, true, 99, 0), (true, false, 0, 0),
        ])
        {
            game.RunUntil(() => Activity.state == State.WaitForAnswers, atMost: 10);
            other.Played();
            var question = game.TextOf("QuestionWidget/QuestionLabel").ReplaceLineEndings(" ");
            var place = FindRight(questions, question);
            if (second is { } knows)
                Send(other, new { mpt = "mpt-trivia-input", answer = 1 + (knows ? place : (place + 1) % 4), time = seconds });
            game.Run(0.2f);
            if (own is { } know)
                game.Click("QuestionWidget/Answer" + (1 + (know ? place : (place + 2) % 4)).ToString(CultureInfo.InvariantCulture));
            game.RunUntil(() => Activity.state > State.WaitForAnswers, atMost: 20);
            // Now it is easy, and too late.
            Send(other, new { mpt = "mpt-trivia-input", answer = 1 + place, time = 0 });
            game.RunUntil(() => Activity.state == State.ShowResult, atMost: 20);
            game.Run(0.1f);
            // What nobody chose stays a secret.
            Assert.Equal(own == true || second == true, Answers[place].Object.Find("Right")!.Active);
            mine += winner == 0 ? 1 : 0;
            others += winner == 1 ? 1 : 0;
            Assert.Equal((question, mine, others), (question, CountStars(1), CountStars(2)));
            var told = other.Played().Last(static message => (string?)message["mpt"] == "mpt-trivia-state");
            Assert.Equal((6, winner, mine, others), ((int)told["state"]!, (int)told["lastRoundWinner"]!, (int)told["p1Score"]!, (int)told["p2Score"]!));
        }
        var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(40, Player.instance.avatar.data.GetCurrencyBalance("coins") - coins);
    }

    /// <summary>Both know each answer. The other one's news comes late, and says how many seconds it took.</summary>
    [Fact]
    public void A_slow_line_costs_nothing_and_a_false_time_brings_nothing()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: true);
        var questions = ReadQuestions(game);
        foreach (var (own, arrival, told, winner) in (ValueTuple<float, float, float, int>[])
        [
            // Honest: two seconds on each way, and both windows stood still for one.
            (0.9f, 6.6f, 0.7f, 1), (3, 4.3f, 0.1f, 1), (2, 5, 2.4f, 0),
            // Not honest.
            (1, 3, 0, 0), (1, 3, -5, 0), (2, 9, 0.2f, 0),
        ])
        {
            game.RunUntil(() => Activity.state == State.WaitForAnswers, atMost: 10);
            var place = FindRight(questions, game.TextOf("QuestionWidget/QuestionLabel").ReplaceLineEndings(" "));
            game.Run(own);
            game.Click($"QuestionWidget/Answer{1 + place}");
            game.Run(arrival - own);
            other.Played();
            Send(other, new { mpt = "mpt-trivia-input", answer = 1 + place, time = told });
            game.RunUntil(() => Activity.state == State.ClearQuestion, atMost: 20);
            game.Run(0.1f);
            Assert.Equal((told, winner), (told, (int)other.Played().First(static message => (int?)message["state"] == 6)["lastRoundWinner"]!));
        }
    }

    /// <summary>However often nobody knows the answer, or nobody is there.</summary>
    [Fact]
    public void A_question_that_nobody_answers_makes_way_for_the_next()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: true);
        for (var question = 0; question < 5; question++)
        {
            game.RunUntil(() => Activity.state == State.WaitForAnswers, atMost: 10);
            game.RunUntil(() => Activity.state == State.ShowResult, atMost: 20);
            game.Run(0.5f);
            game.Click("QuestionWidget/Answer1");
            Assert.False(Answers[0].Object.Find("Player1")!.Active, "An answer that came too late shows as chosen");
        }
    }

    /// <summary>Who joins sees the host's question in the host's layout, and tells what it presses. An answer that does not exist is none.</summary>
    [Fact]
    public void The_one_who_joins_follows_the_host()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: false);
        var questions = ReadQuestions(game);
        var order = Enumerable.Range(0, questions.Length).Reverse().ToArray();
        Send(other, new { mpt = "mpt-trivia-state", state = 1, indicesArray = order, answersOrder = new[] { 0, 1, 2, 3 } });
        Send(other, new { mpt = "mpt-trivia-state", state = 3, currentQuestionIndex = 1, answersOrder = new[] { 2, 0, 3, 1 } });
        Send(other, new { mpt = "mpt-trivia-state", state = 4 });
        // What does not exist is dropped.
        foreach (var (state, index, layout, winner) in (ValueTuple<int, int, int[], int>[])[(3, 999, [0, 1, 2, 3], 0), (3, 2, [0, 0, 1, 2], 0), (6, 0, [], 7), (42, 0, [], 0)])
            Send(other, new { mpt = "mpt-trivia-state", state, currentQuestionIndex = index, answersOrder = layout, lastRoundWinner = winner });
        game.Run(0.5f);
        Assert.Equal(State.WaitForAnswers, Activity.state);
        var question = questions[^2];
        string Written(int answer) => (string)question.Elements().ElementAt(answer).Attribute("text")!;
        Assert.Equal([Written(1), Written(3), Written(0), Written(2)], Answers.Select(static answer => answer.text));
        other.Played();
        game.Click("QuestionWidget/Answer3");
        game.Run(0.1f);
        var pressed = Assert.Single(other.Played());
        Assert.Equal(("mpt-trivia-input", 3), ((string?)pressed["mpt"], (int)pressed["answer"]!));
        // The question came before the leave to answer it: who presses at once after that has not pressed at an impossible time.
        Send(other, new { mpt = "mpt-trivia-state", state = 4 });
        game.Run(0.02f);
        game.Click("QuestionWidget/Answer3");
        game.Run(0.1f);
        Assert.InRange((float)Assert.Single(other.Played())["time"]!, 0.1f, 0.2f);
        Send(other, new { mpt = "mpt-trivia-input", answer = 7, time = 1 });
        Send(other, new { mpt = "mpt-trivia-state", state = 5, p1answerIndex = -1, p2answerIndex = 2, p2time = 1.5 });
        Send(other, new { mpt = "mpt-trivia-state", state = 6, lastRoundWinner = 1, p2Score = 1 });
        game.Run(0.2f);
        Assert.Equal((0, 1), (CountStars(1), CountStars(2)));
        Assert.True(Answers[2].Object.Find("Right")!.Active);
        Send(other, new { mpt = "mpt-trivia-state", state = 8 });
        Send(other, new { mpt = "mpt-end", reason = 3 });
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(Player.instance!.avatar!.guid, MultiplayerActivityManager.instance!.result!.playerScores[0].Key);
    }
}
