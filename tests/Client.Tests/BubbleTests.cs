using System.Globalization;
using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Names and lines over the avatars' heads.</summary>
public sealed class BubbleTests : IDisposable
{
    private readonly LoggedInPlayer m_game = new();
    private readonly ChatBubbleManager m_bubbles;

    public BubbleTests()
    {
        var stage = m_game.Source.Wire.Stage;
        stage.Assets.Add("builtin", new Dictionary<string, Asset>
        {
            ["Prefabs/Chat/ChatBubble"] = new Template("""
                <object name="ChatBubble"><panel/><ChatBubble/>
                  <object name="Visuals">
                    <object name="NameText"><label/></object>
                    <object name="ChatArea"><object name="Bubble"><object name="ChatBackground"><sprite size="100 100"/><object name="Tail"><sprite/></object></object><object name="ChatText"><label/></object></object></object>
                  </object>
                </object>
                """),
        });
        var manager = stage.Create("Bubbles");
        stage.Create("BubblesContainer", manager);
        m_bubbles = manager.Add<ChatBubbleManager>();
        m_bubbles.Init();
    }

    public void Dispose() => m_game.Dispose();

    /// <summary>Each case: what happens one after the other, seconds in between, and what shows then; with dots while it moves.</summary>
    [Theory]
    [InlineData("name", "name")]
    [InlineData("hello 0.2", "hello...")]
    [InlineData("hello 6.4", "hello")]
    [InlineData("hello 6.6", "hello...")]
    [InlineData("hello 7", "name")]
    [InlineData("hello 3 bye 5.9", "bye")]
    [InlineData("hello 6.6 bye 0", "bye")]
    [InlineData("hello 3 name 0.1", "hello...")]
    [InlineData("hello 3 name 0.1 bye 0.1", "bye...")]
    [InlineData("hello hide 0", "")]
    [InlineData("hello 7 hide 1 bye show 1", "bye")]
    public void A_line_stays_for_six_seconds_and_the_name_for_good(string happens, string shown)
    {
        var avatar = m_game.Player.avatar!;
        foreach (var step in happens.Split(' '))
        {
            if (step == "name")
                avatar.ShowNameTag();
            else if (step == "hide")
                avatar.Hide();
            else if (step == "show")
                avatar.Show();
            else if (!float.TryParse(step, CultureInfo.InvariantCulture, out var seconds))
                avatar.Speak(step);
            else
                Run(seconds);
        }
        Run(0);
        Assert.Equal(shown, Describe(m_bubbles.Stage.Lookup.First<ChatBubble>()!.Object.Child("Visuals")!));
    }

    [Fact]
    public void A_bubble_is_free_again_once_its_avatar_is_gone()
    {
        var stage = m_bubbles.Stage;
        var first = m_bubbles.GetBubble();
        var guest = stage.Create("Guest").Add<PlayerAvatar>();
        first.Show(guest, "hello");
        var others = Enumerable.Range(1, 20).Select(_ => m_bubbles.GetBubble()).ToList();
        Assert.Equal("ChatBubble 20", others[^1].Object.Name);
        first.Hide();
        guest.Object.Destroy();
        Run(0.02f);
        Assert.Same(first, m_bubbles.GetBubble());
        first.Show(m_game.Player.avatar!, null);
        Run(0);
        Assert.True(first.isShown);
    }

    [Fact]
    public void Friends_side_by_side_can_read_each_other()
    {
        var stage = m_bubbles.Stage;
        Look();
        var friend = stage.Create("Friend").Add<PlayerAvatar>();
        friend.Object.Position = new Vector3(20, 0, 0);
        ChatBubble[] talk = [m_bubbles.GetBubble(), m_bubbles.GetBubble()];
        talk[0].Show(m_game.Player.avatar!, "hello");
        talk[1].Show(friend, "hello");
        Run(2);
        var apart = Math.Abs(talk[0].Object.Find("Bubble")!.Position.Y - talk[1].Object.Find("Bubble")!.Position.Y);
        Assert.InRange(apart, talk[0].Object.Find("ChatBackground")!.Require<SpriteWidget>().Size.Y * talk[0].Object.Find("Bubble")!.LocalScale.Y - 1, 200);
    }

    [Fact]
    public void Who_stands_behind_a_friend_with_a_boost_has_the_name_above_its_sign()
    {
        var stage = m_bubbles.Stage;
        Look();
        var behind = stage.Create("Friend").Add<PlayerAvatar>();
        behind.Object.Position = new Vector3(0, 50, -1);
        var front = m_game.Player.avatar!;
        var sign = front.visual.buffIndicators[BuffsManager.BuffData.BuffType.SpeedBoost] = stage.Create("Sign");
        m_bubbles.GetBubble().Show(front, null);
        var bubble = m_bubbles.GetBubble();
        bubble.Show(behind, null);
        Run(2);
        var besideSign = bubble.Object.Child("Visuals")!.Position.Y;
        sign.Active = false;
        Run(2);
        Assert.InRange(besideSign - bubble.Object.Child("Visuals")!.Position.Y, 20, 100);
    }

    [Theory]
    [InlineData(-230)]
    [InlineData(230)]
    public void Whoever_stands_at_the_edge_can_be_read(float x)
    {
        var stage = m_bubbles.Stage;
        var eye = stage.Create("Eye");
        (eye.Tag, eye.Position) = (Tags.MainCamera, new Vector3(0, 150, -200));
        eye.LookAt(Vector3.Zero);
        var camera = eye.Add<Camera>();
        var friend = stage.Create("Friend").Add<PlayerAvatar>();
        friend.Object.Position = new Vector3(x, 0, 0);
        m_bubbles.GetBubble().Show(friend, "hello");
        Run(2);
        var words = stage.Lookup.ByName("ChatBackground")!;
        var half = words.Require<SpriteWidget>().Size.X / 2;
        Assert.InRange(camera.ToScreen(words.ToWorld(new Vector3(-half, 0, 0))).X, 0, stage.Size.X);
        Assert.InRange(camera.ToScreen(words.ToWorld(new Vector3(half, 0, 0))).X, 0, stage.Size.X);
        // The picture leans to the left.
        var tail = stage.Lookup.ByName("Tail")!;
        Assert.Equal("bubble-tail-aside", tail.Require<SpriteWidget>().Name);
        Assert.Equal(camera.ToScreen(friend.Object.Position).X < camera.ToScreen(tail.Position).X ? 1 : -1, tail.LocalScale.X);
    }

    [Fact]
    public void All_of_a_crowd_can_be_read_at_once()
    {
        var stage = m_bubbles.Stage;
        var camera = Look();
        for (var i = 0; i < 8; i++)
        {
            var friend = stage.Create("Friend").Add<PlayerAvatar>();
            friend.Object.Position = new Vector3(i, 0, i);
            m_bubbles.GetBubble().Show(friend, "hello");
        }
        Run(2);
        List<Rect> seen = [];
        foreach (var words in stage.Lookup.All<SpriteWidget>().Where(static widget => widget.Object is { Live: true, Name: "ChatBackground" }))
        {
            var half = words.Size.X / 2 - 1;
            var (low, high) = (camera.ToScreen(words.Object.ToWorld(new Vector3(-half, 1, 0))), camera.ToScreen(words.Object.ToWorld(new Vector3(half, words.Size.Y - 1, 0))));
            var place = new Rect(low.X, low.Y, high.X - low.X, high.Y - low.Y);
            Assert.DoesNotContain(seen, place.Overlaps);
            Assert.InRange(place.Top, 0, stage.Size.Y);
            seen.Add(place);
        }
        Assert.Equal(8, seen.Count);
    }

    [Fact]
    public void Words_of_somebody_right_before_the_camera_do_not_fill_the_picture()
    {
        var stage = m_bubbles.Stage;
        var camera = Look();
        var friend = stage.Create("Friend").Add<PlayerAvatar>();
        friend.Object.Position = new Vector3(0, -50, -800);
        m_bubbles.GetBubble().Show(friend, "hello");
        Run(2);
        var words = stage.Lookup.All<SpriteWidget>().Single(static widget => widget.Object is { Live: true, Name: "ChatBackground" });
        var height = camera.ToScreen(words.Object.ToWorld(new Vector3(0, words.Size.Y, 0))).Y - camera.ToScreen(words.Object.ToWorld(default)).Y;
        Assert.Equal(words.Size.Y * stage.Size.Y / InterfaceRoot.UsualHeight, height, 1f);
    }

    [Fact]
    public void Words_from_outside_of_the_picture_cover_no_face_in_it()
    {
        var stage = m_bubbles.Stage;
        var camera = Look();
        var edge = stage.Size.X / 2 / (camera.ToScreen(Vector3.UnitX).X - camera.ToScreen(default).X);
        ChatBubble[] shown = [m_bubbles.GetBubble(), m_bubbles.GetBubble()];
        PlayerAvatar[] friends = [stage.Create("Seen").Add<PlayerAvatar>(), stage.Create("Unseen").Add<PlayerAvatar>()];
        friends[0].Object.Position = new Vector3(0.75f * edge, 0, 0);
        friends[1].Object.Position = new Vector3(2 * edge, -60, 0);
        shown[0].Show(friends[0], null);
        shown[1].Show(friends[1], "hello");
        Run(2);
        Assert.InRange(shown[1].Object.Find("Bubble")!.Position.Y, shown[0].Object.Child("Visuals")!.Position.Y, 500);
    }

    private Camera Look()
    {
        var eye = m_bubbles.Stage.Create("Eye");
        (eye.Tag, eye.Position) = (Tags.MainCamera, new Vector3(0, 0, -1000));
        return eye.Add<Camera>();
    }

    private static string Describe(SceneObject visuals)
    {
        var area = visuals.Child("ChatArea")!;
        return !visuals.Active ? "" : !area.Active ? "name" : area.Find("ChatText")!.Require<Label>().Text + (area.LocalScale.Y == 1 ? "" : "...");
    }

    private void Run(float seconds)
    {
        for (var time = 0f; time <= seconds; time += 0.01f)
            m_game.Step();
    }
}
