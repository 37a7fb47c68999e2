using Nuvra.Client.Activities;
using Nuvra.Client.API;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>Each message is on its way for a while, and nobody waits for it.</summary>
[Collection("One game at a time")]
public sealed class SlowLineTests : IDisposable
{
    private readonly TestGame m_game = new();

    public SlowLineTests()
    {
        m_game.RunUntil(() => m_game.Screen == "HUD", 30);
        m_game.Run(0.5f);
    }

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Escape_stays_where_a_login_is_on_its_way()
    {
        m_game.Click("HUD/NotChat/AvatarManagerButton");
        m_game.Run(0.5f);
        m_game.Click("ChanageAvatarButton");
        m_game.Run(0.5f);
        m_game.Click("OkCancelPopup/Panel/OkButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        m_game.Run(0.5f);
        m_game.Click("StoredAvatar1");
        m_game.Run(0.6f);
        m_game.Network.Delay = static () => 1;
        m_game.Click("ChooseAvatarPage/Start");
        m_game.Step(new FrameInput().Press(Key.Escape).Release(Key.Escape));
        Assert.Equal("LoginExistingScreen", m_game.Screen);
    }

    [Fact]
    public void A_friends_passport_never_shows_ones_own_pages()
    {
        var friend = m_game.Network.Server.Avatars.Create("Dana", "Female", 1, isRegistered: true);
        m_game.Network.Delay = static () => 1;
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, friend);
        m_game.Run(0.5f);
        m_game.Click("PhotosTabButton");
        m_game.RunUntil(static () => LuggageScreen.instance!.state == LuggageScreen.States.IdleRemote, 5);
        Assert.Equal("Dana", m_game.TextOf("NameTagLabel"));
        m_game.Run(0.5f);
        m_game.Click("PhotosTabButton");
        m_game.Run(3);
        Assert.False(LuggageScreen.instance!.Object.Find("TakePhotoButton")!.Live);
    }

    [Fact]
    public void Thanks_for_a_report_put_no_figure_over_another_page()
    {
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, m_game.Meet().Avatar);
        var passport = LuggageScreen.instance!.Object;
        m_game.RunUntil(() => passport.Find("ReportUserButton")!.Live, 5);
        m_game.Click("ReportUserButton");
        m_game.Run(0.5f);
        m_game.Network.Delay = static () => 2;
        m_game.Click("Option3");
        m_game.Click("SubmitReportButton");
        m_game.Click("ReportExitButton");
        m_game.Run(0.5f);
        m_game.Click("PhotosTabButton");
        m_game.RunUntil(() => m_game.Popup == "OkNotificationPopup", 5);
        m_game.RunUntil(m_game.ClickAway, 5);
        Assert.False(passport.Find("AvatarModelContainer")!.Live);
    }

    [Fact]
    public void Who_presses_the_way_back_again_and_again_gets_there()
    {
        m_game.Network.Delay = static () => 1;
        ChatManager.instance!.EnterRoom("london-landing", null);
        m_game.Run(1);
        for (var i = 0; i < 10; i++)
        {
            if (m_game.Screen == "LoadingScreen")
                m_game.Click("LoadingScreen/ExitButton");
            m_game.Run(2);
        }
        Assert.Equal(("HUD", "viz-landing"), (m_game.Screen, Player.instance!.avatar!.data!.zone));
    }

    [Fact]
    public void Nobody_waits_before_a_place_for_pictures_that_it_does_not_need()
    {
        MissionTests.Travel(m_game, "london-landing");
        m_game.Network.Line = 500;
        PackageManager.instance!.GetAsset("avatar-icons:Icon_viz-gull-picture");
        ChatManager.instance!.EnterRoom("viz-landing", null);
        m_game.RunUntil(() => m_game.Screen == "HUD" && Player.instance!.avatar!.data!.zone == "viz-landing", 15);
    }

    [Fact]
    public void A_shop_that_was_opened_twice_stays_as_it_is_once_it_is_there()
    {
        Open();
        m_game.Click("ClothesCatalogScreen/ExitButton");
        m_game.Run(0.5f);
        m_game.Network.Delay = static () => 1;
        m_game.Click("ClothesCatalogButton");
        m_game.Run(0.5f);
        m_game.Click("ClothesCatalogScreen/ExitButton");
        m_game.Run(0.5f);
        Open();
        var page = m_game.Stage.Lookup.First<ClothesCatalogPage>();
        m_game.Run(3);
        Assert.Same(page, m_game.Stage.Lookup.First<ClothesCatalogPage>());

        void Open()
        {
            m_game.Click("ClothesCatalogButton");
            m_game.RunUntil(static () => MenuManager.Instance!.GetCurrentScreen() is ClothesCatalogScreen { state: ClothesCatalogScreen.State.Idle }, 7);
            m_game.Run(0.5f);
        }
    }

    [Fact]
    public void A_game_waits_for_its_pictures()
    {
        m_game.Network.Line = 15_000;
        Game.instance!.StartActivity("activity-gacha", false);
        m_game.RunUntil(static () => ActivityBase.current is { loaded: true }, 90);
    }

    [Fact]
    public void Who_has_begun_to_play_follows_the_host_afterwards()
    {
        var host = m_game.Meet();
        Move("viz-room-1");
        AvatarModel? known = null;
        AvatarAPI.GetAvatar(host.Avatar, (_, record) => known = record);
        m_game.RunUntil(() => known != null, 5);
        ChatManager.instance!.EnterPlayerRoom(known, "viz", null);
        m_game.RunUntil(() => m_game.Room == $"_{host.Avatar}_viz" && ChatManager.instance.ready, 15);
        host.Chat(new { message = "join", roomId = m_game.Room });
        m_game.Run(7);
        Move("viz-room-2");
        m_game.Network.Delay = static () => 1;
        host.Chat(new { message = "roomupgraded" });
        m_game.Run(4.5f);
        MultiplayerActivityManager.instance!.StartActivity("mp-activity-fourinrow");
        m_game.Run(4);
        Assert.Equal("HUD", m_game.Screen);
        MultiplayerActivityManager.instance.LeaveActivity();
        m_game.RunUntil(static () => ZoneManager.instance is { ready: true, data.name: "viz-room-2" } && ChatManager.instance!.ready, 30);

        void Move(string room) => host.Get("avatar/update_delta", new { avatar = new { rooms = $$"""[{"zoneId":"{{room}}"}]""" } });
    }

    [Fact]
    public void Who_takes_the_place_of_another_in_the_waiting_room_keeps_the_own_face()
    {
        var avatars = m_game.Network.Server.Avatars;
        var place = m_game.Stage.Assets.BuiltIn<Template>("Prefabs/UI/MultiPlayer/PlayerProfile")!.Make(m_game.Stage).Require<MatchmakingPlayerIcon>();
        m_game.Network.Delay = static () => 1;
        place.Init(Player.instance!.avatar!.guid);
        place.Cleanup();
        place.Init(avatars.Create("Dana", "Female", 1, isRegistered: true));
        m_game.Run(5);
        Assert.Equal((true, "Dana"), (place.Object.Find("NoProfilePicture")!.Active, place.Object.Find("PlayerName")!.Require<Label>().Text));
    }
}
