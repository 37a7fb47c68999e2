using System.Text;
using Nuvra.Client.API;
using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Protocol;

namespace Nuvra.Play.Tests;

/// <summary>Whatever breaks on the way from a cold start into the world, there is a way back.</summary>
[Collection("One game at a time")]
public class StartTests
{
    private const float LongestStart = 30;

    private static bool IsInWorld => Game.instance is { idle: true };

    [Theory]
    [InlineData("en_US", "OK")]
    [InlineData("he_IL", "רושיא")]
    public void A_fresh_profile_gets_into_the_world_without_a_click(string locale, string ok)
    {
        using var game = new TestGame(locale);
        game.RunUntil(() => IsInWorld, LongestStart);
        PopupManager.Instance!.Show("OkNotificationPopup", null, "POPUP_EXIT_CONFIRMATION", false);
        game.Run(0.5f);
        Assert.Equal(ok, game.TextOf("OkNotificationPopup/Panel/OkButton/OkLabel"));
    }

    [Fact]
    public void Without_a_server_the_player_can_try_again()
    {
        using var game = new TestGame(serverIsUp: false);
        game.RunUntil(() => State == Loader.State.ERROR_CONNECTION, 10);
        game.Run(0.1f);
        Assert.Contains(game.Stage.Lookup.All<Label>(), static label => label.Text.EndsWith("verify the network\nconnection.", StringComparison.Ordinal));
        PressButton(game);
        game.RunUntil(() => State == Loader.State.ERROR_CONNECTION, 10);
        game.Network.Start();
        PressButton(game);
        game.RunUntil(() => IsInWorld, LongestStart);
    }

    [Theory]
    [InlineData(Loader.State.CONNECTING_GATEWAY)]
    [InlineData(Loader.State.LOADING_MAIN)]
    [InlineData(Loader.State.LOADING_MAIN_DELAY)]
    [InlineData(Loader.State.INITIALIZING_MANAGERS)]
    [InlineData(Loader.State.INITIALIZING_MANAGERS_DELAY)]
    [InlineData(Loader.State.FETCHING_REMOTE_DATA)]
    [InlineData(Loader.State.FETCHING_ADDITIONAL_PACKAGES)]
    [InlineData(Loader.State.LOADING_UI)]
    [InlineData(Loader.State.INITIALIZING_UI)]
    [InlineData(Loader.State.INITIALIZING_REMOTE)]
    [InlineData(Loader.State.FADING_OUT)]
    public void A_connection_that_breaks_during_the_start_comes_back(Loader.State during)
    {
        using var game = new TestGame();
        game.Expect("Unload main");
        game.RunUntil(() => State == during, 10);
        game.Network.Close(gateway: true, 0, "The connection broke");
        game.RunUntil(() => State == Loader.State.ERROR_CONNECTION, 10);
        PressButton(game);
        game.RunUntil(() => IsInWorld, LongestStart);
        Assert.Single(game.Stage.Lookup.All<Game>());
    }

    [Theory]
    [InlineData(Loader.State.INITIALIZING_MANAGERS)]
    [InlineData(Loader.State.INITIALIZING_UI)]
    public void A_computer_that_sleeps_during_the_start_goes_on_with_it(Loader.State during)
    {
        using var game = new TestGame();
        game.RunUntil(() => State == during, 10);
        game.FrameSeconds = 600;
        game.Step(new FrameInput());
        game.FrameSeconds = TestGame.Frame;
        game.RunUntil(() => IsInWorld, LongestStart);
    }

    [Fact]
    public void An_old_client_is_sent_to_the_new_one()
    {
        using var game = new TestGame();
        game.RunUntil(() => State == Loader.State.CONNECTING_GATEWAY, 10);
        game.Network.Close(gateway: true, CloseCode.UpdateRequired, "http://new.test");
        game.RunUntil(() => State == Loader.State.ERROR_UPDATE_REQUIRED, 5);
        Assert.Equal("http://new.test", TestGame.Loader!.updateAddress);
    }

    /// <summary>Each case: where the login stands, and which connection breaks.</summary>
    [Theory]
    [InlineData(Game.State.IdleGateway, true)]
    [InlineData(Game.State.AdvanceToRealmsScreen, true)]
    [InlineData(Game.State.ConnectGameServer, false)]
    [InlineData(Game.State.InitializingAfterLogin, false)]
    [InlineData(Game.State.RequestMailAuthenticationStatus, false)]
    [InlineData(Game.State.InitializingAvatar, false)]
    [InlineData(Game.State.EnteringGame, false)]
    public void A_connection_that_breaks_during_the_login_is_told_once_and_comes_back(Game.State during, bool gateway)
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.Expect("[EmoticonManager] Error getting");
        game.RunUntil(() => Game.instance?.state == during, LongestStart);
        game.Network.Close(gateway, 0, "The connection broke");
        game.RunUntil(() => game.Popup.Length > 0, 5);
        game.Run(0.5f);
        game.Click($"{game.Popup}/Panel/OkButton");
        game.RunUntil(() => IsInWorld, LongestStart);
        Assert.Equal("", game.Popup);
    }

    /// <summary>Each case: what comes in place of each file when it is first asked for.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData("<html>Please log in to the hotel's network</html>")]
    public void Each_download_may_be_lost_once(string? instead)
    {
        using var game = new TestGame();
        game.Expect("cannot be read");
        var lost = new HashSet<string>();
        game.Network.OnTheWay = (answer, address) =>
        {
            if (!lost.Add(address))
                return;
            if (instead == null)
                answer.Error = "The line broke";
            else
                answer.Bytes = Encoding.UTF8.GetBytes(instead);
        };
        game.RunUntil(() => IsInWorld, LongestStart * 2);
        Assert.NotEmpty(lost);
    }

    /// <summary>None of it is asked for again.</summary>
    [Fact]
    public void A_line_that_is_away_for_a_while_takes_neither_movements_nor_boosts_nor_stickers_with_it()
    {
        using var game = new TestGame();
        var lost = new List<string>();
        game.Network.OnTheWay = (answer, address) =>
        {
            if (!(address.Contains("/avatar-model") || address.Contains("/buffs-") || address.Contains("/emoticons-")) || lost.Count(other => other == address) == 8)
                return;
            lost.Add(address);
            answer.Error = "The line broke";
        };
        game.RunUntil(() => IsInWorld, LongestStart);
        game.RunUntil(() => BuffsManager.instance!.ready && Stickers().Exists(static sticker => sticker.Object.Find("Emoticon")!.Require<SpriteWidget>().Atlas != null), 20);
        Assert.Equal(24, lost.Count);
        Assert.True(Player.instance!.avatar!.anim.isPlaying);

        List<UIStickerElement> Stickers() => game.Stage.Lookup.First<HudEmojiSelection>()!.Object.GetAll<UIStickerElement>(withInactive: true);
    }

    [Fact]
    public void The_game_does_not_begin_without_its_texts()
    {
        using var game = new TestGame();
        game.Expect("there are no texts");
        game.Network.OnTheWay = static (answer, address) =>
        {
            if (address.Contains("/data_", StringComparison.Ordinal))
                answer.Error = "The line broke";
        };
        game.RunUntil(static () => State == Loader.State.ERROR_GENERAL, 40);
    }

    [Fact]
    public void Damaged_copies_of_packages_are_replaced_on_the_way_in()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra");
        try
        {
            using (var first = new TestGame(folder: folder.FullName))
                first.RunUntil(() => IsInWorld, LongestStart);
            var copies = Directory.GetFiles(Path.Combine(folder.FullName, "profile", "packages"));
            foreach (var copy in copies)
                File.WriteAllBytes(copy, File.ReadAllBytes(copy)[..^1]);
            using var second = new TestGame(folder: folder.FullName);
            second.Expect("cannot be read");
            second.RunUntil(() => IsInWorld, LongestStart);
            Assert.Equal(copies.Length, second.Network.Fetched.Count(static address => address.Contains("packages")));
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    [Fact]
    public void A_line_that_needs_minutes_only_takes_longer()
    {
        using var game = new TestGame();
        game.Network.Line = 4500;
        var time = 0;
        for (; !IsInWorld; time++)
        {
            Assert.True(time < 400, $"{game.Screen} {game.Popup} {State} {string.Join('\n', game.Log.TakeLast(10))}");
            game.Run(1);
        }
        Assert.True(time > 120, $"{time}");
    }

    /// <summary>On a slow line what came first is let go of before the last is there.</summary>
    [Fact]
    public void A_disk_that_keeps_no_packages_only_costs_time()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra");
        try
        {
            File.WriteAllText(Path.Combine(folder.CreateSubdirectory("profile").FullName, "packages"), "in their place");
            using var game = new TestGame(folder: folder.FullName);
            game.Network.Line = 50_000;
            game.RunUntil(() => IsInWorld, LongestStart);
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    [Fact]
    public void Only_packages_that_changed_are_downloaded_again()
    {
        var folder = Directory.CreateTempSubdirectory("nuvra");
        try
        {
            using (var first = new TestGame(folder: folder.FullName))
                first.RunUntil(() => IsInWorld, LongestStart);
            var changed = Directory.GetFiles(folder.FullName, "ui_menus_*", SearchOption.AllDirectories).Single(static file => file.Contains("packages"));
            File.Move(changed, changed[..^RemotePackage.HASH_LENGTH] + new string('0', RemotePackage.HASH_LENGTH));
            using var second = new TestGame(folder: folder.FullName);
            second.RunUntil(() => IsInWorld, LongestStart);
            Assert.Equal([Path.GetFileName(changed)], second.Network.Fetched.FindAll(static address => address.Contains("packages")).Select(Path.GetFileName));
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }

    [Fact]
    public void A_server_that_restarts_during_play_lets_the_player_back_in()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => IsInWorld, LongestStart);
        game.Network.Stop();
        game.RunUntil(() => game.Popup == "ErrorNotificationPopup", 5);
        // It comes back with newer packages, under other names.
        PackageManager.instance!["london-landing"]!.remote = new() { name = "london-landing", url = "packages/", file = "london-landing_old", hash = "old" };
        game.Network.Start();
        game.RunUntil(() => game.ClickAway() && IsInWorld, LongestStart);
        ChatManager.instance!.EnterRoom("london-landing", null);
        game.RunUntil(() => IsInWorld && Player.instance!.avatar!.data!.zone == "london-landing", LongestStart);
    }

    [Theory]
    [InlineData(0, "The connection broke", "ErrorNotificationPopup")]
    [InlineData(CloseCode.Banned, "4102444800000", "PermaBanPopup")]
    [InlineData(CloseCode.ConnectedElsewhere, "", "ErrorNotificationPopup")]
    [InlineData(CloseCode.Inactive, "", "ErrorNotificationPopup")]
    [InlineData(CloseCode.Kicked, "", "ErrorNotificationPopup")]
    [InlineData(CloseCode.NoAvatar, "", "ErrorNotificationPopup")]
    public void Each_reason_to_leave_the_world_is_told_and_leads_back(int code, string reason, string popup)
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => IsInWorld, LongestStart);
        game.Network.Close(gateway: false, code, reason);
        game.RunUntil(() => game.Popup == popup, 5);
        game.RunUntil(() => game.ClickAway() && IsInWorld, LongestStart);
    }

    [Fact]
    public void A_lost_connection_that_is_still_being_told_does_not_end_the_next_session()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => IsInWorld, LongestStart);
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup.Length > 0, 5);
        // As a zone does that cannot be built.
        Game.instance!.ForceDisconnect(Game.DisconnectState.Normal);
        game.RunUntil(() => !IsInWorld, 5);
        game.RunUntil(() => IsInWorld, LongestStart);
        Assert.Equal("", game.Popup);
    }

    private static Loader.State? State => TestGame.Loader?.state;

    private static void PressButton(TestGame game)
    {
        game.Run(0.2f);
        TestGame.Loader!.PressButton();
        game.Run(0.1f);
    }
}
