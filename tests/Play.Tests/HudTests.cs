using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public class HudTests
{
    private readonly HashSet<string> m_answered = [];

    [Fact]
    public void No_button_is_without_an_answer()
    {
        using var game = InTheWorld();
        var hud = MenuManager.Instance!.GetCurrentScreen()!.Object;
        foreach (var name in hud.GetAll<Button>().Where(static button => button.Object.GetAbove<SlidingBar>() == null).Select(static button => button.Object.Name).ToArray())
            Answers(game, name);
        Assert.Contains("MapButton", m_answered);
        foreach (var name in new[] { "Animation1", "Animation8" })
            Answers(game, name, "AnimationsButton");
        Answers(game, "EmojiAlbumButton", "EmojiToggleButton");
        foreach (var name in new[] { "MULTIPLAYER_GAME:mp-activity-trivia", "MULTIPLAYER_GAME:mp-activity-fourinrow", "GAME_INFO:mp-activity-fourinrow" })
            Answers(game, name, "MultiplayerButton");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_sentence_outlives_the_popup_that_comes_between(bool isFast)
    {
        using var game = InTheWorld();
        var other = game.Meet();
        game.Click("ChatInput");
        game.Run(0.5f);
        if (isFast)
            game.Step(new FrameInput().Type("I don't know!").Press(Key.Enter).Release(Key.Enter));
        else
        {
            game.Step(new FrameInput().Type("I don'"));
            game.Run(0.5f);
            game.Type("");
            Assert.Equal("", game.Popup);
            game.Run(0.1f);
            game.Type("t know!");
        }
        game.Run(0.5f);
        Assert.Contains(other.Heard(), static message => (string?)message["text"] == "I dont know!");
        Assert.Equal(isFast ? "ErrorNotificationPopup" : "", game.Popup);
    }

    [Fact]
    public void A_sticker_leaves_its_senders_words_free()
    {
        using var game = InTheWorld();
        var me = Player.instance!.avatar!;
        me.Speak("Look, a duck!");
        me.PlayEmoticon("emoticon_001");
        game.Run(0.2f);
        var words = game.Stage.Lookup.All<ChatBubble>().Select(static bubble => bubble.Object.Find("ChatBackground")).Single(static words => words is { Live: true })!;
        var sticker = game.Stage.Lookup.First<Emoticon>()!.Object;
        for (var i = 0; i < 4; i++)
        {
            game.Run(0.5f);
            Assert.False(Place(words).Overlaps(Place(sticker)));
        }

        Rect Place(SceneObject shown)
        {
            var place = shown.Require<SpriteWidget>().LocalRect;
            var one = game.Stage.Cameras.Main!.ToScreen(shown.ToWorld(new(place.X, place.Y, 0)));
            var other = game.Stage.Cameras.Main.ToScreen(shown.ToWorld(new(place.Right, place.Top, 0)));
            return new Rect(Math.Min(one.X, other.X), one.Y, Math.Abs(other.X - one.X), other.Y - one.Y);
        }
    }

    [Fact]
    public void Once_a_line_is_spoken_the_world_comes_back_without_a_jolt()
    {
        using var game = InTheWorld();
        game.Click("ChatInput");
        game.Run(0.7f);
        game.Type("Hello!");
        var covered = 1f;
        for (var i = 0; i < 15; i++)
        {
            var now = game.Stage.Cameras.Main!.Viewport.Y;
            Assert.InRange(now, 0, covered);
            // There is nothing but black between the world and what covers its lower part.
            var shelf = game.Stage.Lookup.ByName("ChatShelf") is { Live: true } shown ? shown.LocalPosition.Y : 0;
            Assert.InRange(now * InterfaceRoot.UsualHeight, 0, Math.Max(0, KeyboardManager.instance!.DeltaFromClosedHeight()) + shelf + 1);
            covered = now;
            game.Run(TestGame.Frame);
        }
        Assert.Equal(0, covered);

        // Nor is it cut off behind a screen that is opened meanwhile.
        game.Click("ChatInput");
        game.Run(0.7f);
        game.Type("Hello!");
        game.Run(0.1f);
        Assert.NotEqual(0, game.Stage.Cameras.Main!.Viewport.Y);
        game.Click("SettingsButton");
        Assert.Equal(0, game.Stage.Cameras.Main.Viewport.Y);
    }

    [Fact]
    public void A_click_shorter_than_a_frame_on_the_drawn_Enter_ends_the_writing()
    {
        using var game = InTheWorld();
        game.Click("ChatInput");
        game.Run(0.7f);
        game.Step(new FrameInput().Type("Hello!"));
        game.Step(new FrameInput { Pointer = new SimulatedPointer(game.Stage, game.Step).PlaceOf("Enter"), Pressed = true, Released = true });
        game.Run(0.5f);
        game.Click("SettingsButton");
        Assert.Equal("SettingsScreen", game.Screen);
    }

    [Fact]
    public void Escape_closes_one_thing_at_a_time_and_then_asks()
    {
        using var game = InTheWorld();
        var bar = game.Stage.Lookup.First<HudAnimationSelection>()!;
        game.Click("SettingsButton");
        Escape();
        Assert.Equal("HUD", game.Screen);
        game.Click("AnimationsButton");
        game.Run(0.5f);
        Escape();
        Assert.False(bar.Visible);
        game.Click("ChatInput");
        game.Run(0.5f);
        Escape();
        Assert.Null(InputKeyboardBridge.instance!.CurrentlySelectedInput);
        Assert.Equal("", game.Popup);
        Escape();
        Assert.Equal("ExitConfirmationPopup", game.Popup);
        Escape();
        Assert.Equal("", game.Popup);

        void Escape()
        {
            game.Step(new FrameInput().Press(Key.Escape).Release(Key.Escape));
            game.Run(0.5f);
        }
    }

    [Fact]
    public void A_bar_hides_when_nobody_uses_it()
    {
        using var game = InTheWorld();
        var bar = game.Stage.Lookup.First<HudAnimationSelection>()!;
        game.Click("AnimationsButton");
        game.Run(0.5f);
        // Whoever points at it is choosing.
        var choosing = new FrameInput { Pointer = new SimulatedPointer(game.Stage, game.Step).PlaceOf("Animation3") };
        for (var time = 0f; time < 6; time += TestGame.Frame)
            game.Step(choosing);
        game.Run(4.5f);
        game.Click("AnimationSelectionRightButton");
        game.Run(4.5f);
        Assert.True(bar.Visible);
        game.Run(0.7f);
        Assert.False(bar.Visible);
    }

    [Fact]
    public void Levels_gained_elsewhere_are_told_one_after_the_other_and_pay_once()
    {
        using var game = InTheWorld(isFirstLevelNew: true);
        // The first one is being told already.
        var coins = Avatar.GetCurrencyBalance("coins") - 100;
        Avatar.SetExpAtZone("general", 3.5f);
        Avatar.SetExpAtZone("viz", 1);
        Avatar.SetExpAtZone("london", 2.2f);
        Assert.Equal(["1", "2", "3", "London", "Viz"], ComeBack(game));
        Assert.Equal((coins + 300, true), (Avatar.GetCurrencyBalance("coins"), Avatar.inventory.HasWearableItem("star-glasses", null)));
        Assert.Empty(ComeBack(game));

        // Somebody else's levels are no news.
        Avatar.name = "Another";
        Avatar.trackedEvents = [];
        Avatar.SetExpAtZone("general", 9);
        Avatar.SetExpAtZone("viz", 7);
        Assert.Empty(ComeBack(game));

        // Whoever left before the popup came is told of the level the next time.
        Avatar.name = "A third";
        Avatar.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, 8);
        Assert.Equal(["9"], ComeBack(game));
        Assert.Equal(coins + 400, Avatar.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void Levels_gained_here_are_told_at_once()
    {
        using var game = InTheWorld();
        var coins = Avatar.GetCurrencyBalance("coins");
        PlayerLevelManager.instance!.AddExpToCurrentPlayer("general", 1000);
        PlayerLevelManager.instance.AddExpToCurrentPlayer("kruger", 70);
        Assert.Equal(["Kruger", "2", "3"], CloseAll(game));
        Assert.Equal(coins + 200, Avatar.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void A_level_that_a_broken_line_kept_from_being_told_is_told_and_paid_afterwards()
    {
        using var game = InTheWorld();
        game.Expect("Client deauthorized");
        var coins = Avatar.GetCurrencyBalance("coins");
        // The popup waits for these to land.
        Avatar.AddCurrency("coins", 300);
        ((HUD)MenuManager.Instance!.GetCurrentScreen()!).TriggerRewards();
        PlayerLevelManager.instance!.AddExpToCurrentPlayer("general", 900);
        game.Run(0.2f);
        Assert.Equal("", game.Popup);
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup == "ErrorNotificationPopup", 5);
        game.ClickAway();
        game.RunUntil(() => game.Popup == "LevelUpPopup" && game.Screen == "HUD", 30);
        Assert.Equal(["2", "3"], CloseAll(game));
        Assert.Equal(coins + 500, Avatar.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void Experience_is_counted_up_and_a_citys_bar_goes_again()
    {
        using var game = InTheWorld();
        var city = game.Stage.Lookup.First<LocalXpProgressionBar>()!;
        Avatar.SetExpAtZone("kruger", 1);
        // At first it takes in what there is, a city each frame.
        game.Run(0.5f);
        Assert.Equal("0/270", game.TextOf("ProgressionBar/XPLabel"));
        PlayerLevelManager.instance!.AddExpToCurrentPlayer("general", 135);
        game.Run(1);
        Assert.InRange(int.Parse(game.TextOf("ProgressionBar/XPLabel").Split('/')[0]), 40, 95);
        game.Run(1.2f);
        Assert.Equal("135/270", game.TextOf("ProgressionBar/XPLabel"));

        PlayerLevelManager.instance.AddExpToCurrentPlayer("viz", 30);
        ((HUD)MenuManager.Instance!.GetCurrentScreen()!).CheckHUDEvents();
        game.Run(3.5f);
        Assert.Equal("30/60", game.TextOf("LocalXpProgressionBar/XPLabel"));
        Assert.True(city.Object.LocalPosition.Y < 0);
        game.Run(2);
        Assert.Equal(LocalXpProgressionBar.State.Idle, city.state);
        Assert.True(city.Object.LocalPosition.Y > 0);

        // Whoever plays next sees nothing of what the last one earned, and has not earned here what they have more.
        PlayerLevelManager.instance.AddExpToCurrentPlayer("viz", 10);
        ((HUD)MenuManager.Instance.GetCurrentScreen()!).CheckHUDEvents();
        game.Run(1.5f);
        Assert.Equal(LocalXpProgressionBar.State.CountXp, city.state);
        Assert.InRange(int.Parse(game.TextOf("LocalXpProgressionBar/XPLabel").Split('/')[0]), 30, 39);
        Avatar.name = "Sister";
        Avatar.SetExpAtZone("viz", 0.9f);
        Avatar.SetExpAtZone("general", 1.9f);
        ((HUD)MenuManager.Instance.GetCurrentScreen()!).CheckHUDEvents();
        game.Run(0.5f);
        Assert.Equal("243/270", game.TextOf("ProgressionBar/XPLabel"));
        Assert.Equal(LocalXpProgressionBar.State.Idle, city.state);
        Assert.True(city.Object.LocalPosition.Y > 0);
    }

    private static Client.Data.AvatarModel Avatar => Player.instance!.avatar!.data!;

    private void Answers(TestGame game, string button, string? after = null)
    {
        if (after != null)
            game.Click(after);
        game.Run(0.5f);
        var before = Look(game);
        game.Click(button);
        game.Run(0.1f);
        Assert.True(before != Look(game), $"Nothing answers {button}");
        m_answered.Add(button);
        PopupManager.Instance!.CloseAllPopups();
        MenuManager.Instance!.SetScreen("HUD", true);
        game.Run(0.1f);
    }

    private static string Look(TestGame game) =>
        $"{game.Screen} {game.Popup} {string.Join(' ', game.Stage.Lookup.All<SlidingBar>().Select(static bar => bar.Visible))} {game.Stage.Lookup.ByName("MultiplayerGamesContainer")} {Player.instance!.avatar!.visual.avatarAnimation!.Current}";

    private static TestGame InTheWorld(bool isFirstLevelNew = false)
    {
        var game = new TestGame { IsFirstLevelNew = isFirstLevelNew };
        game.RunUntil(() => game.Screen == "HUD", atMost: 30);
        game.Run(0.1f);
        return game;
    }

    private static List<string> ComeBack(TestGame game)
    {
        MenuManager.Instance!.SetScreen("SettingsScreen", false);
        game.Run(0.1f);
        MenuManager.Instance.Back();
        return CloseAll(game);
    }

    /// <summary>Presses the button of each popup for a new level, and lists the levels and cities that they told of.</summary>
    private static List<string> CloseAll(TestGame game)
    {
        var told = new List<string>();
        game.Run(0.1f);
        while (PopupManager.Instance!.GetCurrentPopup() is { } popup)
        {
            // Coins of the one before may still fly.
            game.RunUntil(() => popup.Object.Active, 3);
            told.Add(popup is GradeUpPopup ? popup.Object.Find("LevelLabel")!.Require<Label>().Text
                : popup.Object.GetAll<Label>().Single(static label => label.Object.Name == label.Object.Parent!.Name + "Label").Object.Parent!.Name);
            // It grows for a moment.
            game.Run(1.1f);
            game.Click($"{popup.Object.Name}/Panel/OkButton");
            game.Run(0.1f);
        }
        return told;
    }
}
