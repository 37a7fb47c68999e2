using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public class MenuTests
{
    [Theory]
    [InlineData("en_US", "EnglishOnly", "a Shift s Space d BackSpace !", "aS !")]
    [InlineData("en_US", "EmailCharacters", "q 1 EmailKey DotKey BackSpace BackSpace MailDomainKey", "q1@nuvra.com")]
    [InlineData("he_IL", "HebrewOnly", "ש ל ו ם Space ם BackSpace ?", "שלום ?")]
    [InlineData("he_IL", "Full", "LanguageKey q CharactersKey ! CharactersKey w 7", "q!w7")]
    public void The_drawn_keyboard_types_what_suits_the_field(string locale, string type, string keys, string typed)
    {
        using var game = InTheWorld(locale);
        var field = new Template($"<object name=\"Field\" use=\"builtin:input\" pos=\"0 300 0\"><HebrewInput inputType=\"{type}\"/></object>").Make(game.Stage, MenuManager.Instance!.GetCurrentScreen()!.Object);
        game.Run(0.1f);
        game.Click("Field");
        game.RunUntil(() => KeyboardManager.instance!.state == KeyboardManager.States.Open, atMost: 0.6f);
        foreach (var key in keys.Split(' '))
            game.Click(key);
        Assert.Equal(typed, field.Require<HebrewInput>().RawValue);

        game.Click("Enter");
        Assert.False(field.Require<TextInput>().Selected);
        game.RunUntil(() => KeyboardManager.instance!.state == KeyboardManager.States.Closed, atMost: 0.4f);
    }

    [Fact]
    public void The_drawn_keyboard_leaves_the_main_button_of_each_form_free()
    {
        using var game = InTheWorld();
        foreach (var screen in new[] { "LoginScreen", "RegisterScreen", "ResetPasswordScreen", "ChangeEmailScreen", "EmailValidationScreen" })
        {
            MenuManager.Instance!.SetScreen(screen, true);
            game.Run(0.1f);
            var field = MenuManager.Instance.GetCurrentScreen()!.Object.GetAll<TextInput>().Single(static field => field.MainButton != null);
            field.Selected = true;
            game.Run(0.6f);
            new SimulatedPointer(game.Stage, game.Step).PlaceOf(field.MainButton!.Object.Path);
        }
    }

    [Theory]
    [InlineData("en_US")]
    [InlineData("he_IL")]
    public void Each_tip_has_its_picture_its_icon_and_its_text(string locale)
    {
        using var game = InTheWorld(locale);
        var headlines = new HashSet<string>();
        for (var i = 0; i < 200; i++)
        {
            MenuManager.Instance!.SetScreen("LoadingScreen", true);
            var screen = MenuManager.Instance.GetCurrentScreen()!.Object;
            headlines.Add(game.TextOf("LoadingScreen/Tip/Headline"));
            Assert.NotEmpty(game.TextOf("LoadingScreen/Tip/Body"));
            Assert.Single(screen.Find("Slides")!.Children, static slide => slide.Active);
            Assert.Single(screen.Find("Icons")!.Children, static icon => icon.Active);
        }
        Assert.Equal(12, headlines.Count);
    }

    [Fact]
    public void Loudness_is_kept_when_the_slider_is_let_go()
    {
        using var game = InTheWorld();
        MenuManager.Instance!.SetScreen("SettingsScreen", false);
        game.Run(0.1f);
        game.Stage.Lookup.ByName("MusicSlider")!.Require<Slider>().Value = 0.5f;
        Assert.Equal(0.5f, MusicManager.instance!.GetVolume());
        Assert.False(Avatar.HasTrackedEvent("saved_music_volume"));

        game.Run(0.1f);
        game.Drag("MusicSlider/MusicThumb", new(140, 0));
        Assert.Equal(0.75f, MusicManager.instance.GetVolume(), 0.02f);
        Assert.Equal((int)(MusicManager.instance.GetVolume() * 100), Avatar.GetTrackedEvent("saved_music_volume"));
    }

    [Fact]
    public void A_form_that_was_sent_twice_leads_back_once()
    {
        using var game = InTheWorld();
        MenuManager.Instance!.SetScreen("SettingsScreen", false);
        MenuManager.Instance.SetScreen("ChangeEmailScreen", false);
        var form = MenuManager.Instance.GetCurrentScreen()!.Object;
        form.Find("InputEmail")!.Require<HebrewInput>().Fill("mum@home.example");
        form.Find("InputPassword")!.Require<HebrewInput>().Fill(StoredSessionManager.instance!.currentSession!.password);
        for (var i = 0; i < 2; i++)
            form.Find("SubmitButton")!.Require<Button>().Click();
        for (var i = 0; i < 2; i++)
        {
            game.RunUntil(() => game.Popup == "OkNotificationPopup", atMost: 5);
            game.Run(0.5f);
            game.Click("OkNotificationPopup/Panel/OkButton");
        }
        Assert.Equal(("", "SettingsScreen"), (game.Popup, game.Screen));
    }

    [Fact]
    public void Whoever_comes_back_to_confirm_an_address_finds_what_was_typed()
    {
        using var game = InTheWorld();
        MenuManager.Instance!.SetScreen("EmailValidationScreen", false);
        var address = MenuManager.Instance.GetCurrentScreen()!.Object.Find("EmailInput")!.Require<HebrewInput>();
        address.Fill("mum@home.example");
        MenuManager.Instance.Back();
        MenuManager.Instance.SetScreen("EmailValidationScreen", false);
        Assert.Equal("mum@home.example", address.RawValue);
    }

    [Fact]
    public void An_address_that_was_confirmed_meanwhile_counts_at_once()
    {
        using var game = InTheWorld();
        var coins = Avatar.GetCurrencyBalance("coins");
        game.Network.Server.Accounts.SetMail(Avatar.name!, "mum@home.example");
        MenuManager.Instance!.SetScreen("AvatarManagementScreen", false);
        game.RunUntil(() => Avatar.GetCurrencyBalance("coins") == coins + 250, atMost: 1);
        game.Click("ResetPasswordButton");
        Assert.Equal("ResetPasswordScreen", game.Screen);
    }

    [Theory]
    [InlineData("en_US", "For Parents")]
    [InlineData("he_IL", "להורים")]
    public void Our_pages_open_in_the_players_language_and_lead_back(string locale, string title)
    {
        using var game = InTheWorld(locale);
        MenuManager.Instance!.SetScreen("SettingsScreen", false);
        game.Run(0.1f);
        Assert.DoesNotContain(game.Stage.Lookup.All<Label>(), static label => label.Lines.Any(static line => line.Contains('…')) && !label.Text.Contains('…'));
        game.Click("ParentButton");
        Assert.Equal("WebScreen", game.Screen);
        game.RunUntil(() => game.Stage.Lookup.ByName("Heading") != null, atMost: 1);
        Assert.Contains(RightToLeft.Fix(title), game.TextOf("Content/Heading"));

        WebViewManager.instance!.Show("http://127.0.0.1:5000/pages/nothing");
        game.RunUntil(() => game.Stage.Lookup.ByName("Link") != null, atMost: 1);
        game.Click("WebScreen/ExitButton");
        Assert.Equal("SettingsScreen", game.Screen);
        game.Run(0.1f);
        Assert.Null(game.Stage.Lookup.ByName("WebPage"));
    }

    [Fact]
    public void The_chest_opens_counts_its_coins_once_and_ends_the_first_tour()
    {
        using var game = InTheWorld();
        Avatar.SetTrackedEvent("ftue", 1);
        var before = Avatar.GetCurrencyBalance("coins");
        MenuManager.Instance!.SetScreen("FTUEScreen", false);
        game.RunUntil(() => game.TextOf("CoinAmountLabel") == "500", atMost: 4);
        game.Click("FTUEScreen/Panel/OkButton");
        Assert.Equal(0, Avatar.GetTrackedEvent("ftue"));
        Assert.Equal(before + 500, Avatar.GetCurrencyBalance("coins"));
        // Once they have landed.
        game.RunUntil(() => game.Popup == "TutorialCompletePopup", atMost: 2);
        game.Run(0.5f);
        game.Click("TutorialCompletePopup/Panel/OkButton");
        Assert.Equal("", game.Popup);
    }

    private static Client.Data.AvatarModel Avatar => Player.instance!.avatar!.data!;

    private static TestGame InTheWorld(string locale = "en_US")
    {
        var game = new TestGame(locale);
        game.EnterWorld();
        return game;
    }
}
