using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Social;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>The player's own camera, from the world into the album.</summary>
[Collection("One game at a time")]
public sealed class SelfieTests
{
    [Fact]
    public void A_photo_lies_in_the_album_and_names_the_place()
    {
        using var game = OpenCamera();
        Assert.Equal("MainCamera", Camera.GetNewCamera().Object.Tag);
        Assert.Same(Camera.GetNewCamera(), game.Stage.Cameras.Main);
        // What others are called and say belongs in no album.
        var signs = game.Stage.Lookup.All<ChatBubble>().SelectMany(static bubble => bubble.Object.GetAll<Widget>(withInactive: true)).ToArray();
        Assert.NotEmpty(signs);
        Assert.DoesNotContain(signs, static sign => Camera.GetNewCamera().Sees(sign.Object.Layer));
        game.Click("Animation3");
        game.Run(0.2f);
        Assert.Equal("Dance1", Player.instance!.avatar!.visual.avatarAnimation!.Current);

        var taken = "";
        CameraWidget.OnPictureTaken += (zone, group) => taken = $"{zone} {group}";
        game.Click("ShootButton");
        Assert.Equal(CameraWidget.States.Uploading, Camera.state);
        game.RunUntil(() => Camera.state == CameraWidget.States.SelfieIdle, 5);
        var album = PhotosManager.instance!.GetPhotosForUser(Player.instance.avatar.guid);
        game.RunUntil(() => album.isComplete, 5);
        var photo = Assert.Single(album.result!);
        Assert.Equal(taken, $"{photo.data.location} {photo.data.zoneGroup}");

        game.Click("ExitCamera");
        game.Run(0.1f);
        Assert.Equal("HUD", game.Screen);
        Assert.NotSame(Camera.GetNewCamera(), game.Stage.Cameras.Main);
    }

    [Fact]
    public void The_album_shows_one_page_and_loses_what_is_deleted()
    {
        using var game = OpenCamera();
        var picture = new Picture(1280, 800);
        for (var i = 0; i < 14; i++)
            PhotosManager.instance!.UploadPhoto(picture, "Viz Beach", "viz");
        MenuManager.Instance!.SetScreen("LuggageScreen", true);
        game.Run(1);
        game.Click("PhotosTabButton");
        game.RunUntil(() => Photos.Length == 14, 5);
        game.Run(1);
        Assert.Equal(12, Photos.Count(static photo => photo.Data.thumbnail != null));
        Assert.Equal("Photos: 14", game.TextOf("PhotoCountLabel"));
        game.Click("Right");
        game.Run(1);
        game.Click(Photos[13].Object.Name);
        game.Run(1);
        var last = Photos[13].Data;
        Assert.NotNull(last.picture);
        Assert.Equal(HebrewInput.HebrewFix(last.data.location!), game.TextOf("PhotoCityNameLabel"));

        game.Click("Delete");
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
        game.RunUntil(() => Photos.Length == 13, 5);
        Assert.DoesNotContain(Photos, photo => photo.guid == last.guid);

        // Nobody sees the pictures of a page that is closed.
        var seen = Photos.Select(static photo => photo.Data).ToArray();
        game.Click("FriendsTabButton");
        game.Run(0.5f);
        Assert.All(seen, static photo => Assert.Null(photo.thumbnail));
    }

    [Fact]
    public void Without_a_connection_every_button_comes_back()
    {
        using var game = OpenCamera();
        game.Expect("Client deauthorized");
        game.Network.Stop();
        game.Run(0.5f);
        // The popup about it lies over the button by now; a quicker child has pressed before.
        Camera.Object.Find("ShootButton")!.Require<Button>().Click();
        Assert.Equal(CameraWidget.States.SelfieIdle, Camera.state);
        Assert.All(new[] { "ShootButton", "ExitCamera", "FlipCamButton", "Thumb" }, name => Assert.True(Camera.Object.Find(name)!.Require<Button>().Enabled, name));
        Assert.Contains(game.Log, static line => line.Contains("[SelfieCamera] Could not upload screenshot", StringComparison.Ordinal));
    }

    [Fact]
    public void The_picture_follows_the_pointer_up_to_its_limits_and_the_slider_brings_it_nearer()
    {
        using var game = OpenCamera();
        var seer = Camera.GetNewCamera();
        var figure = Player.instance!.avatar!.Object.Position;
        Assert.Equal(2, seer.Object.Position.Z - figure.Z, 3);
        // What the window shows has the shape of the photo.
        Assert.Equal(1.6f, seer.PixelRect.Width / seer.PixelRect.Height, 2);

        var middle = seer.PixelRect.Center;
        Hold(game, middle, pressed: true);
        for (var i = 0; i < 300; i++)
            Hold(game, middle + new Vector2(-250, 250));
        game.Run(0.1f);
        // It looks one metre to the side, and down to 0.2 m.
        var sight = seer.Object.Forward * 2 / -seer.Object.Forward.Z;
        Assert.Equal(-1, sight.X, 2);
        Assert.Equal(0.2f - (seer.Object.Position.Y - figure.Y), sight.Y, 2);

        game.Drag("Thumb", new Vector2(600, 0));
        game.Run(0.1f);
        Assert.Equal(1.5f, seer.Object.Position.Z - figure.Z, 3);
        game.Click("FlipCamButton");
        game.Run(0.1f);
        Assert.Equal(-1.5f, seer.Object.Position.Z - figure.Z, 3);
    }

    [Fact]
    public void A_friend_beside_the_figure_is_in_the_picture_and_one_before_it_does_not_fill_it()
    {
        using var game = OpenCamera();
        game.Meet().Chat(new { message = "sync", pos = new { x = 0, y = 0, z = 0 } });
        var own = Player.instance!.avatar!;
        var friend = game.Stage.Lookup.All<PlayerAvatar>().Single(avatar => avatar != own);
        game.RunUntil(() => friend.ready && IsSeenAt(0.8f, 0), 5);
        Assert.False(IsSeenAt(0, 0.1f));
        Assert.False(IsSeenAt(0.3f, 2));
        game.Drag("Thumb", new Vector2(-600, 0));
        Assert.True(IsSeenAt(1, 0.6f), "Farther back there is room for fewer friends.");
        game.Click("ExitCamera");
        Assert.True(IsSeenAt(0.3f, 2));

        bool IsSeenAt(float beside, float before)
        {
            friend.Object.Position = own.Object.Position + new Vector3(beside, 0, before);
            game.Run(0.1f);
            return friend.visual.Object.GetAll<MeshRenderer>().Count > 0;
        }
    }

    private static UIPhotoElement[] Photos => [.. MenuManager.Instance!.GetScreen("LuggageScreen")!.Object.GetAll<UIPhotoElement>(withInactive: true)];

    private static CameraWidget Camera => MenuManager.Instance!.GetScreen("SelfieCamScreen")!.Object.GetAll<CameraWidget>(withInactive: true).Single();

    private static void Hold(TestGame game, Vector2 place, bool pressed = false) => game.Step(new FrameInput { Pointer = place, Down = true, Pressed = pressed });

    private static TestGame OpenCamera()
    {
        var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && PhotosManager.instance is { initialized: true }, atMost: 30);
        game.Run(0.1f);
        game.Click("CameraButton");
        game.Run(0.1f);
        Assert.Equal("SelfieCamScreen", game.Screen);
        return game;
    }
}
