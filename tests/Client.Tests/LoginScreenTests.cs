using Nuvra.Client.Account;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What the screens before the world do.</summary>
public sealed class LoginScreenTests : IDisposable
{
    private readonly PackageSource m_source = new();

    public void Dispose() => m_source.Dispose();

    /// <summary>Each case: the refusal, and what the player is told. After that the button works again.</summary>
    [Theory]
    [InlineData("""{"code":1,"msg":"no"}""", "OkNotificationPopup", "SCREEN_LOGIN__BAD_AUTH")]
    [InlineData("""{"code":3,"msg":"until 7500000 ms"}""", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_HOURS_AND_MINUTES|2|5")]
    [InlineData("""{"code":3,"msg":"90000000"}""", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED")]
    [InlineData("""{"code":3,"msg":"for ever"}""", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED")]
    [InlineData("""{"code":503,"msg":"busy"}""", "ErrorNotificationPopup", "ERROR_NOTIFICATION_POPUP__TIMEOUT")]
    public void A_refused_login_says_why(string error, string popup, string text)
    {
        var gateway = m_source.Wire.ConnectGateway();
        var stage = m_source.Wire.Stage;
        stage.Create("AuthClient").Add<AuthClient>().Init();
        var popups = stage.Create("Popups").Add<PlayerTests.Popups>();
        popups.Init();
        foreach (var name in new[] { "OkNotificationPopup", "ErrorNotificationPopup", "PermaBanPopup" })
        {
            var made = stage.Create(name).Add<PopupTests.NotedPopup>();
            made.Init();
            popups.Register(name, made);
        }
        var screen = new Template("""
            <object name="LoginScreen">
              <PressedScreen/>
              <object name="InputUser"><textInput/><HebrewInput inputType="EnglishAndNumbers"/></object><object name="InputPassword"><textInput/><HebrewInput/></object>
              <object name="RememberUser"><toggle/></object><object name="RememberPassword"><toggle/></object>
              <object name="PleaseWaitOverlay"><PleaseWaitOverlay/><object name="PleaseWaitLabel"><label/></object></object>
            </object>
            """).Make(stage).Require<PressedScreen>();
        screen.Init();
        screen.Show("", null);
        var (field, overlay) = (screen.Object.Child("InputUser")!.Require<TextInput>(), screen.Object.Child("PleaseWaitOverlay")!);
        field.Change("Noa");
        field.Submit();
        screen.Press("LoginButton");
        screen.Press("LoginButton");
        Assert.True(overlay.Active);
        Assert.Contains("\"username\":\"noa\"", Assert.Single(gateway.Sent), StringComparison.Ordinal);

        gateway.Receive($$"""{"reqId":0,"type":"errorResponse","data":{{error}}}""");
        Assert.False(overlay.Active);
        Assert.Equal(popup, popups.currentPopupName);
        Assert.Equal(text, (popups.GetCurrentPopup() as PopupTests.NotedPopup)?.Param ?? "");
        (popups.GetCurrentPopup() as PopupTests.NotedPopup)?.Press("OkButton");
        screen.Press("LoginButton");
        Assert.Equal(2, gateway.Sent.Count);
    }

    /// <summary>Each case: what happens to a tile, seconds in between, and how large it is then.</summary>
    [Theory]
    [InlineData("choose 4", 1)]
    [InlineData("fill choose 4", 1.3f)]
    [InlineData("fill choose 4 leave 4", 1)]
    [InlineData("fill choose 4 empty 4", 1)]
    public void The_chosen_avatar_is_the_largest(string happens, float size)
    {
        var tile = new Template("""
            <object name="Tile">
              <touchArea/><OfflineAvatarWidget/>
              <object name="Glow"><sprite/></object><object name="Shadow"/><object name="Container"/><object name="NameTag"><object name="Label"><label/></object></object>
            </object>
            """).Make(m_source.Wire.Stage).Require<OfflineAvatarWidget>();
        foreach (var step in happens.Split(' '))
            if (step is "fill" or "empty")
                tile.SetAvatar(step == "fill" ? OfflineAvatar.Create(AvatarModel.Gender.Female, 1, "Noa") : null);
            else if (step is "choose" or "leave")
                tile.SetSelected(step == "choose", false);
            else
                m_source.Wire.Run(float.Parse(step, System.Globalization.CultureInfo.InvariantCulture));
        Assert.Equal(size, tile.Object.LocalScale.X);
    }

    public class PressedScreen : LoginScreen
    {
        public void Press(string button) => OnButtonClicked(button);
    }
}
