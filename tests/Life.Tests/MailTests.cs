using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Life.Tests;

/// <summary>Letters from one player to another.</summary>
[Collection("One game at a time")]
public sealed class MailTests
{
    private const int Price = 10;

    private static bool IsInWorld => Game.instance is { idle: true };

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    [Fact]
    public void A_letter_arrives_while_one_plays_and_also_after_the_line_was_cut()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => IsInWorld, 30);
        var mail = MailMessageManager.instance!;
        ReceiveLetter(game, game.Meet(), ":hello:");
        mail.MarkRead(mail.Messages[0]);
        Assert.Equal(0, mail.UnreadMessageCount);

        // Whatever is answered without a connection must not be asked again at once.
        game.Network.Stop();
        mail.Poll();
        game.Run(1);
    }

    /// <param name="sent">In the order of drawing, as all texts travel.</param>
    [Theory]
    [InlineData("en_US", "soon", "soon")]
    [InlineData("he_IL", "בוקר טוב", "בוט רקוב")]
    public void A_letter_is_read_and_answered_and_thrown_away(string locale, string typed, string sent)
    {
        using var game = new TestGame(locale);
        game.RunUntil(() => IsInWorld, 30);
        var friend = game.Meet();
        ReceiveLetter(game, friend, "D:see: you!:3");
        OpenMail(game, friend);
        game.Click($"Sender:{friend.Avatar}");
        Assert.Equal("see: you!", game.TextOf("MessageTextBodyLabel"));
        Assert.Equal(0, MailMessageManager.instance!.UnreadMessageCount);

        var before = Coins;
        game.Click("ReplyButton");
        game.Click("PostcardSelectButton");
        // Another letter that comes in leaves the one alone that is being written.
        ReceiveLetter(game, friend, ":now?:");
        game.Run(0.5f);
        game.Click("BackButton");
        Write(game, typed);
        // Whoever reads the letter once more goes on with the answer.
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/CancelButton");
        game.Click($"Sender:{friend.Avatar}");
        game.Click("ReplyButton");
        Send(game);
        Assert.Equal([$":{sent}:"], Letters(friend));
        Assert.Equal(before - Price, Coins);

        game.Click($"Sender:{friend.Avatar}");
        Assert.Equal("now?", game.TextOf("MessageTextBodyLabel"));
        game.Click("LeftMessageButton");
        game.Click("DeleteMessageButton");
        Answer(game);
        game.RunUntil(() => MailMessageManager.instance.MessageCount == 1, 5);
        game.Run(0.5f);
        game.Click($"Sender:{friend.Avatar}");
        Assert.Equal("now?", game.TextOf("MessageTextBodyLabel"));
    }

    [Fact]
    public void Who_throws_a_letter_away_just_as_a_new_one_comes_keeps_the_others()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var friend = game.Meet();
        ReceiveLetter(game, friend, ":one:");
        ReceiveLetter(game, friend, ":two:");
        OpenMail(game, friend);
        friend.Get("mail/send", new { to = Player.instance!.avatar!.guid, body = ":three:" });
        var mail = MailMessageManager.instance!;
        mail.Poll();
        mail.Delete(mail.Messages[0]);
        game.RunUntil(() => mail.MessageCount == 2, 5);
    }

    [Fact]
    public void A_letter_that_the_line_was_cut_under_costs_nothing_and_can_be_sent_again()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => IsInWorld, 30);
        var friend = game.Meet();
        ReceiveLetter(game, friend, ":hello:");
        OpenMail(game, friend);
        game.Click($"Sender:{friend.Avatar}/AddFriendButton");
        game.RunUntil(game.ClickAway, 5);

        // Whoever leaves a letter to nobody yet finds it so again.
        var before = Coins;
        game.Click("NewMailMessageButton");
        game.Click("MessageTextBodyInput");
        game.Type("look");
        game.RunUntil(game.ClickAway, 5);
        game.Click($"Sender:{friend.Avatar}");
        game.Click("NewMailMessageButton");
        game.ClickAgain();
        Assert.Equal("Who gets it?", game.TextOf("ChooseRecipientLabel"));
        game.Click("ChooseRecipientButton");
        game.RunUntil(() => game.Stage.Lookup.All<UIFriendItem>().Any(), 5);
        game.Click($"Page1/{friend.Avatar}");
        game.Click("PostcardSelectButton");
        game.RunUntil(() => game.Stage.Lookup.All<DefaultMailImage>().Any(), 5);
        game.Click("Page1/Thumb_4");
        Write(game, " at this");
        Answer(game);
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup.Length > 0, 5);
        game.RunUntil(() => game.ClickAway() && IsInWorld, 30);
        Assert.Equal(before, Coins);

        Assert.Empty(Letters(friend));
        OpenMail(game, friend);
        game.Click("NewMailMessageButton");
        Send(game);
        Assert.Equal(["D:look at this:4"], Letters(friend));
        Assert.Equal(before - Price, Coins);
    }

    [Fact]
    public void A_photo_goes_to_a_friend_as_a_postcard_and_comes_back()
    {
        using var game = new TestGame();
        game.RunUntil(() => IsInWorld, 30);
        var friend = game.Meet();
        PhotosManager.instance!.UploadPhoto(new Picture(64, 40), "", "viz");
        var album = PhotosManager.instance.GetPhotosForUser(Player.instance!.avatar!.guid);
        game.RunUntil(() => (album = album.isComplete && album.result is [] ? PhotosManager.instance.GetPhotosForUser(Player.instance.avatar.guid) : album).result is [_], 5);
        var photo = album.result![0].guid;

        // As the passport opens it for somebody.
        MenuManager.Instance!.SetScreen("MailScreen", $"ChooseRecipient:{friend.Avatar}:Mia", false, null);
        game.Run(0.5f);
        game.Click("PostcardSelectButton");
        game.RunUntil(() => game.Stage.Lookup.All<DefaultMailImage>().Count() == 8, 5);
        game.Click($"Page1/Thumb_{photo}");
        Write(game, "me");
        Send(game);
        Assert.Equal([$"C:me:{photo}"], Letters(friend));

        ReceiveLetter(game, friend, $"C:you!:{photo}");
        game.Run(0.5f);
        game.Click($"Sender:{friend.Avatar}");
        game.RunUntil(() => game.Stage.Lookup.ByName("MailMessagePostcard")!.Require<PictureWidget>().Texture is { Width: 64 }, 5);
    }

    private static void ReceiveLetter(TestGame game, TestClient from, string body)
    {
        from.Get("mail/send", new { to = Player.instance!.avatar!.guid, body });
        game.RunUntil(() => MailMessageManager.instance!.UnreadMessageCount == 1, 50);
    }

    private static void OpenMail(TestGame game, TestClient sender)
    {
        game.Click("MailMessageButton");
        game.RunUntil(() => game.Stage.Lookup.All<SenderListItem>().Any(item => item.SenderGUID == sender.Avatar), 5);
        game.Run(0.2f);
    }

    /// <summary>Enter asks whether it shall go.</summary>
    private static void Write(TestGame game, string text)
    {
        game.Click("MessageTextBodyInput");
        game.Type(text);
        game.RunUntil(() => game.Popup == "OkCancelPopup", 5);
    }

    private static void Answer(TestGame game)
    {
        game.RunUntil(() => game.Popup == "OkCancelPopup", 5);
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
    }

    private static void Send(TestGame game)
    {
        if (game.Popup.Length == 0)
            game.Click("SendMessageButton");
        Answer(game);
        game.Run(0.2f);
    }

    private static string[] Letters(TestClient reader) => [.. reader.Get("mail/list", new { fromTime = 0 }).AsArray().Select(static letter => (string)letter!["body"]!)];
}
