using Nuvra.Client.Account;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public sealed class LoginScreenTests : IDisposable
{
    private readonly PackageSource m_source = new();

    public void Dispose() => m_source.Dispose();

    /// <summary>Each case: the refusal, what the player is told, and whether the button works again after that.</summary>
    [Theory]
    [InlineData("""{"code":1,"msg":"no"}""", "OkNotificationPopup", "SCREEN_LOGIN__BAD_AUTH", true)]
    [InlineData("""{"code":3,"msg":"until 7500000 ms"}""", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_HOURS_AND_MINUTES|2|5", true)]
    [InlineData("""{"code":3,"msg":"90000000"}""", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED", true)]
    [InlineData("""{"code":3,"msg":"for ever"}""", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED", true)]
    [InlineData("""{"code":9,"msg":"busy"}""", "", "", false)]
    public void A_refused_login_says_why(string error, string popup, string text, bool isReady)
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
        Assert.Equal(isReady ? 2 : 1, gateway.Sent.Count);
        screen.Show("", null);
        screen.Press("LoginButton");
        Assert.Equal(isReady ? 3 : 2, gateway.Sent.Count);
    }

    public class PressedScreen : LoginScreen
    {
        public void Press(string button) => OnButtonClicked(button);
    }
}
