using System.Numerics;
using System.Xml.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

[Collection("One game at a time")]
public sealed class StickerTests
{
    [Fact]
    public void A_sticker_from_the_bar_reaches_the_others_and_theirs_rise_over_the_right_heads()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var me = Player.instance!.avatar!;
        var other = game.Meet();
        other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = 2, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        game.Run(1);

        // One that is earned in the world is there at once.
        me.data!.AddEmoticon("emoticon_005");
        game.Click("EmojiToggleButton");
        game.Run(0.5f);
        game.Click("emoticon_005");
        game.Run(0.1f);
        Assert.Equal(("emoticon", me.guid, "emoticon_005"), other.Heard().Select(static message => ((string)message["message"]!, (string)message["avatarId"]!, (string)message["emoticon"]!)).Last());
        game.RunUntil(() => IsOver(me), 1);

        other.Chat(new { message = "emoticon", avatarId = other.Avatar, emoticon = "emoticon_002" });
        other.Chat(new { message = "emoticon", avatarId = other.Avatar, emoticon = "emoticon_of_tomorrow" });
        var friend = game.Stage.Lookup.ByName($"Avatar:{other.Avatar}")!.Get<PlayerAvatar>()!;
        game.RunUntil(() => IsOver(friend), 1);
        Assert.True(IsOver(me));
        game.Run(3.2f);
        Assert.False(IsOver(me) || IsOver(friend));

        PopupManager.Instance!.Show("EmoticonObtainPopup", null, "Gift|Ask the duck", false);
        Assert.Equal("Ask the duck", game.TextOf("EmoticonObtainPopup/Panel/MessageLabel"));
        PopupManager.Instance.Back();
        PopupManager.Instance.Show("EmoticonObtainPopup", null, "", false);
        game.Run(0.1f);
        Assert.Equal("", game.Popup);

        bool IsOver(PlayerAvatar avatar) => game.Stage.Lookup.All<Emoticon>().Any(sticker => sticker.state is Emoticon.State.Appearing or Emoticon.State.Hover
            && Vector2.Distance(new(sticker.Object.Position.X, sticker.Object.Position.Z), new(avatar.Object.Position.X, avatar.Object.Position.Z)) < 0.01f);
    }

    [Fact]
    public void All_stickers_have_their_places_in_the_album_and_only_ones_own_can_be_put_on_the_bar()
    {
        using var game = new TestGame("he_IL");
        game.EnterWorld();
        var me = Player.instance!.avatar!.data!;
        var album = EmoticonManager.instance!.EmoticonAlbum!;
        var cells = ShowAlbum(game, album, me);
        Assert.Equal(game.Network.Server.World.Stickers.English.AsArray().Select(static sticker => (string)sticker!["name"]!).Order(), cells.Select(static cell => cell.data!.name).Order());
        Assert.Contains(cells, static cell => cell.Object.Child("Glow")!.Active);
        Assert.All(cells, static cell => Assert.Equal(cell.data!.animated, cell.Object.Child("Emoticon")!.Get<SpriteAnimation>() != null));
        Assert.Equal(me.inventory.emoticonbar.Order(), CanChoose(cells).Order());
        Assert.DoesNotContain(game.Log, static line => line.Contains("CatalogPage]", StringComparison.Ordinal) || line.Contains("Exception", StringComparison.Ordinal) || line.Contains("[StickersPage]", StringComparison.Ordinal));

        Assert.All(XElement.Parse(Load<TextAsset>(game, EmoticonManager.AssetId("emoticons_custom_msg")).Text).Elements(),
            static message => Assert.True(StringManager.Instance!.GetString(message.Value) != null && EmoticonManager.instance!.GetEmoticon((string)message.Attribute("id")!) != null, $"{message}"));

        // Somebody else's can only be looked at, and a page with faults shows what is sound.
        var other = new AvatarModel { guid = "other" };
        other.AddEmoticon("emoticon_pagaz");
        album.pages = [Array.Find(album.pages, static page => page.unlock == "emoticon_pagaz")!];
        album.pages[0].items[0].value = "emoticon_of_tomorrow";
        album.pages[0].items[1].id = "nowhere";
        cells = ShowAlbum(game, album, other);
        Assert.Equal(4, cells.Count);
        Assert.Equal(Color.White, cells.Single(static cell => cell.data!.name == "emoticon_pagaz").Object.Child("Emoticon")!.Get<SpriteWidget>()!.Color);
        Assert.Empty(CanChoose(cells));
    }

    private static List<EmoticonCatalogItem> ShowAlbum(TestGame game, EmoticonCatalogModel album, AvatarModel owner)
    {
        var cell = LoadPart("AlbumEmoticon");
        var book = game.Stage.Create("Album");
        foreach (var page in album.pages)
            LoadPart(page.template!).Make(game.Stage).Add<EmoticonsCatalogPage>().Init(page, book, owner, cell);
        game.Run(1);
        return book.GetAll<EmoticonCatalogItem>();

        Template LoadPart(string name) => Load<Template>(game, $"ui_luggagescreen:{name}");
    }

    private static T Load<T>(TestGame game, string asset)
    {
        var request = PackageManager.instance!.GetAsset(asset);
        game.RunUntil(() => request.isComplete, 5);
        return Assert.IsType<T>(request.result);
    }

    private static IEnumerable<string> CanChoose(List<EmoticonCatalogItem> cells) =>
        cells.Where(static cell => cell.Object.Child("SelectToggle")!.Get<TouchArea>()!.Running).Select(static cell => cell.data!.name);
}
