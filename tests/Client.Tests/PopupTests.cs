/*
 * Exercises the popup manager's stack: showing a popup covers the one below, and closing it brings
 * that one back. Every popup here is a NotedPopup, which records its parameter and can close
 * itself while it is being shown. Tests close popups either with Back or with a simulated Escape
 * key, then look at the current name, at which objects are active and at which callbacks ran. The
 * last test checks how a ban message becomes a popup and its text.
 */
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Popups on their stack, and what the ban popup tells.</summary>
public sealed class PopupTests
{
    private readonly Stage m_stage = ClientStage.Make();
    private readonly PopupManager m_popups;

    public PopupTests()
    {
        m_popups = m_stage.Create("Popups").Add<PopupManager>();
        foreach (var name in new[] { "First", "Second", "ErrorNotificationPopup", "PermaBanPopup" })
        {
            var popup = m_stage.Create(name).Add<NotedPopup>();
            popup.Init();
            popup.Hide(false);
            m_popups.Register(name, popup);
        }
    }

    [Fact]
    public void A_popup_that_was_covered_still_tells_its_caller_when_it_closes()
    {
        // The order matters: a covered popup's callback waits until that popup itself is closed.
        var told = new List<string>();
        m_popups.Show("First", (canceled, _) => told.Add($"first {canceled}"), "a|1", false);
        m_popups.Show("Second", (canceled, _) => told.Add($"second {canceled}"), false);
        Assert.False(m_popups.GetPopup("First")!.Object.Active);

        PressEscape();
        Assert.Equal(["second True"], told);
        Assert.Equal("First", m_popups.currentPopupName);
        Assert.Equal("a|1", ((NotedPopup)m_popups.GetCurrentPopup()!).Param);

        PressEscape();
        Assert.Equal(["second True", "first True"], told);
        Assert.False(m_popups.showing);
        // With nothing left to close, Back reports false.
        Assert.False(m_popups.Back());
    }

    [Fact]
    public void What_an_answer_opens_stays_open()
    {
        // The callback opens Second while First is still being closed; the rest of the closing
        // must not take the new popup along.
        m_popups.Show("First", (_, _) => m_popups.Show("Second", null, false), false);
        PressEscape();
        Assert.Equal("Second", m_popups.currentPopupName);
        Assert.True(m_popups.GetPopup("Second")!.Object.Active);
        PressEscape();
        Assert.False(m_popups.showing);
    }

    [Fact]
    public void A_lost_connection_is_told_once()
    {
        m_popups.ShowDisconnectPopup("gone");
        m_popups.Show("First", null, false);
        // The first notice is still on the stack beneath First, so this call adds nothing. That
        // two Backs empty the stack proves it.
        m_popups.ShowDisconnectPopup("gone again");
        Assert.Equal("First", m_popups.currentPopupName);
        m_popups.Back();
        m_popups.Back();
        Assert.False(m_popups.showing);
    }

    [Fact]
    public void A_popup_that_has_nothing_to_show_does_not_appear_and_leaves_the_others_alone()
    {
        m_popups.Show("First", null, "notice", false);
        var empty = (NotedPopup)m_popups.GetPopup("Second")!;
        // Makes the popup call Back from within its own OnShow, so the manager has to cope with
        // closing in the middle of showing.
        empty.IsEmpty = true;
        m_popups.Show("Second", null, false);
        Assert.Equal("First", m_popups.currentPopupName);
        Assert.True(m_popups.GetCurrentPopup()!.Object.Active);
        Assert.False(empty.Object.Active);

        // It had something to show, but no longer when it comes back.
        empty.IsEmpty = false;
        m_popups.Show("Second", null, false);
        m_popups.Show("ErrorNotificationPopup", null, false);
        // Closing the error popup shows Second again, which runs its OnShow once more. Now empty,
        // it closes itself as well, and First comes back.
        empty.IsEmpty = true;
        m_popups.Back();
        Assert.Equal("First", m_popups.currentPopupName);
        Assert.False(empty.Object.Active);
        // One Back is enough, so the popup that closed itself left no entry behind.
        m_popups.Back();
        Assert.False(m_popups.showing);
    }

    [Fact]
    public void What_was_asked_in_a_session_that_is_over_goes_without_an_answer()
    {
        m_popups.Show("First", null, "notice", false);
        m_popups.Show("Second", static (_, _) => Assert.Fail("nobody answered"), false);
        m_popups.ShowDisconnectPopup("gone");
        // Second goes without its callback being called, and the disconnect popup above it goes
        // too. First was shown without a callback, so it asks nothing and stays.
        m_popups.DropQuestions();
        Assert.Equal("First", m_popups.currentPopupName);
        Assert.True(m_popups.GetCurrentPopup()!.Object.Active);
        m_popups.Back();
        Assert.False(m_popups.showing);
    }

    /// <summary>Without a server it is 1970, so the end of the ban is what is left of it.</summary>
    [Theory]
    [InlineData("7830000", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_HOURS_AND_MINUTES|2|10")]
    [InlineData("260000", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_MINUTES_ONLY|5")]
    [InlineData("3570000", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_MINUTES_ONLY|60")]
    [InlineData("-9000000", "ErrorNotificationPopup", "SCREEN_LOGIN__TEMP_BANNED_MINUTES_ONLY|1")]
    [InlineData("108000000", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED")]
    [InlineData("9223372036854775807", "PermaBanPopup", "SCREEN_LOGIN__PERMA_BANNED")]
    [InlineData("SCREEN_LOGIN__DEVICE_BANNED", "ErrorNotificationPopup", "SCREEN_LOGIN__DEVICE_BANNED")]
    public void A_ban_says_how_long_it_lasts(string message, string popup, string param)
    {
        m_popups.ShowBannedPopup(message, null);
        Assert.Equal(popup, m_popups.currentPopupName);
        Assert.Equal(param, ((NotedPopup)m_popups.GetCurrentPopup()!).Param);
    }

    /// <summary>Popups hear it only once they have appeared.</summary>
    private void PressEscape()
    {
        // Half a second of frames lets the popup finish appearing; an Escape pressed earlier would
        // be missed.
        for (var i = 0; i < 10; i++)
            m_stage.Step(0.05f);
        m_stage.Step(new FrameInput().Press(Key.Escape).Release(Key.Escape), 0.05f);
    }

    public class NotedPopup : GenericPopup
    {
        public string? Param { get; private set; }

        public bool IsEmpty { get; set; }

        /// <summary>
        /// Runs on the first showing and again when a covered popup returns, so IsEmpty is looked
        /// at each time.
        /// </summary>
        protected override void OnShow(string? param)
        {
            Param = param;
            if (IsEmpty)
                m_popupManager!.Back();
        }

        public void Press(string button) => OnButtonClicked(button);
    }
}
