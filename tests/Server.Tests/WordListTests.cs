using Nuvra.Protocol;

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
    [InlineData("give me the password", "inappropriate")]
    [InlineData("can we meet in person", "inappropriate")]
    [InlineData("אתה טיפששש", "inappropriate")]
    [InlineData("איפה את גרה?", "inappropriate")]
    [InlineData("go kill yourself", "forbidden")]
    [InlineData("you asshoIe, go kiII yourself", "forbidden")]
    [InlineData("oh sh!t", "forbidden")]
    [InlineData("are you home alone", "inappropriate")]
    [InlineData("send me a pic", "inappropriate")]
    [InlineData("add me on my insta", "inappropriate")]
    [InlineData("peacocks eat grapes!!! as it hit it, i was extra sad", null)]
    [InlineData("for a person like you. yes, exactly! LUCKY star", null)]
    [InlineData("dana shitrit, the Lipshitz twins and lifshitz!", null)]
    [InlineData("לך למות", "forbidden")]
    [InlineData("תשלחי לי תמונה", "inappropriate")]
    [InlineData("תגיד לי את הסיסמה", "inappropriate")]
    [InlineData("אוי, שכחתי את הסיסמה", null)]
    [InlineData("היא כלבה טובה, ומחר אני זורק את הזבל", null)]
    [InlineData("אני מאזין למגזין. איזה הומור! כוס מים", null)]
    [InlineData("turn on your camera", "inappropriate")]
    [InlineData("send me the code you got", "inappropriate")]
    [InlineData("is your mom there", "inappropriate")]
    [InlineData("תדליקי את המצלמה", "inappropriate")]
    [InlineData("your pass was great! i am new at school. the passport and your accessories are cool. we have camp", null)]
    [InlineData("הריקוד שלך יפה, והניקוד שלך! תבואי לבדוק. את משחקת איתך בבית שלי?", null)]
    [InlineData("i love what you are wearing girl! can i have a photo with you? i took some pics of your room", null)]
    [InlineData("תשלחי לי את התמונה, ומה הסיסמה למועדון?", null)]
    [InlineData("i love your sundress, show it off! are you wearing a bracelet? me too. i took a bath", null)]
    [InlineData("תורידי את הכובע, ותראי לי את החזיר! אני הולכת להתקלח", null)]
    [InlineData("what are you wearing irl", "inappropriate")]
    [InlineData("are you wearing a bra", "inappropriate")]
    [InlineData("take off all your clothes", "inappropriate")]
    [InlineData("תורידי את המכנסיים", "inappropriate")]
    [InlineData("תשלחי לי את התמונה שלך", "inappropriate")]
    [InlineData("your bracelet is so pretty! add me on here. everybody is looking, dont touch me", null)]
    [InlineData("הטלפון שלי נתקע, אני במיטה. בואי נשכב על החול", null)]
    [InlineData("do you wear a bra", "inappropriate")]
    [InlineData("are you wearing any underwear", "inappropriate")]
    [InlineData("get in bed with me", "inappropriate")]
    [InlineData("i am naked", "inappropriate")]
    [InlineData("תשכבי איתי", "inappropriate")]
    [InlineData("who wants eggs? my cat loves to sit on my laptop. show me your brainrot shirt, everybody is hot", null)]
    [InlineData("תירגע בעצמך! אני לוקחת את הדובי איתי למיטה", null)]
    [InlineData("בואי איתי למיטה", "inappropriate")]
    public void OnlyUnkindTextsAreFound(string text, string? list) =>
        Assert.Equal(list, Judge(text) switch { Verdict.Forbidden => "forbidden", Verdict.Inappropriate => "inappropriate", _ => null });

    /// <summary>A phrase with a white word in it, such as "a" or "click", would never be found. Those go without it.</summary>
    [Fact]
    public void EachPhraseIsFoundAsItIsWritten()
    {
        var phrases = s_world.WordLists.Where(static list => (string?)list!["id"] is "forbidden" or "inappropriate").SelectMany(static list => list!["words"]!.AsArray().GetValues<string>());
        Assert.Equal("", string.Join(", ", phrases.Where(static phrase => Judge(phrase) == Verdict.Legal)));
    }

    private static Verdict Judge(string text) =>
        s_world.WordFilter.JudgeWords(text.Any(static letter => letter >= 'א') ? string.Concat(text.Reverse()) : text, out _);
}
