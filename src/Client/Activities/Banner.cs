using System.Globalization;

namespace Nuvra.Client.Activities;

/// <summary>Large words over a game, and the numbers before its start. The look is in "builtin:banner".</summary>
public class Banner : Moments
{
    private const string WORDS = "Words";
    private const string NUMBER = "Number";

    /// <summary>Sounds, by their ids: of each number, and of the words after them.</summary>
    [Field] public string countSound { get; set; } = "";
    [Field] public string startSound { get; set; } = "";

    /// <param name="over">Called when the words have gone.</param>
    public void Show(string text, Action? over = null)
    {
        Clear();
        Play(WORDS, text: text, over: over);
    }

    /// <summary>Counts down to 1, a second for each number, and then shows the words, if there are any.</summary>
    /// <param name="over">Called when all of it has gone.</param>
    public void CountDown(int from, string words, Action? over = null)
    {
        Clear();
        Count(from);

        void Count(int number)
        {
            if (number > 0)
            {
                ActivityBase.PlaySound(countSound);
                Play(NUMBER, text: number.ToString(CultureInfo.InvariantCulture), over: () => Count(number - 1));
                return;
            }
            ActivityBase.PlaySound(startSound);
            if (words.Length > 0)
                Play(WORDS, text: words, over: over);
            else
                over?.Invoke();
        }
    }
}
