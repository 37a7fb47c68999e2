using System.Numerics;

namespace Nuvra.Engine.Tests;

public class InterfaceTests
{
    private readonly Stage m_stage = new();
    private readonly InterfaceRoot m_root;
    private readonly SimulatedPointer m_pointer;
    private readonly List<string> m_heard = [];

    public InterfaceTests()
    {
        m_stage.Log.Written += (_, text) => m_heard.Add(text);
        m_root = InterfaceRoot.Create(m_stage, "UI");
        m_pointer = new SimulatedPointer(m_stage, input => m_stage.Step(input, 1 / 60f));
    }

    [Theory]
    [InlineData(1280, 720, 1536, 2731)]
    [InlineData(1440, 720, 1365, 2730)]
    [InlineData(1024, 768, 2048, 2731)]
    [InlineData(2520, 1080, 1365, 3185)]
    [InlineData(720, 1280, 4855, 2731)]
    public void The_interface_leaves_room_for_screens_in_any_window_and_fills_it(int width, int height, float unitsHigh, float unitsWide)
    {
        m_stage.Size = new Vector2(width, height);
        m_stage.Step(1 / 60f);
        Assert.Equal(unitsHigh, m_root.Size.Y);
        Assert.Equal(unitsWide, m_root.Size.X, 1f);
        var corner = m_stage.Cameras.ForLayer(Layers.Interface)!.ToScreen(m_root.Object.ToWorld(new Vector3(m_root.Size / 2, 0)));
        Assert.Equal(width, corner.X, 0.1f);
        Assert.Equal(height, corner.Y, 0.1f);
    }

    [Fact]
    public void Anchored_edges_follow_window_and_widget_in_the_same_frame()
    {
        var bar = Box("Bar", 0, 0, 100, 100);
        var anchors = bar.Object.Add<Anchors>();
        (anchors.Left, anchors.Right, anchors.Top) = (new Vector2(0, 40), new Vector2(1, -40), new Vector2(1, -20));
        var holder = m_stage.Create("Holder", bar.Object);
        holder.LocalPosition = new Vector3(70, 5, 0);
        var badge = Box("Badge", 0, 0, 60, 60, holder);
        badge.Object.Add<Anchors>().Right = new Vector2(1, -12);
        m_stage.Step(1 / 60f);

        Assert.Equal(m_root.Size.X - 80, bar.Size.X, 0.01f);
        Assert.Equal(768 - 20 - 50, bar.Object.LocalPosition.Y, 0.01f);
        var right = m_root.Object.FromWorld(badge.Object.Position).X + 30;
        Assert.Equal(m_root.Size.X / 2 - 40 - 12, right, 0.01f);

        anchors.Right = new Vector2(0.5f, 0);
        m_stage.Size = new Vector2(1440, 720);
        m_stage.Step(1 / 60f);
        Assert.Equal(m_root.Size.X / 2 - 40, bar.Size.X, 0.01f);
        Assert.Equal(m_root.Size.Y / 2 - 70, bar.Object.LocalPosition.Y, 0.01f);
    }

    [Fact]
    public void A_screen_that_lets_nothing_through_spares_drawing_the_world_until_it_fades()
    {
        var world = m_stage.Create("World").Add<Camera>();
        world.LayerMask = 1u << Layers.Avatar;
        var back = m_stage.Create("Back", m_root.Object).Add<PictureWidget>();
        Assert.False(m_stage.Interface.Hides(world));
        back.HidesWorld = true;
        Assert.True(m_stage.Interface.Hides(world));
        Assert.False(m_stage.Interface.Hides(m_stage.Cameras.ForLayer(Layers.Interface)!));
        m_root.Object.Add<Panel>().Alpha = 0.9f;
        Assert.False(m_stage.Interface.Hides(world));
    }

    [Fact]
    public void Panels_lie_on_each_other_as_a_whole_and_dim_what_they_hold()
    {
        var popups = Panel("Popups", 200);
        Box("Popup", 0, 0, 10, 10, popups.Object, depth: -5);
        var screens = Panel("Screens", 0);
        var frame = Box("Frame", 0, 0, 10, 10, screens.Object, depth: 3);
        Box("Icon", 0, 0, 10, 10, frame.Object, depth: 9);
        Box("Back", 0, 0, 10, 10, screens.Object, depth: 1);
        Box("SecondBack", 0, 0, 10, 10, screens.Object, depth: 1);
        Assert.Equal("Back SecondBack Frame Icon Popup", Drawn());

        frame.Depth = 10;
        Assert.Equal("Back SecondBack Icon Frame Popup", Drawn());
        popups.Depth = -1;
        Assert.Equal("Popup Back SecondBack Icon Frame", Drawn());

        screens.Alpha = 0.5f;
        frame.Color = Color.White.WithAlpha(0.5f);
        Drawn();
        Assert.Equal([255, 128, 128, 64, 64], m_alphas);
        screens.Alpha = 0;
        Assert.Equal("Popup", Drawn());
    }

    [Fact]
    public void A_clip_hides_from_eye_and_finger_and_follows_the_panels_scale()
    {
        var panel = Panel("List", 0);
        panel.Clip = new Rect(-200, -100, 400, 200);
        panel.Object.LocalScale = new Vector3(0.5f);
        Box("Inside", 0, 0, 50, 50, panel.Object).Object.Add<TouchArea>();
        Box("Outside", 0, 200, 50, 50, panel.Object).Object.Add<TouchArea>();
        Assert.Equal("Inside", Drawn());
        var pixels = 1280 / 2731f;
        var clip = m_list.Batches[0].Clip!.Value;
        Assert.Equal(200 * pixels, clip.Width, 0.1f);
        Assert.Equal(640 - 100 * pixels, clip.X, 0.1f);
        m_pointer.Click("Inside");
        Assert.Throws<InvalidOperationException>(() => m_pointer.Click("Outside"));
    }

    [Fact]
    public void A_press_belongs_to_the_topmost_area_until_it_is_let_go()
    {
        var low = Area("Low", 0, 0, 300);
        var high = Area("High", 100, 0, 300, depth: 1);
        m_pointer.PressAt(m_pointer.PlaceOf("High"));
        m_pointer.MoveTo(new Vector2(500, 360));
        m_pointer.Release();
        Assert.Equal(["High pressed", "High dragged", "High released"], m_heard);

        m_heard.Clear();
        Assert.Contains("covered by UI/High", Assert.Throws<InvalidOperationException>(() => m_pointer.Click("Low")).Message);
        high.Enabled = false;
        m_pointer.Click("Low");
        Assert.Equal(["Low pressed", "Low released", "Low clicked"], m_heard);
        Assert.Same(low.Object, m_stage.Interface.Selected);

        m_pointer.PressAt(new Vector2(5, 5));
        Assert.True(m_stage.Interface.WorldWentDown);
        m_pointer.Release();
        Assert.Null(m_stage.Interface.Selected);
    }

    [Fact]
    public void A_double_click_on_what_closes_does_not_reach_what_lay_below()
    {
        Area("Low", 0, 0, 300);
        var high = Area("High", 0, 0, 300, depth: 1);
        var screen = m_stage.Create("Screen", m_root.Object);
        high.Object.SetParent(screen);
        high.Clicked += () => screen.Active = false;
        var place = m_pointer.PlaceOf("High");
        for (var i = 0; i < 3; i++)
        {
            m_pointer.PressAt(place);
            Assert.False(m_stage.Interface.WorldWentDown);
            m_pointer.Release();
        }
        Assert.Equal("High clicked", m_heard[^1]);
        // Small children are slow at it.
        m_stage.Step(0.4f);
        m_pointer.PressAt(place);
        m_pointer.Release();
        Assert.Equal("High clicked", m_heard[^1]);
        for (var i = 0; i < 4; i++)
            m_stage.Step(0.05f);
        m_pointer.PressAt(place);
        m_pointer.Release();
        Assert.Equal("Low clicked", m_heard[^1]);

        // The second click came while the first one kept the game busy.
        screen.Active = true;
        m_heard.Clear();
        m_pointer.PressAt(place);
        m_pointer.Release();
        m_stage.Step(0.6f);
        m_stage.Step(new FrameInput { Pointer = place, Pressed = true, Released = true }, 0.6f);
        Assert.Equal("High clicked", m_heard[^1]);
    }

    /// <summary>Otherwise a child that hammers at a thing has bought it before it could read the question.</summary>
    [Fact]
    public void Quick_clicks_do_not_answer_the_question_that_the_first_one_opened()
    {
        var offer = Area("Offer", 0, 0, 300);
        var yes = Area("Yes", 0, 0, 100, depth: 1);
        yes.Object.Active = false;
        offer.Clicked += () => yes.Object.Active = true;
        var place = m_pointer.PlaceOf("Offer");
        for (var i = 0; i < 10; i++)
        {
            m_pointer.PressAt(place);
            m_pointer.Release();
            m_stage.Step(0.2f);
        }
        Assert.Equal("Offer clicked", m_heard[^1]);
        m_stage.Step(0.4f);
        m_pointer.PressAt(place);
        m_pointer.Release();
        Assert.Equal("Yes clicked", m_heard[^1]);
    }

    /// <summary>Such as an empty window, out of which somebody is about to look.</summary>
    [Fact]
    public void Quick_clicks_on_a_mere_wall_hit_what_comes_up_before_it()
    {
        Box("Wall", 0, 0, 300, 300).Object.Add<TouchArea>();
        var target = Area("Target", 0, 0, 100, depth: 1);
        target.Object.Active = false;
        m_pointer.Click("Wall");
        target.Object.Active = true;
        m_pointer.Click("Target");
        Assert.Equal(["Target pressed", "Target released", "Target clicked"], m_heard);
    }

    [Fact]
    public void A_click_within_one_frame_counts_and_a_drag_is_told_in_units()
    {
        Vector2 way = default;
        var area = Area("Thing", 0, 0, 300);
        area.Dragged += more => way += more;
        area.Clicked += () => area.Object.Active = false;
        m_stage.Step(new FrameInput { Pointer = new Vector2(640, 360), Pressed = true, Released = true }, 1 / 60f);
        Assert.Equal(["Thing pressed", "Thing released", "Thing clicked"], m_heard);
        // It lay there when the press came.
        Assert.False(m_stage.Interface.WorldWentDown);
        area.Object.Active = true;
        m_pointer.Drag("Thing", new Vector2(500, -200));
        Assert.Equal(500, way.X, 0.1f);
        Assert.Equal(-200, way.Y, 0.1f);
    }

    [Fact]
    public void A_button_shows_its_state_and_grows_only_in_the_picture()
    {
        var button = GreenButton("Buy");
        var sprite = button.Object.Get<SpriteWidget>()!;
        Box("Icon", 0, 0, 50, 50, button.Object, depth: 1);
        Assert.Equal(new Vector2(80, 40), sprite.Size);

        m_pointer.MoveTo("Buy");
        Assert.Equal("button-green-hover", sprite.Sprite!.Name);
        Steps(10);
        Assert.Equal(80 * 1.04f, DrawnWidth(0), 0.01f);
        Assert.Equal(80, button.Area.LocalRect.Width);
        m_pointer.Press("Buy");
        Assert.Equal("button-green-pressed", sprite.Sprite!.Name);
        Steps(10, new FrameInput { Pointer = m_pointer.PlaceOf("Buy"), Down = true });
        Assert.Equal(80, DrawnWidth(0), 0.01f);
        Assert.Equal(25 - 9, DrawnTop(1), 0.01f);
        m_pointer.Release();
        Assert.Equal("button-green-hover", sprite.Sprite!.Name);

        button.Enabled = false;
        m_stage.Step(1 / 60f);
        Assert.Equal("button-green", sprite.Sprite!.Name);
        Drawn();
        Assert.Equal([255, 128], m_alphas);
        button.DisabledPicture = "grey";
        m_stage.Step(1 / 60f);
        Assert.Equal("grey", sprite.Sprite!.Name);
    }

    [Fact]
    public void Click_handlers_know_the_sender_and_are_silent_while_the_button_is_off()
    {
        var button = GreenButton("Buy");
        button.Area.Clicked += () => m_heard.Add("area");
        button.Clicked.Add(Note);
        button.Clicked.Add(Note);
        button.Sound = new Sound(new short[44100], 1, 44100);
        m_pointer.Click("Buy");
        Assert.Same(button.Sound, Assert.Single(m_stage.Audio.Sources).Sound);
        Assert.Equal(["Buy", "area"], m_heard);
        Assert.Null(m_stage.Interface.Sender);

        button.Enabled = false;
        m_pointer.Click("Buy");
        button.Enabled = true;
        button.Clicked.Replace(() => throw new InvalidOperationException("on purpose"));
        m_pointer.Click("Buy");
        Assert.Equal(["Buy", "area", "area"], m_heard[..3]);
        Assert.Contains("UI/Buy", m_heard[3]);

        m_heard.Clear();
        button.Clicked.Clear();
        m_pointer.Click("Buy");
        Assert.Equal(["area"], m_heard);

        void Note() => m_heard.Add(m_stage.Interface.Sender!.Object.Name);
    }

    [Fact]
    public void Sliced_sprites_keep_their_corners_and_leave_their_shadow_outside()
    {
        var texture = new Texture(new Picture(100, 100));
        var atlas = new Atlas(texture, [new Sprite("frame", 0, 0, 60, 60, 20, 20, 20, 20, Margin: 5)]);
        var sprite = m_stage.Create("Frame", m_root.Object).Add<SpriteWidget>();
        (sprite.Atlas, sprite.Name, sprite.Size) = (atlas, "frame", new Vector2(300, 120));
        Drawn();
        Assert.Equal([-155, -135, 135, 155], Columns());

        // As a bar it gets shorter, but never thinner than it is high.
        sprite.Fill = 0.5f;
        Drawn();
        Assert.Equal([-155, -135, -15, 5], Columns());
        sprite.Fill = 0.01f;
        Drawn();
        Assert.Equal(-30 + 5, Columns()[3]);
        sprite.Fill = float.NaN;
        Assert.Equal("", Drawn());

        // Smaller than its corners, it shrinks them alike.
        (sprite.Fill, sprite.Size) = (1, new Vector2(300, 15));
        Drawn();
        Assert.Equal([-152.5f, -142.5f, 142.5f, 152.5f], Columns());
    }

    [Theory]
    [InlineData(0.05f, new[] { "0 0", "0 100", "-32 100" })]
    [InlineData(0.25f, new[] { "0 0", "0 100", "-100 100", "-100 0" })]
    [InlineData(0.9f, new[] { "0 0", "0 100", "-100 100", "-100 -100", "100 -100", "100 100", "73 100" })]
    public void A_round_sprite_is_cut_like_a_cake(float fill, string[] corners)
    {
        var sprite = m_stage.Create("Piece", m_root.Object).Add<SpriteWidget>();
        (sprite.Atlas, sprite.Name, sprite.Size) = (new Atlas(new Texture(new Picture(100, 100)), [new Sprite("cake", 0, 0, 100, 100, 0, 0, 0, 0, Margin: 0)]), "cake", new Vector2(200, 200));
        (sprite.Mode, sprite.Fill) = (SpriteMode.Round, fill);
        Drawn();
        Assert.Equal(corners, m_list.Vertices[..m_list.VertexCount].ToArray().Select(corner => m_root.Object.FromWorld(corner.Position)).Select(static place => $"{place.X:0;-0;0} {place.Y:0;-0;0}"));
        Assert.Equal(3 * (corners.Length - 2), m_list.Batches[0].IndexCount);
    }

    [Fact]
    public void Figures_stand_among_the_widgets_and_under_popups()
    {
        var screen = Panel("Screen", 0);
        screen.Clip = new Rect(-100, -100, 200, 200);
        var slot = m_stage.Create("Figure", screen.Object).Add<ModelSlot>();
        slot.Depth = 5;
        Box("Back", 0, 0, 10, 10, screen.Object, depth: 4);
        Box("Front", 0, 0, 10, 10, screen.Object, depth: 6);
        Box("Popup", 0, 0, 10, 10, Panel("Popups", 200).Object);
        Assert.Equal("Back Figure Front Popup", Drawn());
        Assert.Equal(m_list.Batches[0].Clip, m_list.Batches[1].Clip);
    }

    [Fact]
    public void Bubbles_in_the_world_are_widgets_that_a_world_camera_sees()
    {
        var seer = m_stage.Create("WorldCamera");
        (seer.Position, seer.Euler) = (new Vector3(0, 0, 10), new Vector3(0, 180, 0));
        var camera = seer.Add<Camera>();
        camera.LayerMask = Layers.Mask(Layers.Avatar);
        var container = m_stage.Create("Bubbles");
        (container.Layer, container.LocalScale, container.Euler) = (Layers.Avatar, new Vector3(0.008f), new Vector3(0, 180, 0));
        foreach (var (name, z) in new[] { ("Near", 2f), ("Far", -3f) })
        {
            var bubble = Box(name, 0, 0, 250, 100, container, depth: (int)(z * 1000)).Object;
            bubble.Position = new Vector3(0, 0, z);
            bubble.Add<TouchArea>().Clicked += () => m_heard.Add(name);
        }
        m_list.Clear();
        m_stage.Interface.Draw(camera, m_list);
        Assert.Equal(["Far", "Near"], m_list.Batches.Select(batch => batch.Texture!.Name));
        var left = camera.ToScreen(m_list.Vertices[4].Position);
        var right = camera.ToScreen(m_list.Vertices[5].Position);
        Assert.Equal(2 / 8f * 360 / MathF.Tan(MathF.PI / 6), right.X - left.X, 0.1f);
        m_pointer.Click("Near");
        Assert.Throws<InvalidOperationException>(() => m_pointer.Click("Far"));
        Assert.Equal(["Near"], m_heard);
    }

    [Fact]
    public void A_screen_without_templates_shows_what_it_is_told_in_each_frame()
    {
        var logo = new Texture(new Picture(1, 1)) { Name = "logo" };
        var up = new Texture(new Picture(1, 1)) { Name = "up" };
        var down = new Texture(new Picture(1, 1)) { Name = "down" };
        var font = TextTests.LoadFont();
        var loader = m_stage.Create("Loader").Add<SplashLoader>();
        loader.Draw = screen =>
        {
            if (screen.Button("Ok", font, 20, up, down, new Rect(100, 50, 200, 80)))
                m_heard.Add("clicked");
            screen.Picture(logo, new Rect(640, 360, 100, 40), part: 0.5f);
        };
        m_stage.Step(1 / 60f);
        Assert.Equal("up letters logo", Shown());
        var vertices = m_list.Vertices;
        var camera = m_stage.Cameras.ForLayer(Layers.Startup)!;
        Assert.Equal(100, camera.ToScreen(vertices[0].Position).X, 0.01f);
        Assert.Equal(130, camera.ToScreen(vertices[0].Position).Y, 0.01f);
        Assert.Equal(690, camera.ToScreen(vertices[^2].Position).X, 0.01f);

        m_pointer.PressAt(new Vector2(150, 60));
        Assert.Equal("down letters logo", Shown());
        m_pointer.Release();
        m_stage.Step(1 / 60f);
        Assert.Equal(["clicked"], m_heard);
        loader.Draw = null;
        m_stage.Step(1 / 60f);
        Assert.Equal("", Shown());

        string Shown()
        {
            m_list.Clear();
            m_stage.Interface.Draw(m_stage.Cameras.ForLayer(Layers.Startup)!, m_list);
            return string.Join(' ', m_list.Batches.Select(batch => batch.Texture is { Name: not "" } named ? named.Name : "letters"));
        }
    }

    [Fact]
    public void Templates_write_widgets_as_authors_expect()
    {
        var made = new Template("""
            <object name="Popup" layer="ui">
              <panel clip="-50 -50 100 100" depth="3"/>
              <object name="Bar"><sprite draw="plain" size="40 20"/><anchors left="0 12" top="1 -8"/></object>
              <object name="List"><scrollView horizontal="true" content="Items"/><object name="Extra"/><object name="Items"/></object>
            </object>
            """).Make(m_stage, m_root.Object);
        m_stage.Step(1 / 60f);
        Assert.Empty(m_heard);
        Assert.Equal(-m_root.Size.X / 2 + 12 + 20, made.Find("Bar")!.LocalPosition.X, 0.01f);
        Assert.Equal("Items", made.Find("List")!.Get<ScrollView>()!.Content!.Name);
    }

    [Fact]
    public void Three_hundred_steady_widgets_are_drawn_without_allocation()
    {
        for (var i = 0; i < 300; i++)
            GreenButton($"{i}").Object.LocalPosition = new Vector3(i, 0, 0);
        var list = new DrawList();
        var camera = m_stage.Cameras.ForLayer(Layers.Interface)!;
        var input = new FrameInput { Pointer = new Vector2(640, 360) };
        for (var i = 0; i < 20; i++)
            Frame();
        Assert.Equal(0, Allocations.In(() =>
        {
            for (var i = 0; i < 20; i++)
                Frame();
        }));
        Assert.Equal(300 * 4, list.VertexCount);

        void Frame()
        {
            list.Clear();
            m_stage.Step(input, 1 / 60f);
            m_stage.Interface.Draw(camera, list);
        }
    }

    private readonly DrawList m_list = new();
    private readonly List<int> m_alphas = [];

    private void Steps(int count, FrameInput? input = null)
    {
        input ??= new FrameInput { Pointer = m_pointer.PlaceOf("Buy") };
        for (var i = 0; i < count; i++)
            m_stage.Step(input, 1 / 60f);
    }

    private TouchArea Area(string name, float x, float y, float size, int depth = 0)
    {
        var area = Box(name, x, y, size, size, depth: depth).Object.Add<TouchArea>();
        area.Pressed += () => m_heard.Add($"{name} pressed");
        area.Released += () => m_heard.Add($"{name} released");
        area.Clicked += () => m_heard.Add($"{name} clicked");
        area.Dragged += _ => m_heard.Add($"{name} dragged");
        return area;
    }

    private Button GreenButton(string name)
    {
        var sprite = m_stage.Create(name, m_root.Object).Add<SpriteWidget>();
        (sprite.Atlas, sprite.Name) = (s_buttons, "button-green");
        sprite.SizeToPicture();
        return sprite.Object.Add<Button>();
    }

    private static readonly Atlas s_buttons = new(new Texture(new Picture(100, 100)),
    [
        new Sprite("button-green", 0, 0, 80, 40), new Sprite("button-green-hover", 0, 0, 80, 40),
        new Sprite("button-green-pressed", 0, 0, 80, 40), new Sprite("grey", 0, 0, 80, 40),
    ]);

    private float DrawnWidth(int batch)
    {
        Drawn();
        return Corner(batch, 1).X - Corner(batch, 0).X;
    }

    private float DrawnTop(int batch)
    {
        Drawn();
        return Corner(batch, 0).Y;
    }

    /// <summary>Where the four columns of a sliced picture stand.</summary>
    private float[] Columns() => [.. Enumerable.Range(0, 4).Select(i => MathF.Round(m_root.Object.FromWorld(m_list.Vertices[i].Position).X, 2))];

    private Vector3 Corner(int batch, int number) =>
        m_root.Object.FromWorld(m_list.Vertices[m_list.Indices[m_list.Batches[batch].FirstIndex] + number].Position);

    /// <summary>Names of what is drawn, from the lowest up. Each box has its own texture, named like it.</summary>
    private string Drawn()
    {
        m_list.Clear();
        m_stage.Interface.Draw(m_stage.Cameras.ForLayer(Layers.Interface)!, m_list);
        m_alphas.Clear();
        foreach (var batch in m_list.Batches)
            m_alphas.Add((int)(m_list.Vertices[m_list.Indices[batch.FirstIndex]].Color >> 24));
        return string.Join(' ', m_list.Batches.Select(batch => batch.Texture?.Name ?? batch.Model!.Name));
    }

    private Panel Panel(string name, int depth)
    {
        var panel = m_stage.Create(name, m_root.Object).Add<Panel>();
        panel.Depth = depth;
        return panel;
    }

    private PictureWidget Box(string name, float x, float y, float width, float height, SceneObject? parent = null, int depth = 0)
    {
        var made = m_stage.Create(name, parent ?? m_root.Object);
        made.LocalPosition = new Vector3(x, y, 0);
        var widget = made.Add<PictureWidget>();
        widget.Texture = new Texture(new Picture(1, 1)) { Name = name };
        widget.Size = new Vector2(width, height);
        widget.Depth = depth;
        return widget;
    }
}

/// <summary>Draws a screen in each frame, as the game does before it has packages.</summary>
public class SplashLoader : Component
{
    private InstantScreen m_screen = null!;

    public Action<InstantScreen>? Draw { get; set; }

    protected override void OnCreated() => m_screen = Object.Add<InstantScreen>();

    protected override void OnFrameStep() => Draw?.Invoke(m_screen);
}
