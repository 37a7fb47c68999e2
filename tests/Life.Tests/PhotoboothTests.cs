using Nuvra.Activities.Photobooth;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

[Collection("One game at a time")]
public sealed class PhotoboothTests
{
    private const int Price = 20;

    [Fact]
    public void A_photo_costs_its_price_and_lies_in_the_album()
    {
        using var game = Enter();
        var before = Coins;
        TakePhoto(game);
        game.RunUntil(() => game.Popup == "OkNotificationPopup", 5);
        Assert.Equal(before - Price, Coins);
        game.ClickAway();
        var album = PhotosManager.instance!.GetPhotosForUser(Player.instance!.avatar!.guid);
        game.RunUntil(() => album.isComplete, 5);
        Assert.Equal(("Photo booth, Hollywood", "hollywood"), (Assert.Single(album.result!).data.location, album.result![0].data.zoneGroup));
    }

    [Fact]
    public void What_does_not_arrive_is_not_paid_also_by_who_has_left()
    {
        using var game = Enter();
        game.Expect("Client deauthorized");
        var owner = Player.instance!.avatar!.data!;
        var before = Coins;
        var booth = Booth;
        TakePhoto(game, andWait: false);
        Assert.Equal(before - Price, owner.GetCurrencyBalance("coins"));
        game.Network.Stop();
        booth.Exit();
        game.Run(1);
        Assert.Equal(before, owner.GetCurrencyBalance("coins"));
    }

    [Fact]
    public void Who_lacks_coins_is_told_so()
    {
        using var game = Enter();
        Player.instance!.avatar!.data!.SubtractCurrency("coins", Coins - Price + 1);
        game.Click("PhotoButton");
        game.Run(0.5f);
        Assert.Equal("OkNotificationPopup", game.Popup);
        Assert.Equal(Price - 1, Coins);
    }

    [Fact]
    public void Everything_in_the_picture_can_be_changed_and_taken_back()
    {
        using var game = Enter();
        var camera = game.Stage.Lookup.ByName("3DCamera")!.Require<Camera>();
        var looks = new List<Look?>();
        for (var i = 0; i < 5; i++)
        {
            game.Click("CameraEffectsButton");
            game.Run(0.1f);
            looks.Add(camera.Effect?.Look);
        }
        Assert.Equal([Look.Grey, Look.Warm, Look.Comic, Look.Dream, null], looks);

        var background = game.Stage.Lookup.ByName("FrameBackground")!.Require<PictureWidget>();
        var first = background.Texture;
        game.Click("ChooseBackgroundButton");
        game.ClickAgain();
        game.Click("BackgroundTexture2");
        game.Click("ChooseDecorationButton");
        game.Click("Decoration3");
        game.Click("ChooseStickersButton");
        game.Run(0.1f);
        game.Click(Player.instance!.avatar!.data!.inventory.emoticons[0]);
        Assert.NotSame(first, background.Texture);
        var thing = Assert.Single(game.Stage.Lookup.ByName("DecorationsContainer")!.Children);
        Assert.Single(game.Stage.Lookup.ByName("StickersContainer")!.Children);

        // Pushed out of the picture it stays at the edge.
        game.Drag(thing.Name, new(-4000, 0));
        Assert.InRange(thing.LocalPosition.X, -640, -500);

        game.Step(new FrameInput().Press(Key.R).Release(Key.R));
        game.Run(0.1f);
        Assert.Same(first, background.Texture);
        Assert.True(thing.Destroyed);
    }

    private static PhotoboothActivity Booth => (PhotoboothActivity)ActivityBase.current!;

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    private static void TakePhoto(TestGame game, bool andWait = true)
    {
        game.Click("PhotoButton");
        game.Run(0.5f);
        Assert.Equal("OkCancelPopup", game.Popup);
        if (andWait)
            game.Click("OkCancelPopup/Panel/OkButton");
        else
            ((PopupBase)PopupManager.Instance!.GetCurrentPopup()!).Object.Find("OkButton")!.Require<Button>().Click();
    }

    private static TestGame Enter()
    {
        var game = new TestGame();
        game.RunUntil(() => Game.instance is { idle: true } && PhotosManager.instance is { initialized: true }, atMost: 30);
        Game.instance!.StartActivity("photobooth", false);
        game.RunUntil(static () => ActivityBase.current is PhotoboothActivity { state: PhotoboothActivity.State.Idle }, 10);
        return game;
    }
}
