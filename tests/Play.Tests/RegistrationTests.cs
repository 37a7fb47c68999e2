using System.Text.RegularExpressions;
using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>An avatar is never lost: not by a game that ends in the wrong moment, and not by a forgotten password.</summary>
[Collection("One game at a time")]
public sealed class RegistrationTests
{
    private const string Password = "melon77";

    [Theory]
    [InlineData("en_US", null)]
    [InlineData("he_IL", null)]
    [InlineData("en_US", "dana7")]
    public void A_game_that_is_killed_while_an_avatar_gets_its_password_plays_the_same_avatar_at_the_next_start(string locale, string? newName)
    {
        var folder = Directory.CreateTempSubdirectory("nuvra").FullName;
        string? me = null;
        // The last thing that happens before somebody pulls the plug.
        foreach (var last in new Action<TestGame>[] { FillIn, Press, PressUnheard, Finish, static _ => { } })
        {
            using var game = new TestGame(locale, folder: folder);
            EnterWorld(game);
            Assert.Equal(me ??= Player.instance!.avatar!.guid, Player.instance!.avatar!.guid);
            last(game);
        }
        Assert.Equal(Password, Assert.Single(StoredSessionManager.instance!.allSessions).password);
        Directory.Delete(folder, recursive: true);

        void FillIn(TestGame game)
        {
            MenuManager.Instance!.SetScreen("RegisterScreen", false);
            game.Run(0.5f);
            if (newName != null)
            {
                game.Click("UnlockUsernameButton");
                game.ClickAgain();
                game.Type(newName);
            }
            game.Click("InputPassword");
            foreach (var letter in Password)
                game.Step(new FrameInput().Type(letter.ToString()));
            game.Run(0.1f);
        }

        void Press(TestGame game)
        {
            FillIn(game);
            game.Stage.Lookup.ByName("SubmitUserDetails1Button")!.Require<Button>().Click();
        }

        // The server has done it, and its answer never arrives.
        void PressUnheard(TestGame game)
        {
            Press(game);
            var guid = Player.instance!.avatar!.guid;
            Assert.True(SpinWait.SpinUntil(() =>
            {
                game.Network.Step();
                return !game.Network.Server.Accounts.FindByAvatar(guid)!.Temporary;
            }, 5000));
        }

        void Finish(TestGame game)
        {
            Press(game);
            game.RunUntil(() => game.Stage.Lookup.ByName("CompletePage") is { Live: true }, 5);
        }
    }

    [Fact]
    public void A_name_and_a_password_are_chosen_by_keys_alone_and_a_letter_replaces_what_was_forgotten()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra").FullName;
        using (var game = new TestGame(folder: folder))
        {
            EnterWorld(game);
            var me = Player.instance!.avatar!.guid;
            game.Network.Server.Avatars.Create("dana", "Female", 0, isRegistered: true);

            // Nobody knows a guest's password: settings lead to where it is chosen.
            Press("SettingsButton");
            Press("ChangeEmailButton");
            Answer("OkNotificationPopup");
            Press("SaveAvatarButton");
            Press("UnlockUsernameButton");
            foreach (var typed in (string[])["D", "a", "n"])
                game.Step(new FrameInput().Type(typed));
            Press("SubmitUserDetails1Button");
            AssertHint("NameError", "4 to 8");
            Press("InputUser");
            game.Type("");
            game.Type("a");
            game.Type("dana");
            AssertHint("PasswordError", "letters or numbers");
            // The drawn keyboard stays for whoever writes with that one.
            Press("Enter");
            Assert.Equal(KeyboardManager.States.Open, KeyboardManager.instance!.state);
            game.Type(Password);
            game.RunUntil(() => game.Stage.Lookup.ByName("NameError") is { Live: true }, 5);
            AssertHint("NameError", "Try: dana");
            Clear("InputUser");
            game.Type("Dana7");
            game.Type("");
            game.RunUntil(() => game.Stage.Lookup.ByName("CompletePage") is { Live: true }, 5);
            Press("LoginAfterRegisterButton");
            EnterWorld(game);
            Assert.Equal((me, "dana7"), (Player.instance!.avatar!.guid, Player.instance.avatar.data!.name));
            Assert.Equal("dana7", Assert.Single(StoredSessionManager.instance!.allSessions).username);

            Press("HUD/NotChat/AvatarManagerButton");
            Press("ChangeEmailButton");
            Press("InputEmail");
            game.Type("mum@home.example");
            game.Type("wrong");
            Answer("ErrorNotificationPopup");
            Press("InputPassword");
            game.Type(Password);
            Answer("OkNotificationPopup");
            Press("ResetPasswordButton");
            Assert.Equal("ResetPasswordScreen", game.Screen);
            Press("ResetPasswordScreen/Form/BackButton");

            Press("ChanageAvatarButton");
            Answer("OkCancelPopup");
            game.RunUntil(() => game.Screen == "LoginExistingScreen", 20);
            Press("ChooseAvatarPage/Login");
            Press("SendPasswordButton");
            Press("InputUser");
            game.Type("dana7 ");
            game.Type("mum@home.example");
            Answer("OkNotificationPopup");
            var letter = File.ReadAllText(Assert.Single(Directory.GetFiles(Path.Combine(folder, "server", "letters"))));
            Press("InputUser");
            game.Type("dana7 ");
            game.Type(Regex.Match(letter, "for you: (\\w+)").Groups[1].Value);
            EnterWorld(game);
            Assert.Equal(me, Player.instance!.avatar!.guid);
            Assert.DoesNotContain(game.Log, static line => line.Contains("mum@", StringComparison.Ordinal) || line.Contains(Password, StringComparison.Ordinal));

            void Press(string button)
            {
                game.Run(0.5f);
                game.Click(button);
                game.Run(0.5f);
            }

            void Clear(string input)
            {
                Press(input);
                for (var i = 0; i < 10; i++)
                    game.Step(new FrameInput().Press(Key.Backspace).Release(Key.Backspace));
            }

            void Answer(string popup)
            {
                game.RunUntil(() => game.Popup == popup, 5);
                game.Run(0.5f);
                game.Type("");
                game.Run(0.5f);
                // Enter is enough where there is nothing to decide.
                if (game.Popup == popup)
                    Press($"{popup}/Panel/OkButton");
            }

            void AssertHint(string error, string text) => Assert.Contains(text, game.TextOf($"{error}/Label"), StringComparison.Ordinal);
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Where_the_new_avatars_of_the_day_are_used_up_one_logs_in_with_an_old_one()
    {
        using var game = new TestGame();
        var (_, name, password) = Enumerable.Range(0, 20).Select(_ => game.Register(App.platform.Device.Id)).ToArray()[^1];
        game.RunUntil(() => game.Popup == "ErrorNotificationPopup", 30);
        game.Run(0.5f);
        game.Click("ErrorNotificationPopup/Panel/OkButton");
        game.RunUntil(() => game.Screen == "ChooseLoginRegisterScreen", 30);
        game.Run(0.5f);
        game.Click("ChooseLoginRegisterScreen/Panel/LoginButton");
        game.Run(0.5f);
        game.Click("InputUser");
        game.Type(name);
        game.Type(password);
        EnterWorld(game);
        Assert.Equal(name, Player.instance!.avatar!.data!.name);
    }

    private static void EnterWorld(TestGame game) => game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance is { ready: true }, 40);
}
