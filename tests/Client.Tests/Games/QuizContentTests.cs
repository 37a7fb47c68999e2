using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Tests;

/// <summary>Questions, riddles and words to guess, as they are written in both languages. Whatever breaks a rule is named with its file and line.</summary>
public sealed class QuizContentTests
{
    private const string Hebrew = "";
    private const string English = "_en_us";

    private static readonly string[] s_pictures =
        ("lion elephant giraffe penguin owl octopus snail camel turtle butterfly bat frog whale hedgehog crab "
        + "magnet compass anchor hourglass thermometer telescope umbrella key lighthouse balloon windmill igloo tent bridge castle "
        + "drum guitar piano violin trumpet cactus sunflower mushroom pineapple carrot honeycomb acorn pumpkin banana watermelon "
        + "moon saturn rainbow snowflake volcano tornado comet cloud triangle cube clock dice star knight traffic-light").Split(' ');

    private readonly List<string> m_faults = [];

    [Theory]
    [InlineData("trivia-config", Hebrew, 300, 60, 60, 60)]
    [InlineData("trivia-config", English, 300, 60, 60, 60)]
    [InlineData("mp-trivia-config", Hebrew, 150, 0, 0, 0)]
    [InlineData("mp-trivia-config", English, 150, 0, 0, 0)]
    public void Questions_are_short_and_their_right_answer_does_not_stand_out(string package, string language, int amount, int withTwo, int withSix, int withPicture)
    {
        var questions = Read(package, language).Descendants("Question").ToList();
        foreach (var question in questions)
        {
            var answers = question.Elements().Select(Text).ToList();
            Check(question, CountWords(Text(question)) is > 0 and <= 14, "has no text or more than 14 words");
            Check(question, answers.All(static answer => CountWords(answer) is > 0 and <= 4), "has an answer of no word or more than 4");
            Check(question, answers.Distinct(StringComparer.OrdinalIgnoreCase).Count() == answers.Count, "has the same answer twice");
            Check(question, question.Elements().Select(static answer => answer.Name.LocalName).SequenceEqual(answers.Select(static (_, at) => at == 0 ? "Correct" : "Wrong")), "has one right answer, which comes first");
            Check(question, answers.Count == ((int?)question.Attribute("numAnswers") ?? 4), "has another number of answers than it says");
            Check(question, answers[0].Length <= answers.Skip(1).Max(static answer => answer.Length) + 6 && answers[0].Length >= answers.Skip(1).Min(static answer => answer.Length) - 6, "is given away by the length of its answer");
        }
        foreach (var sameCount in questions.GroupBy(static question => question.Elements().Count()))
        {
            var chance = 1.0 / sameCount.Key + 0.1;
            Check(questions[0].Parent!, sameCount.Count(static question => Text(question.Elements().First()).Length > question.Elements().Skip(1).Max(static answer => Text(answer).Length)) <= chance * sameCount.Count(), $"the longest of {sameCount.Key} answers is right too often");
            Check(questions[0].Parent!, sameCount.Count(static question => Text(question.Elements().First()).Length < question.Elements().Skip(1).Min(static answer => Text(answer).Length)) <= chance * sameCount.Count(), $"the shortest of {sameCount.Key} answers is right too often");
        }
        var pictures = questions.Select(static question => (string?)question.Attribute("image")).OfType<string>().Order().ToList();
        Assert.Equal(withPicture == 0 ? [] : s_pictures.Select(static name => $"activity-trivia:{name}").Order(), pictures);
        Assert.Equal((amount, withTwo, withSix, withPicture), (questions.Count, questions.Count(static question => question.Elements().Count() == 2), questions.Count(static question => question.Elements().Count() == 6), pictures.Count));
        ExpectNoFaults();
    }

    /// <summary>Two questions are one when they have the same answer and share most of the words that are rare in all others.</summary>
    [Theory]
    [InlineData(Hebrew)]
    [InlineData(English)]
    public void Nothing_is_asked_twice_in_other_words(string language)
    {
        var questions = Read("trivia-config", language).Descendants("Question").Concat(Read("mp-trivia-config", language).Descendants("Question"))
            .Select(static question => (Entry: question, Answer: Regex.Replace(Text(question.Elements().First()).ToLowerInvariant(), "^(the|an?) ", ""), Words: Regex.Matches(Text(question).ToLowerInvariant(), @"\w{3,}").Select(static word => word.Value).ToHashSet())).ToList();
        var uses = questions.SelectMany(static question => question.Words).CountBy(static word => word).ToDictionary();
        foreach (var (entry, answer, words) in questions)
            words.RemoveWhere(word => uses[word] > 5);
        foreach (var sameAnswer in questions.GroupBy(static question => question.Answer))
            foreach (var (one, other) in sameAnswer.SelectMany((one, at) => sameAnswer.Skip(at + 1).Select(other => (one, other))))
                Check(other.Entry, one.Words.Intersect(other.Words).Count() <= Math.Min(one.Words.Count, other.Words.Count) / 2, $"asks the same as \"{Text(one.Entry)}\"");
        ExpectNoFaults();
    }

    /// <summary>Only the numbers of questions and answers travel between two players; numbers among the answers show whether both files keep step.</summary>
    [Fact]
    public void Both_players_of_the_quiz_see_the_same_question()
    {
        var hebrew = Read("mp-trivia-config", Hebrew).Descendants("Question").ToList();
        foreach (var (question, other) in Read("mp-trivia-config", English).Descendants("Question").Zip(hebrew))
            Check(question, Numbers(question).SequenceEqual(Numbers(other)), $"has other numbers than \"{Text(other)}\"");
        ExpectNoFaults();

        static IEnumerable<string> Numbers(XElement question) => question.Elements().Select(static answer => Text(answer).All(char.IsAsciiDigit) ? Text(answer) : "");
    }

    [Theory]
    [InlineData(Hebrew, "^[א-ת]{4,10}$")]
    [InlineData(English, "^[A-Z]{4,10}$")]
    public void Words_to_guess_have_four_to_ten_letters_and_nothing_else(string language, string pattern)
    {
        var groups = Read("hangman-config", language).Element("Groups")!.Elements().ToList();
        var seen = new HashSet<string>();
        foreach (var group in groups)
        {
            var words = group.Attribute("words")!.Value.Split(',');
            Check(group, words.Length == 40 && group.Attribute("category")!.Value != "", "has no name or other than 40 words");
            foreach (var word in words)
                Check(group, Regex.IsMatch(word, pattern) && seen.Add(word), $"has \"{word}\", which is no such word or comes twice");
        }
        Assert.NotEmpty(groups);
        ExpectNoFaults();
    }

    [Theory]
    [InlineData(Hebrew, "^[א-ת]+( [א-ת]+)*$")]
    [InlineData(English, "^[A-Za-z]+( [A-Za-z]+)*$")]
    public void Riddles_can_be_solved_as_one_would_type_it(string language, string pattern)
    {
        var riddles = Read("riddle-config", language).Elements("QuestionBank").Elements().ToList();
        foreach (var (at, riddle) in riddles.Index())
        {
            var answers = riddle.Element("AcceptableAnswers")!.Elements().Select(static answer => answer.Value).ToHashSet();
            var hint = riddle.Element("Hint")!.Value.Replace(" ", "");
            Check(riddle, riddle.Element("Header")!.Value != "" && riddle.Element("Text")!.Value != "", "has no title or no text");
            Check(riddle, answers.Count > 0 && answers.All(answer => Regex.IsMatch(answer, pattern)), "has a solution of more than letters and blanks");
            Check(riddle, answers.All(answer => answers.Contains(answer.ToUpperInvariant()) && answers.Contains(answer.ToLowerInvariant())), "lacks a solution in small letters or in capitals");
            Check(riddle, hint.Count(static letter => letter != '_') == 1 && answers.Any(answer => Regex.IsMatch(answer.Replace(" ", ""), $"^{hint.Replace('_', '.')}$")), "has a hint that shows other than one letter of a solution");
            var reward = riddle.Element("Reward")!;
            Check(riddle, at % 7 == 6 ? (string?)reward.Attribute("type") == "emoticon" : (int?)reward.Attribute("count") is >= 20 and <= 40 && reward.Attribute("type") == null, "pays other than 20 to 40 coins, or a sticker for each seventh riddle");
        }
        Assert.NotEmpty(riddles);
        Assert.Distinct(riddles.Select(static riddle => riddle.Element("Day")!.Value));
        Assert.Distinct(riddles.Select(static riddle => riddle.Element("AcceptableAnswers")!.Elements().First().Value));
        ExpectNoFaults();
    }

    /// <summary>The player's record keeps the ids, whatever the language.</summary>
    [Fact]
    public void Banks_and_riddles_have_the_same_ids_and_stickers_in_both_languages()
    {
        Assert.Equal(Ids(Hebrew), Ids(English));

        static IEnumerable<string> Ids(string language) =>
            Read("riddle-config", language).Elements("QuestionBank").SelectMany(static bank => bank.Elements().Select(riddle => $"{bank.Attribute("id")!.Value}: {riddle.Element("Day")!.Value} {(string?)riddle.Element("Reward")!.Attribute("guid")}"));
    }

    /// <summary>These packages hold nothing but one file, which has the same name in both languages.</summary>
    private static XElement Read(string package, string language)
    {
        var packages = typeof(QuizContentTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!;
        var file = Assert.Single(Directory.GetFiles(Path.Combine(packages, package + language), "*.xml"));
        Assert.True(File.Exists(Path.Combine(packages, package, Path.GetFileName(file))), $"{package} has no {Path.GetFileName(file)}");
        return XDocument.Load(file, LoadOptions.SetBaseUri | LoadOptions.SetLineInfo).Root!;
    }

    private static string Text(XElement entry) => entry.Attribute("text")?.Value ?? "";

    private static int CountWords(string text) => text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Length;

    private void Check(XElement entry, bool isRight, string fault)
    {
        if (!isRight)
            m_faults.Add($"{new Uri(entry.BaseUri).LocalPath}({((IXmlLineInfo)entry).LineNumber}): {fault}");
    }

    private void ExpectNoFaults() => Assert.True(m_faults.Count == 0, string.Join('\n', m_faults));
}
