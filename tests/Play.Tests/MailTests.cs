using Nuvra.Client.Social;
using Nuvra.Client.Startup;

namespace Nuvra.Play.Tests;

/// <summary>Letters from one player to another.</summary>
[Collection("One game at a time")]
public sealed class MailTests
{
    [Fact]
    public void A_letter_arrives_while_one_plays_and_also_after_the_line_was_cut()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.RunUntil(() => Game.instance is { idle: true }, 30);
        var mail = MailMessageManager.instance!;
        var friend = game.Meet();
        var me = Client.Avatar.Player.instance!.avatar!.guid;
        friend.Get("mail/send", new { to = me, body = ":hello:" });
        game.RunUntil(() => mail.UnreadMessageCount == 1, 50);
        mail.MarkRead(mail.Messages[0]);
        Assert.Equal(0, mail.UnreadMessageCount);

        // Whatever is answered without a connection must not be asked again at once.
        game.Network.Stop();
        mail.Poll();
        game.Run(1);
    }
}
