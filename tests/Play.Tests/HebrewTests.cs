using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>Hebrew travels in the order in which it is drawn, and notices as they were written.</summary>
[Collection("One game at a time")]
public sealed class HebrewTests
{
    [Fact]
    public void A_line_looks_the_same_to_whoever_writes_and_whoever_hears_it_unless_it_is_rude()
    {
        using var game = new TestGame("he_IL");
        game.RunUntil(static () => Game.instance is { idle: true } && ChatManager.instance!.ready, 30);
        var other = game.Meet();
        Say("שלום חברים");
        const string Drawn = "םירבח םולש";
        Assert.Contains(other.Heard(), static message => (string?)message["text"] == Drawn);
        Assert.Contains(game.Stage.Lookup.All<Label>(), static label => label is { Object.Name: "ChatText", Text: Drawn });
        Say("אתה טיפש");
        Assert.Equal("LanguageFilterErrorPopup", game.Popup);
        Assert.Empty(other.Heard());

        void Say(string line)
        {
            game.Run(0.5f);
            game.Click("ChatInput");
            game.Run(0.5f);
            game.Type(line);
            game.Run(0.1f);
        }
    }

    [Fact]
    public void Notices_come_one_after_another_and_wait_until_nothing_else_is_told()
    {
        using var game = new TestGame("he_IL");
        game.EnterWorld();
        PopupManager.Instance!.Show("OkNotificationPopup", null, "POPUP_EXIT_CONFIRMATION", false);
        game.Network.Server.Announce("מסיבה", "בואו ב-6!");
        game.Network.Server.Announce("Party", "Come at 6!");
        game.Run(0.5f);
        Assert.Equal("OkNotificationPopup", game.Popup);
        foreach (var (title, text) in new[] { ("הביסמ", "!6-ב ואוב"), ("Party", "Come at 6!") })
        {
            game.ClickAway();
            game.RunUntil(() => game.Popup == "SystemMessagePopup", 2);
            Assert.Equal((title, text), (game.TextOf("SystemMessagePopup/Panel/TitleLabel"), game.TextOf("SystemMessagePopup/Panel/MessageLabel")));
        }
    }
}
