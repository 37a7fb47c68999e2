using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Protocol;

namespace Nuvra.Play.Tests;

/// <summary>Leaving as one avatar and coming back as the same, as another, or somewhere else.</summary>
[Collection("One game at a time")]
public sealed class LoginTests : IDisposable
{
    private readonly TestGame m_game = new();

    public LoginTests()
    {
        EnterWorld();
    }

    public void Dispose() => m_game.Dispose();

    private static string Name => Player.instance!.avatar!.data!.name!;

    [Fact]
    public void A_stored_avatar_is_chosen_by_its_looks()
    {
        var name = Name;
        var worn = Player.instance!.avatar!.visual.allAttachedItems.Values.Select(static item => item.asset).Order().ToList();
        Leave("ChanageAvatarButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        m_game.Run(0.5f);
        var shown = m_game.Stage.Lookup.First<OfflineAvatar>()!;
        Assert.Equal(name, shown.avatarName);
        Assert.Equal(worn, shown.visual.allAttachedItems.Values.Select(static item => item.asset).Order());
        m_game.Click("StoredAvatar1");
        m_game.Run(0.6f);
        m_game.Click("ChooseAvatarPage/Start");
        EnterWorld();
        Assert.Equal(name, Name);
    }

    /// <summary>Each case: the password that the device keeps, if any.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData("replaced elsewhere")]
    public void A_wrong_password_is_no_dead_end(string? kept)
    {
        var name = Name;
        var password = StoredSessionManager.instance!.currentSession!.password;
        StoredSessionManager.instance.StartSession("friend", "");
        if (kept == null)
            StoredSessionManager.instance.StartSession(name);
        else
            StoredSessionManager.instance.StartSession(name, kept);
        Leave("ChanageAvatarButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        m_game.Run(0.5f);
        m_game.Click("StoredAvatar1");
        m_game.ClickAgain();
        m_game.Run(0.6f);
        m_game.Click("ChooseAvatarPage/Start");
        m_game.Run(0.2f);
        if (kept != null)
            BeRefused();
        foreach (var (typed, isRight) in new[] { ("wrong", false), (password, true) })
        {
            m_game.Click("EnterPasswordPage/Panel/InputPassword");
            m_game.Run(0.2f);
            m_game.Type(typed);
            if (!isRight)
                BeRefused();
        }
        EnterWorld();
        Assert.Equal(name, Name);

        void BeRefused()
        {
            m_game.RunUntil(() => m_game.Popup == "OkNotificationPopup", 5);
            m_game.Run(0.5f);
            m_game.Click("OkNotificationPopup/Panel/OkButton");
            m_game.Run(0.6f);
        }
    }

    [Fact]
    public void Another_realm_is_chosen_from_the_list_also_after_going_back_from_it()
    {
        Leave("ChangeRealmButton");
        AwaitRealms();
        m_game.Click("RealmsScreen/BackButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 5);
        m_game.Run(0.5f);
        m_game.Click("StoredAvatar1");
        m_game.Run(0.6f);
        m_game.Click("ChooseAvatarPage/Start");
        AwaitRealms();
        m_game.Click("Coconut Cove");
        EnterWorld();
        Assert.Equal("Coconut Cove", Game.instance!.currentRealm);
    }

    /// <summary>As on the computer of a friend, whose avatar is the one that the device knows.</summary>
    [Fact]
    public void Whoever_is_not_remembered_here_stays_the_same_until_they_play_elsewhere()
    {
        m_game.Expect("Client deauthorized");
        var (name, password) = (Name, StoredSessionManager.instance!.currentSession!.password);
        StoredSessionManager.instance.RemoveSessionByName(name);
        StoredSessionManager.instance.StartSession("friend", "");
        Leave("ChanageAvatarButton");
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        AuthClient.instance!.Authenticate(name, password, false, false);
        EnterWorld();
        BeCutOff(0);
        EnterWorld();
        Assert.Equal(name, Name);
        Leave("ChangeRealmButton");
        AwaitRealms();
        m_game.Click("Coconut Cove");
        EnterWorld();
        Assert.Equal(name, Name);
        BeCutOff(CloseCode.ConnectedElsewhere);
        m_game.RunUntil(() => m_game.Screen == "LoginExistingScreen", 20);
        Assert.Equal("friend", Assert.Single(StoredSessionManager.instance.allSessions).username);

        void BeCutOff(int code)
        {
            m_game.Network.Close(gateway: false, code, "");
            m_game.RunUntil(() => m_game.Popup.Length > 0, 5);
            m_game.RunUntil(m_game.ClickAway, 5);
        }
    }

    /// <summary>There is nobody to choose among.</summary>
    [Fact]
    public void Whoever_is_refused_where_no_avatar_is_remembered_is_asked_what_to_do()
    {
        m_game.Expect("Client deauthorized");
        m_game.Network.Server.Accounts.FinishPasswordReset(Name, Server.PasswordHash.Make("replaced elsewhere", 1));
        StoredSessionManager.instance!.RemoveSessionByName(Name);
        StoredSessionManager.instance.StartSession();
        m_game.Network.Close(gateway: false, 0, "");
        m_game.RunUntil(() => m_game.Popup.Length > 0, 5);
        m_game.RunUntil(m_game.ClickAway, 5);
        m_game.RunUntil(() => m_game.Screen == "ChooseLoginRegisterScreen", 20);
    }

    /// <summary>The friend's own avatar comes back by itself, and a level's popup pays whoever sees it.</summary>
    [Fact]
    public void Popups_of_who_left_are_not_for_who_comes()
    {
        m_game.Expect("Client deauthorized");
        var friend = Name;
        m_game.ChangePlayer();
        StoredSessionManager.instance!.RemoveSessionByName(Name);
        StoredSessionManager.instance.StartSession();
        PopupManager.Instance!.Show("LevelUpPopup", null, "2", false);
        m_game.Network.Close(gateway: false, CloseCode.ConnectedElsewhere, "");
        m_game.RunUntil(() => m_game.Popup == "ErrorNotificationPopup", 5);
        m_game.Run(0.5f);
        m_game.Click("ErrorNotificationPopup/Panel/OkButton");
        m_game.RunUntil(() => Player.instance is { avatar.data: { } record } && record.name == friend, 20);
        Assert.False(PopupManager.Instance.showing);
    }

    [Fact]
    public void Whoever_turns_the_sound_off_does_so_for_nobody_else()
    {
        MusicManager.instance!.SetVolume(0);
        SoundEffectManager.Instance!.SetVolume(0);
        m_game.ChangePlayer();
        Assert.Equal((1, 1), (MusicManager.instance.GetVolume(), SoundEffectManager.Instance.GetVolume()));
    }

    private void AwaitRealms()
    {
        m_game.RunUntil(() => m_game.Screen == "RealmsScreen" && m_game.Stage.Lookup.All<StatusBar>().Any(), 20);
        m_game.Run(0.2f);
    }

    private void EnterWorld() => m_game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance is { ready: true }, 40);

    private void Leave(string button)
    {
        m_game.Run(0.5f);
        m_game.Click("HUD/NotChat/AvatarManagerButton");
        m_game.Run(0.5f);
        m_game.Click(button);
        m_game.Run(0.5f);
        m_game.Click("OkCancelPopup/Panel/OkButton");
        m_game.Run(0.5f);
    }
}
