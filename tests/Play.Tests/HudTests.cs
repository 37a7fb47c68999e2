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
        game.Run(4.5f);
        game.Click("AnimationSelectionRightButton");
        game.Run(4.5f);
        Assert.True(bar.Visible);
        game.Run(0.7f);
        Assert.False(bar.Visible);
    }

    [Fact]
    public void Levels_gained_elsewhere_are_told_one_after_the_other()
    {
        using var game = InTheWorld();
        var told = TellLevels(game);
        Avatar.SetExpAtZone("general", 3.5f);
        Avatar.SetExpAtZone("viz", 1);
        Avatar.SetExpAtZone("london", 2.2f);
        ComeBack(game);
        Assert.Equal(["LevelUpPopup 1", "LevelUpPopup 2", "LevelUpPopup 3", "LocalLevelUpPopup london", "LocalLevelUpPopup viz"], told);

        ComeBack(game);
        Assert.Equal(5, told.Count);

        // Somebody else's levels are no news.
        Avatar.name = "Another";
        Avatar.SetExpAtZone("general", 9);
        Avatar.SetExpAtZone("viz", 7);
        ComeBack(game);
        Assert.Equal(5, told.Count);
    }

    [Fact]
    public void A_level_gained_here_is_told_at_once()
    {
        using var game = InTheWorld();
        var told = TellLevels(game);
        Avatar.SetExpAtZone("general", 1);
        Levels.Raise("general", 1);
        CloseAll(game);
        Levels.Raise("kruger", 4);
        CloseAll(game);
        Assert.Equal(["LevelUpPopup ", "LocalLevelUpPopup kruger"], told);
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

    private static TestGame InTheWorld()
    {
        var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD", atMost: 30);
        game.Run(0.1f);
        return game;
    }

    private static void ComeBack(TestGame game)
    {
        MenuManager.Instance!.SetScreen("SettingsScreen", false);
        game.Run(0.1f);
        MenuManager.Instance.Back();
        CloseAll(game);
    }

    private static void CloseAll(TestGame game)
    {
        while (PopupManager.Instance!.GetCurrentPopup() is LevelPopup popup)
        {
            game.Run(0.1f);
            popup.Close();
        }
        game.Run(0.1f);
    }

    /// <summary>Puts popups of its own in the place of those for new levels, and lists what they are told to say.</summary>
    private static List<string> TellLevels(TestGame game)
    {
        var told = new List<string>();
        foreach (var name in new[] { "LevelUpPopup", "LocalLevelUpPopup" })
        {
            var popup = game.Stage.Create(name, game.Stage.Lookup.ByName("PopupsContainer")).Add<LevelPopup>();
            popup.Told = told;
            popup.Init();
            PopupManager.Instance!.Register(name, popup);
        }
        return told;
    }

    private sealed class LevelPopup : PopupBase
    {
        public List<string> Told { get; set; } = [];

        public void Close()
        {
            var callback = m_callback;
            m_popupManager!.Back();
            callback?.Invoke(false, null);
            if (Object.Name == "LevelUpPopup")
                ((HUD)MenuManager.Instance!.GetScreen("HUD")!).TriggerRewards();
        }

        protected override void OnInit() { }

        protected override void OnShow(string? param) => Told.Add($"{Object.Name} {param}");

        protected override void OnHide() { }

        protected override void OnUpdate() { }

        protected override void OnButtonClicked(string name) { }
    }

    /// <summary>Says what the manager of levels says.</summary>
    private sealed class Levels : PlayerLevelManager
    {
        public static void Raise(string expId, int newLevel) => RaiseLevelUp(expId, newLevel);
    }
}
