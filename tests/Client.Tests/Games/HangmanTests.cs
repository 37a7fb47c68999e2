/*
 * Checks the hangman rules by calling them directly: which letters show at the start, which are
 * offered, what a press gives and how words follow each other. Each test builds a HangmanRules
 * with a fixed seed, so a failing run can be repeated. Draw must be called before the word is
 * asked about, because it chooses that word.
 */
using Nuvra.Activities.Hangman;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class HangmanTests
{
    private static HangmanRules Draw(float hintRatio, string bank, params string[] words)
    {
        var rules = new HangmanRules([new HangmanGroup { category = "all", words = words }], hintRatio, bank, new RandomSource(7));
        rules.Draw();
        return rules;
    }

    [Theory]
    [InlineData("SEAL", 0, 0)]
    [InlineData("SEAL", 0.2f, 1)]
    [InlineData("WALRUS", 0.25f, 2)]
    [InlineData("SEAL", 1, 2)] // never the first and the last one
    [InlineData("OX", 1, 0)]
    public void Some_inner_letters_show_from_the_start(string word, float ratio, int hints)
    {
        // The range covers the places between the first and the last letter, so OX has none.
        // WALRUS at 0.25 comes to 1.5 letters and shows 2; SEAL at 1 comes to 4 but has only 2
        // inner ones.
        var rules = Draw(ratio, HangmanRules.BANK_EN, word);
        Assert.Equal(hints, Enumerable.Range(1, word.Length - 2).Count(rules.IsShown));
        Assert.False(rules.IsShown(0) || rules.IsShown(word.Length - 1));
    }

    [Theory]
    [InlineData("BANANA", HangmanRules.BANK_EN)]
    [InlineData("שלגיות", HangmanRules.BANK_HE)]
    [InlineData("תנינים", HangmanRules.BANK_HE)] // its last letter is not in the bank
    public void Wanted_letters_are_offered_and_others_that_are_nowhere_in_the_word(string word, string bank)
    {
        var rules = Draw(0.3f, bank, word);
        var offer = rules.Offer(18);
        // A letter with one place shown and another hidden, as can happen in BANANA, is still
        // wanted. One whose places all show must not be offered.
        var wanted = word.Where((_, place) => !rules.IsShown(place)).ToHashSet();
        Assert.Equal((18, 18), (offer.Count, offer.Distinct().Count()));
        Assert.Equal(wanted, offer.Where(word.Contains).ToHashSet());

        foreach (var letter in offer)
            Assert.Equal(wanted.Contains(letter), rules.Press(letter) > 0);
        Assert.True(rules.IsSolved);
        // The first letter is hidden at the start, so the loop has already pressed it and a second
        // press uncovers nothing.
        Assert.Equal(0, rules.Press(word[0]));
    }

    [Fact]
    public void No_word_comes_twice_before_all_have_been_there()
    {
        var groups = new HangmanGroup[] { new() { category = "one", words = ["SEAL"] }, new() { category = "three", words = ["LAKE", "SNOW", "MOON"] }, new() };
        var rules = new HangmanRules(groups, 0.2f, HangmanRules.BANK_EN, new RandomSource(1));
        for (var round = 0; round < 3; round++)
        {
            // Select is lazy: the four draws happen when Order runs through them. Sorting leaves
            // the order within a round open, and the group without words must add nothing.
            var drawn = Enumerable.Range(0, 4).Select(_ =>
            {
                rules.Draw();
                return $"{rules.Category} {rules.Word}";
            });
            Assert.Equal(["one SEAL", "three LAKE", "three MOON", "three SNOW"], drawn.Order());
        }
    }
}
