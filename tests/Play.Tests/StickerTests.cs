using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public sealed class StickerTests
{
    [Fact]
    public void A_sticker_from_the_bar_reaches_the_others_and_theirs_rise_over_the_right_heads()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true }, 30);
        var me = Player.instance!.avatar!;
        me.data!.AddEmoticon("emoticon_001");
        var other = game.Meet();
        other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = 2, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        game.Run(1);

        game.Click("EmojiToggleButton");
        game.Run(0.5f);
        game.Click("emoticon_001");
        game.Run(0.1f);
        Assert.Equal(("emoticon", me.guid, "emoticon_001"), other.Heard().Select(static message => ((string)message["message"]!, (string)message["avatarId"]!, (string)message["emoticon"]!)).Last());
        game.RunUntil(() => IsOver(me), 1);

        other.Chat(new { message = "emoticon", avatarId = other.Avatar, emoticon = "emoticon_002" });
        other.Chat(new { message = "emoticon", avatarId = other.Avatar, emoticon = "emoticon_of_tomorrow" });
        var friend = game.Stage.Lookup.ByName($"Avatar:{other.Avatar}")!.Get<PlayerAvatar>()!;
        game.RunUntil(() => IsOver(friend), 1);
        Assert.True(IsOver(me));
        game.Run(3.2f);
        Assert.False(IsOver(me) || IsOver(friend));

        bool IsOver(PlayerAvatar avatar) => game.Stage.Lookup.All<Emoticon>().Any(sticker => sticker.state is Emoticon.State.Appearing or Emoticon.State.Hover
            && Vector2.Distance(new(sticker.Object.Position.X, sticker.Object.Position.Z), new(avatar.Object.Position.X, avatar.Object.Position.Z)) < 0.01f);
    }
}
