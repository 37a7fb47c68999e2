using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Life.Tests;

/// <summary>One's own passport, and somebody else's.</summary>
[Collection("One game at a time")]
public sealed class PassportTests
{
    private static bool IsInWorld => Game.instance is { idle: true };

    private static AvatarModel Own => Player.instance!.avatar!.data!;

    private static LuggageScreen Passport => LuggageScreen.instance!;

    private static string Background => Passport.Object.Find("AvatarModelBackground")!.Require<PictureWidget>().Texture!.Name;

    [Fact]
    public void Ones_own_passport_shows_the_living_figure_and_keeps_what_one_chooses()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var (figure, home) = (Player.instance!.avatar!.visual.Object, Player.instance.avatar.visual.Object.Parent);
        game.Click("LuggageButton");
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdlePlayer, 5);
        Assert.Equal("AvatarModelContainer", figure.Parent!.Name);
        Assert.Equal(Own.name, game.TextOf("NameTagLabel"));
        Assert.True(Own.HasTrackedEvent("statistics::weekly_gold") && Own.HasTrackedEvent("statistics::alltime_bronze"));

        game.Click("BackgroundCatalogButton");
        game.RunUntil(() => game.Stage.Lookup.All<AvatarBackgroundItem>().Count(static item => item.texture != null) == 12, 5);
        game.Click("passport_back_reef");
        game.Run(0.5f);
        game.Click("PopupExitButton");
        Assert.Equal(8, Own.GetTrackedEvent("passport_background_index"));
        Assert.EndsWith("passport_back_reef", Background, StringComparison.Ordinal);

        // A sticker leaves the quick bar, and comes back to its end.
        Own.AddEmoticon("emoticon_001");
        Own.AddEmoticon("emoticon_006");
        game.Click("StickersTabButton");
        game.RunUntil(() => Passport.Object.GetAll<StickersTab>() is [{ state: StickersTab.State.Idle }], 5);
        Assert.False(figure.Live);
        var sticker = Passport.Object.GetAll<EmoticonCatalogItem>().First(static cell => Own.SelectedEmoticon(cell.data!.name));
        game.Click($"{sticker.Object.Name}/SelectToggle");
        game.ClickAgain();
        Assert.DoesNotContain(sticker.data!.name, Own.inventory.emoticonbar);
        game.Run(0.5f);
        game.Click($"{sticker.Object.Name}/SelectToggle");
        Assert.Equal(sticker.data.name, Own.inventory.emoticonbar[^1]);
        game.Click(sticker.Object.Name);
        Assert.Equal("EmoticonObtainPopup", game.Popup);
        game.RunUntil(game.ClickAway, 5);

        game.Click("LuggageScreen/ExitButton");
        game.RunUntil(() => game.Screen == "HUD", 5);
        Assert.Same(home, figure.Parent);
    }

    [Fact]
    public void Thanks_for_a_report_that_come_late_close_nothing_else()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var popups = PopupManager.Instance!;
        popups.Show("ReportUserPopup", null, game.Meet().Avatar, false);
        game.Run(0.5f);
        game.Click("Option3");
        game.Click("SubmitReportButton");
        popups.Back();
        popups.Show("MatchmakingPopup", null, false);
        game.RunUntil(() => game.Popup == "OkNotificationPopup", 5);
        game.Run(0.5f);
        game.Click("OkNotificationPopup/Panel/OkButton");
        Assert.Equal("MatchmakingPopup", game.Popup);
    }

    [Fact]
    public void Somebody_elses_passport_offers_friendship_a_visit_and_help()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var other = game.Meet();
        other.Get("avatar/update_delta", new { avatar = new { rooms = """[{"zoneId":"viz-room-1"}]""", trackedEvents = """[{"name":"passport_background_index","value":5}]""" } });
        var medals = Own.trackedEvents.Where(static entry => entry.name!.Contains("gold", StringComparison.Ordinal)).ToArray();
        Open(game, other);
        Assert.False(Passport.Object.Find("BackgroundCatalogButton")!.Live);
        Assert.EndsWith("passport_back_snow", Background, StringComparison.Ordinal);

        game.Click("AddFriendButton");
        game.ClickAgain();
        Assert.True(Own.IsFriend(other.Avatar));
        game.Run(0.5f);
        game.Click("RemoveFriendButton");
        Assert.False(Own.IsFriend(other.Avatar));

        // Friends of others are their own business.
        game.Click("FriendsTabButton");
        game.RunUntil(() => Passport.Object.GetAll<PassportTab>().Count == 1, 5);
        game.RunUntil(() => Passport.Object.Find("ReportUserButton")!.Live, 5);
        game.Click("ReportUserButton");
        game.Click("Option3");
        game.Run(0.5f);
        game.Click("SubmitReportButton");
        game.RunUntil(() => game.Popup == "OkNotificationPopup", 5);
        game.RunUntil(game.ClickAway, 5);
        Assert.Equal("", game.Popup);
        Assert.False(Passport.Object.Find("ReportUserButton")!.Live);
        Assert.True(Passport.Object.Find("AvatarModelContainer")!.Live);
        // Their places are not the player's medals.
        Assert.Equal(medals, Own.trackedEvents.Where(static entry => entry.name!.Contains("gold", StringComparison.Ordinal)));

        game.Click("CityObjectViz/HomeButton");
        game.RunUntil(() => IsInWorld && game.Screen == "HUD" && PlayerRoomManager.instance!.owner == other.Avatar, 30);

        // From there, a room that looks alike is still another one.
        Own.AddRoom("viz-room-1");
        game.Click("LuggageButton");
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdlePlayer, 5);
        game.Click("CityObjectViz/HomeButton");
        game.RunUntil(() => IsInWorld && game.Screen == "HUD" && PlayerRoomManager.instance!.owner == Own.guid, 30);

        // Who is there already stays.
        game.Click("LuggageButton");
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdlePlayer, 5);
        game.Click("CityObjectViz/HomeButton");
        game.Run(0.2f);
        Assert.Equal("LuggageScreen", game.Screen);
    }

    private static void Open(TestGame game, TestClient other)
    {
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, other.Avatar);
        game.RunUntil(() => Passport.state == LuggageScreen.States.IdleRemote, 5);
        game.Run(0.5f);
    }
}
