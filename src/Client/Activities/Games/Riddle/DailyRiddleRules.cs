using System.Text;

namespace Nuvra.Activities.Riddle;

/// <summary>Which riddle it is today, and how the record keeps a hint.</summary>
public static class DailyRiddleRules
{
    /// <summary>A hint as the record keeps it.</summary>
    /// <param name="Day">The day of its riddle.</param>
    /// <param name="Index">Where the shown letter stands.</param>
    public readonly record struct HintData(string Hint, int Day, int Index);

    private const char HIDDEN = '_';
    private const char ALEF = '\u05D0';
    private const int LETTERS = 27;

    /// <summary>Moves alef to 0.</summary>
    private const int SHIFT = 0x30;

    /// <summary>The riddle of a day, with its bank; none if there is nothing to solve.</summary>
    /// <param name="record">How far the player is.</param>
    /// <param name="today">Day of the month.</param>
    public static (DailyRiddleConfig.DailyRiddleQuestion Riddle, string Bank)? Choose(DailyRiddleConfig config, DailyRiddleModel record, int today, RandomSource random)
    {
        var answered = record.questionsAnswered ?? [];
        var bank = record.questionBankId ?? config.Questions.Keys.FirstOrDefault("");
        if (!config.Questions.TryGetValue(bank, out var riddles))
            return null;
        if (record.lastQuestionDay == today || record.lastQuestionDay == 0)
        {
            if (answered.Contains(record.questionOfTheDay))
                return null;
            var riddle = record.questionOfTheDay == null ? Draw(riddles) : riddles.Find(one => one.Id == record.questionOfTheDay);
            return riddle == null ? null : (riddle, bank);
        }
        var open = riddles.FindAll(riddle => !answered.Contains(riddle.Id));
        if (open.Count == 0)
        {
            // Those of the next bank begin, whatever was solved of them.
            bank = config.Questions.Keys.FirstOrDefault(other => other != bank, "");
            open = config.Questions.GetValueOrDefault(bank, []);
        }
        return Draw(open) is { } next ? (next, bank) : null;

        DailyRiddleConfig.DailyRiddleQuestion? Draw(List<DailyRiddleConfig.DailyRiddleQuestion> from) => from.Count == 0 ? null : from[random.Range(0, from.Count)];
    }

    /// <summary>Notes the riddle of a day, so that it comes back all day. One that comes for the second time is open again.</summary>
    public static void Begin(DailyRiddleModel record, string riddle, string bank, int today)
    {
        record.lastQuestionDay = today;
        record.questionOfTheDay = riddle;
        record.questionBankId = bank;
        record.questionsAnswered = record.questionsAnswered?.Where(solved => solved != riddle).ToArray();
    }

    /// <summary>Where a hint shows its letter; -1 if it shows none.</summary>
    public static int FindLetter(string hint) => Shorten(hint).AsSpan().IndexOfAnyExcept(HIDDEN);

    /// <summary>Packs a hint into one number: day, length, place of its letter, letter.</summary>
    public static int EncodeHint(string hint, int day)
    {
        var compact = Shorten(hint);
        var index = FindLetter(hint);
        return day & 0xFF | (compact.Length & 0xFF) << 8 | (index & 0xFF) << 16 | (compact[index] + SHIFT & 0xFF) << 24;
    }

    public static HintData DecodeHint(int packed)
    {
        var code = packed >> 24 & 0xFF;
        var letter = code < LETTERS ? (char)(ALEF + code) : (char)(code - SHIFT & 0xFF);
        var index = packed >> 16 & 0xFF;
        return new HintData(GenerateHintString(packed >> 8 & 0xFF, index, letter), packed & 0xFF, index);
    }

    public static string GenerateHintString(int length, int index, char letter)
    {
        var hint = new StringBuilder();
        for (var i = 0; i < length; i++)
            hint.Append(i == index ? letter : HIDDEN).Append(' ');
        return hint.ToString().TrimEnd();
    }

    private static string Shorten(string hint) => hint.Replace(" ", "", StringComparison.Ordinal).Trim();
}
