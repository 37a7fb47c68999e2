using System.Xml.Linq;
using Nuvra.Activities.Trivia;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class TriviaTests
{
    private static readonly TriviaActivity.TriviaSettings s_settings = new(XElement.Parse(
        """<TriviaConfig><Settings numAnswerWin="2" numAnswerLose="3" questionTime="20" minScore="10" maxScore="100" wrongQuestionScore="-5"/></TriviaConfig>"""));

    [Theory]
    [InlineData("20", 100, false, false)]
    [InlineData("15", 77.5, false, false)]
    [InlineData("0", 10, false, false)]
    [InlineData("x", 0, false, false)]
    [InlineData("0 x x", 0, false, false)]
    [InlineData("20 x", 95, false, false)]
    [InlineData("20 late", 100, false, false)]
    [InlineData("x late x", 0, false, true)]
    [InlineData("x x 20 20", 200, true, false)]
    public void A_ride_is_worth_what_was_known_and_how_soon(string answers, float score, bool isWon, bool isLost)
    {
        var rules = new TriviaRules(s_settings, 10);
        foreach (var answer in answers.Split(' '))
            if (answer == "late")
                rules.OutOfTime();
            else
                rules.Answer(answer != "x", answer == "x" ? 5 : float.Parse(answer, null));
        Assert.Equal((score, isWon, isLost), (rules.Score, rules.HasWon, rules.HasLost));
    }

    [Fact]
    public void No_question_comes_twice_before_all_came()
    {
        var rules = new TriviaRules(s_settings, 5);
        var random = new RandomSource(1);
        for (var round = 0; round < 3; round++)
            Assert.Equal([0, 1, 2, 3, 4], Enumerable.Range(0, 5).Select(_ => rules.Draw(random)).Order());
    }

    [Theory]
    [InlineData(2, false, TriviaScreen.QuestionType.TwoNoImage)]
    [InlineData(3, true, TriviaScreen.QuestionType.FourWithImage)]
    [InlineData(4, false, TriviaScreen.QuestionType.FourNoImage)]
    [InlineData(5, false, TriviaScreen.QuestionType.SixNoImage)]
    [InlineData(6, true, TriviaScreen.QuestionType.SixWithImage)]
    public void The_board_has_room_for_the_answers(int answers, bool hasImage, TriviaScreen.QuestionType type) => Assert.Equal(type, TriviaScreen.FindType(answers, hasImage));
}
