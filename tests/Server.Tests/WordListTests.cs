using System.Text.RegularExpressions;

namespace Nuvra.Server.Tests;

public sealed class WordListTests
{
    private static readonly WorldData s_world = new(WorldFolders.World);

    /// <summary>Chats find a word across blanks and with letters repeated, so a short one is soon found in a friendly sentence.</summary>
    [Theory]
    [InlineData("finish it! and push it a little", null)]
    [InlineData("this hit was great, class! it is a bit chilly", null)]
    [InlineData("come closer, the pen is blue. who remembers sushi?", null)]
    [InlineData("sheep or not, that is the snuggly one. good morning", null)]
    [InlineData("hello from the shell, a duck and a button", null)]
    [InlineData("i like football and basketball, as some do", null)]
    [InlineData("מחר אני באה, את מותק! מי האחראי?", null)]
    [InlineData("איזה מגזין יפה, תזונה טובה ומזון לכלב", null)]
    [InlineData("בוא נשחק ביחד בחוף ונבנה ארמון בחול", null)]
    [InlineData("can you smash it? i love sushi too, and a bit chocolate", null)]
    [InlineData("the sound of ukulele. put your armor on or you lose rings", null)]
    [InlineData("איזו נהדרת את! יש לי טיפ שווה, עוד בילוי", null)]
    [InlineData("you are an i d i o t", "inappropriate")]
    [InlineData("STUUUPID!", "inappropriate")]
    [InlineData("what is my phone number", "inappropriate")]
    [InlineData("my password is duck", "inappropriate")]
    [InlineData("אתה טיפששש", "inappropriate")]
    [InlineData("איפה את גרה?", "inappropriate")]
    [InlineData("go kill yourself", "forbidden")]
    public void OnlyUnkindTextsAreFound(string text, string? list) => Assert.Equal(list, Find(text));

    private static string? Find(string text)
    {
        if (IsIn("WhiteList", text))
        {
            text = $" {text} ";
            foreach (var phrase in Words("WhiteList"))
                text = text.Replace($" {phrase} ", "");
        }
        return new[] { "forbidden", "inappropriate" }.FirstOrDefault(list => IsIn(list, text));
    }

    private static bool IsIn(string list, string text)
    {
        var letters = string.Concat(text.Where(letter => !char.IsPunctuation(letter) && letter != ' '));
        return Words(list).Any(word => Regex.IsMatch(letters, string.Concat(word.Where(letter => letter != ' ').Select(letter => Regex.Escape($"{letter}") + "+")), RegexOptions.IgnoreCase));
    }

    private static IEnumerable<string> Words(string list) => s_world.WordLists.First(entry => (string?)entry!["id"] == list)!["words"]!.AsArray().Select(word => (string)word!);
}
