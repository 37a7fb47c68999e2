using Nuvra.Activities.Hangman;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class HangmanTests
{
    [Theory]
    [InlineData("en_US")]
    [InlineData("he_IL")]
    public void Words_bring_points_until_wrong_letters_have_melted_all_the_ice(string locale)
    {
        using var game = new TestGame(locale);
        game.EnterWorld();
        ActivityTests.Start(game, "activity-hangman");
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<HangmanGame>()!;
        var letters = game.Stage.Lookup.First<HangmanLetters>()!.Object.Children;
        var ice = game.Stage.Lookup.First<HangmanIce>()!.Object.Children;

        for (var word = 1; word <= 2; word++)
        {
            game.RunUntil(() => played.state == HangmanGame.State.Running, atMost: 5);
            while (!played.Rules.IsSolved)
                Press(isRight: true, isTyped: word == 2);
            game.RunUntil(() => played.state == HangmanGame.State.Winning, atMost: 1);
            Assert.InRange(activity.score, word * 100 - 20, word * 100);
        }
        for (var strike = 1; strike <= ice.Count; strike++)
        {
            Press(isRight: false);
            game.Run(0.8f);
            Assert.Equal(ice.Count - strike, ice.Count(static piece => piece.LocalScale.Y > 0.5f));
        }
        Assert.Equal(HangmanGame.State.Losing, played.state);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 5);
        Assert.InRange(activity.score, 180, 220);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.All(ice, static piece => Assert.Equal(1, piece.LocalScale.Y));
        // Whoever leaves before a word is solved has nothing.
        game.Click("HangmanScreen/HangmanExitButton");
        Assert.Equal(0, activity.score);

        // Whoever leaves right after the last letter does not.
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        do
            Press(isRight: true);
        while (!played.Rules.IsSolved);
        game.Click("HangmanScreen/HangmanExitButton");
        Assert.InRange(activity.score, 80, 100);

        void Press(bool isRight, bool isTyped = false)
        {
            game.RunUntil(() => played.state == HangmanGame.State.Running, atMost: 5);
            var button = letters.First(letter => letter.LocalScale.X > 0.5f && Text(letter) is [var sign] && isRight == played.Rules.Word.Contains(sign));
            if (isTyped)
                game.Step(new FrameInput().Type(Text(button).ToLowerInvariant()));
            else
                game.Click(button.Path);
            Assert.Equal(HangmanGame.State.Checking, played.state);
        }

        static string Text(SceneObject letter) => letter.Child("LetterLabel")!.Require<Label>().Text;
    }
}
