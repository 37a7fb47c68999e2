using System.Globalization;

namespace Nuvra.Activities.Hangman;

/// <summary>The letters to choose from; each can be pressed once a word.</summary>
public class HangmanLetters : Component
{
    private readonly List<(Label Label, TweenScale Shrinking)> m_letters = [];
    private HangmanGame m_game = null!;

    public void Init(HangmanGame game)
    {
        m_game = game;
        foreach (var button in Object.Children)
        {
            var letter = (button.Child("LetterLabel")!.Require<Label>(), button.Require<TweenScale>());
            m_letters.Add(letter);
            button.Require<Button>().Area.Pressed += () => OnLetterClicked(letter);
        }
    }

    public void GenerateLettersForWord(HangmanRules rules)
    {
        var offer = rules.Offer(m_letters.Count);
        for (var i = 0; i < m_letters.Count; i++)
        {
            m_letters[i].Label.Text = i < offer.Count ? offer[i].ToString(CultureInfo.InvariantCulture) : "";
            m_letters[i].Shrinking.ToStart();
            m_letters[i].Shrinking.Enabled = false;
        }
    }

    // The letters are also on the keyboard.
    protected override void OnFrameStep()
    {
        foreach (var letter in m_letters)
            if (m_game.TakesLetters && Stage.Input.WasTyped(letter.Label.Text))
                OnLetterClicked(letter);
    }

    private void OnLetterClicked((Label Label, TweenScale Shrinking) letter)
    {
        if (letter.Label.Text.Length != 1 || letter.Shrinking.Progress > 0 || letter.Shrinking.Enabled)
            return;
        letter.Shrinking.PlayForward();
        m_game.CheckSolution(letter.Label.Text[0]);
    }
}
