using System.Globalization;

namespace Nuvra.Activities.SafeCrack;

/// <summary>The codes, the digits on the wheel, and what a tap is worth.</summary>
/// <param name="level">Codes that were cracked before.</param>
public sealed class SafeCrackRules(SafeCrackConfig config, RandomSource random, int level)
{
    public enum Answer
    {
        Wrong,
        Right,
        Cracked,
    }

    private const int MOST_DEALS = 1000;

    private bool m_reached;

    /// <summary>Codes cracked so far.</summary>
    public int Level { get; private set; } = level;
    public string Code { get; private set; } = "";

    /// <summary>Digits of the code that were found.</summary>
    public int Found { get; private set; }

    /// <summary>What stands on the fields, from the top to the left and round.</summary>
    public int[] Digits { get; private set; } = [];

    /// <summary>After the last level it stays, but gets faster.</summary>
    public SafeCrackLevel Look => config.Levels[Math.Min(Level, config.Levels.Length - 1)];

    /// <summary>Degrees a frame.</summary>
    public float Speed => config.Settings.speed * (1 + (Level < config.Levels.Length ? Look.speedFactor : (Level - config.Levels.Length + 1) * config.Settings.speedFactorBeyondLastLevel));

    private int Wanted => Code[Found] - '0';

    /// <summary>Which field has its place at the top.</summary>
    /// <param name="angle">By how many degrees the wheel is turned to the left.</param>
    public static int FieldUnderArrow(float angle, int fields) => (int)((360 - angle % 360) % 360 * fields / 360) % fields;

    public void GenerateNewCode()
    {
        do
            Code = string.Concat(Enumerable.Range(0, Look.combinationLength).Select(_ => random.Range(0, Look.combinationDigits).ToString(CultureInfo.InvariantCulture)));
        while (Look is { noTwins: true, combinationDigits: > 1 } && Code.Zip(Code.Skip(1)).Any(static pair => pair.First == pair.Second));
        Restart();
    }

    /// <summary>The same code from its first digit, on a wheel with other places.</summary>
    public void Restart()
    {
        Found = 0;
        m_reached = false;
        // What stands under the arrow already would be gone before anybody can tap. On a very small wheel there may be no other way.
        var deals = 0;
        do
            Digits = Deal();
        while (Look.randomDigits && (Digits[0] == Wanted || Digits[^1] == Wanted) && ++deals < MOST_DEALS);
    }

    /// <summary>Once a frame.</summary>
    /// <param name="digit">Stands under the arrow.</param>
    /// <returns>False once the wanted one has come and gone.</returns>
    public bool Watch(int digit)
    {
        if (digit == Wanted)
            m_reached = true;
        return digit == Wanted || !m_reached;
    }

    /// <param name="digit">Stands under the arrow.</param>
    public Answer Tap(int digit)
    {
        if (digit != Wanted)
            return Answer.Wrong;
        m_reached = false;
        if (++Found < Code.Length)
            return Answer.Right;
        Level++;
        return Answer.Cracked;
    }

    private int[] Deal()
    {
        var digits = Enumerable.Range(0, Look.combinationDigits).ToArray();
        var dealt = new int[Look.circleSectors];
        for (var i = 0; i < dealt.Length; i++)
        {
            if (Look.randomDigits && i % digits.Length == 0)
                digits = [.. digits.OrderBy(_ => random.Range(0f, 1f))];
            dealt[i] = digits[i % digits.Length];
        }
        return dealt;
    }
}
