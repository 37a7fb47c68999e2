using System.Xml.Linq;
using Nuvra.Activities.Riddle;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class DailyRiddleTests
{
    private static readonly DailyRiddleConfig s_config = new(XElement.Parse(
        """
        <RiddleConfig>
          <QuestionBank id="1"><R><Day>a</Day><AcceptableAnswers/></R><R><Day>b</Day><AcceptableAnswers/></R></QuestionBank>
          <QuestionBank id="2"><R><Day>c</Day><AcceptableAnswers/></R></QuestionBank>
        </RiddleConfig>
        """));

    [Theory]
    // Somebody new, and a day that was begun or is done.
    [InlineData(null, 0, null, "", "a b")]
    [InlineData("1", 14, "b", "", "b")]
    [InlineData("1", 14, "b", "b", "")]
    [InlineData("1", 14, "gone", "", "")]
    // Another day: what was not solved, then the next bank, whatever was solved of it.
    [InlineData("1", 13, "b", "", "a b")]
    [InlineData("1", 13, "b", "b", "a")]
    [InlineData("1", 13, "b", "b a", "c")]
    [InlineData("1", 13, "b", "b a c", "c")]
    [InlineData("gone", 13, "b", "", "")]
    public void Each_day_has_a_riddle_that_was_not_solved(string? bank, int day, string? riddle, string solved, string expected)
    {
        var record = new DailyRiddleModel { questionBankId = bank, lastQuestionDay = day, questionOfTheDay = riddle, questionsAnswered = solved.Split(' ', StringSplitOptions.RemoveEmptyEntries) };
        var random = new RandomSource(1);
        var chosen = Enumerable.Range(0, 40).Select(_ => DailyRiddleRules.Choose(s_config, record, 14, random)).Where(static choice => choice != null).Select(static choice => choice!.Value).ToHashSet();
        Assert.Equal(expected, string.Join(' ', chosen.Select(static choice => choice.Riddle.Id).Order()));
        Assert.All(chosen, static choice => Assert.Equal(choice.Riddle.Id == "c" ? "2" : "1", choice.Bank));
    }

    /// <summary>Whoever has solved all gets one again, and finds it there after a walk.</summary>
    [Fact]
    public void A_riddle_that_comes_again_waits_all_day()
    {
        var record = new DailyRiddleModel { questionBankId = "1", lastQuestionDay = 13, questionOfTheDay = "b", questionsAnswered = ["b", "a", "c"] };
        for (var visit = 0; visit < 2; visit++)
        {
            var chosen = DailyRiddleRules.Choose(s_config, record, 14, new RandomSource(1));
            Assert.Equal("c", chosen?.Riddle.Id);
            DailyRiddleRules.Begin(record, "c", chosen!.Value.Bank, 14);
        }
        Assert.Equal(["b", "a"], record.questionsAnswered);
    }

    [Theory]
    [InlineData("צ _", 14)]
    [InlineData("_ _ ת _", 31)]
    [InlineData("C _ _ _", 1)]
    [InlineData("_ _ z", 9)]
    public void A_bought_hint_is_the_same_when_one_comes_back(string hint, int day)
    {
        var saved = DailyRiddleRules.DecodeHint(DailyRiddleRules.EncodeHint(hint, day));
        Assert.Equal((hint, day, DailyRiddleRules.FindLetter(hint)), (saved.Hint, saved.Day, saved.Index));
    }

    [Theory]
    [InlineData("")]
    [InlineData("_ _ _")]
    public void What_shows_no_letter_is_no_hint(string hint) => Assert.Equal(-1, DailyRiddleRules.FindLetter(hint));

    [Theory]
    [InlineData("""<RiddleConfig><QuestionBank id="1"/><QuestionBank id="1"/></RiddleConfig>""")]
    [InlineData("""<RiddleConfig><QuestionBank id="1"><R><Day>a</Day></R></QuestionBank></RiddleConfig>""")]
    public void Riddles_that_nobody_could_solve_are_refused(string config) => Assert.Throws<InvalidDataException>(() => new DailyRiddleConfig(XElement.Parse(config)));
}
