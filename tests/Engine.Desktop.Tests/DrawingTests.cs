using System.Numerics;

namespace Nuvra.Engine.Desktop.Tests;

public sealed class DrawingTests : IDisposable
{
    private static readonly Color s_red = new(1, 0, 0);
    private static readonly Color s_green = new(0, 1, 0);
    private static readonly Color s_blue = new(0, 0, 1);

    private readonly Studio m_studio = new();

    public void Dispose() => m_studio.Dispose();

    [Fact]
    public void Pictures_stand_upright_on_nothing_or_on_the_background()
    {
        m_studio.AddSquare(new Vector3(-1.5f, 0.5f, 0), s_red);
        m_studio.AddSquare(new Vector3(1.5f, -0.5f, 0), s_green);
        m_studio.Camera.Background = s_blue;
        m_studio.Camera.Viewport = new Rect(0, 0, 0.1f, 0.1f);
        var picture = m_studio.Stage.Offscreen.Render(m_studio.Camera, 64, 32);
        Assert.Equal(s_red, Studio.At(picture, -1.5f, 0.5f));
        Assert.Equal(s_green, Studio.At(picture, 1.5f, -0.5f));
        Assert.Equal(Color.Clear, Studio.At(picture, 1.5f, 0.5f));
        Assert.Equal(s_blue, Studio.At(m_studio.Stage.Offscreen.Render(m_studio.Camera, 64, 32, transparent: false), 1.5f, 0.5f));
    }

    [Theory]
    [InlineData(1, 1, 0, true)]
    [InlineData(-1, 1, 0, true)]
    [InlineData(1, 1, 180, false)]
    [InlineData(-1, 1, 180, false)]
    [InlineData(1, 0, 0, true)]
    public void Fronts_show_and_backs_do_not_also_in_mirrored_and_flattened_things(float scaleX, float scaleZ, float turn, bool shows)
    {
        var square = m_studio.AddSquare(Vector3.Zero, Color.White).Object;
        square.LocalScale = new Vector3(scaleX, 1, scaleZ);
        square.LocalEuler = new Vector3(0, turn, 0);
        square.Require<MeshRenderer>().Materials[0].Surface = Surface.Lit;
        Assert.Equal(shows, m_studio.See(0, 0).G > 0.4f);
    }

    [Fact]
    public void Portraits_are_lit_from_the_front_wherever_the_camera_stands()
    {
        var square = m_studio.AddSquare(Vector3.Zero, Color.White);
        square.Materials[0].Surface = Surface.Lit;
        var seer = m_studio.Camera.Object;
        var looks = new List<Color>();
        for (var turn = 0; turn < 360; turn += 90)
        {
            square.Object.Euler = new Vector3(0, turn, 0);
            seer.Rotation = square.Object.Rotation;
            seer.Position = seer.Forward * -10;
            looks.Add(Studio.At(m_studio.Stage.Offscreen.Render(m_studio.Camera, 64, 32), 0, 0));
        }
        Assert.All(looks, look => Assert.InRange(look.G, 0.85f, 1));
        Assert.InRange(looks.Max(look => look.B) - looks.Min(look => look.B), 0, 0.01f);
    }

    [Fact]
    public void Bones_carry_a_mesh_along()
    {
        var body = m_studio.Stage.Create("Body");
        var arm = m_studio.Stage.Create("Arm", body);
        var square = m_studio.AddSquare(Vector3.Zero, s_red, null, [new Bone("Arm", -1, Vector3.Zero, Quaternion.Identity)]);
        square.Skeleton = body;
        arm.LocalPosition = new Vector3(1.2f, 0, 0);
        Assert.Equal(s_red, m_studio.See(1.2f, 0));
        Assert.Equal(Color.Black, m_studio.See(0, 0));
    }

    [Fact]
    public void Further_materials_lie_over_the_whole_surface_in_their_order()
    {
        var square = m_studio.AddSquare(Vector3.Zero, s_red);
        square.Materials.Add(new Material { Surface = Surface.Transparent, Color = s_green });
        square.Materials.Add(new Material { Surface = Surface.Transparent, Color = s_blue.WithAlpha(0.5f) });
        square.Materials.Add(new Material { Surface = Surface.Glow, Color = s_red.WithAlpha(0.2f) });
        var seen = m_studio.See(0, 0);
        Assert.Equal(0.2f, seen.R, 0.01f);
        Assert.Equal(0.5f, seen.G, 0.01f);
        Assert.Equal(0.5f, seen.B, 0.01f);
    }

    [Fact]
    public void Cameras_draw_their_layers_in_their_order_and_in_their_part_of_the_window()
    {
        m_studio.AddSquare(Vector3.Zero, s_red);
        m_studio.AddSquare(new Vector3(0, 0, 5), s_green).Object.Layer = Layers.Extra16;
        m_studio.Camera.LayerMask = Layers.Mask(Layers.Default);
        var second = m_studio.Stage.Create("Second");
        second.Position = m_studio.Camera.Object.Position;
        var camera = second.Add<Camera>();
        (camera.Orthographic, camera.HalfHeight, camera.DrawOrder, camera.Clear) = (true, 1, 1, Clear.Depth);
        camera.LayerMask = Layers.Mask(Layers.Extra16);
        Assert.Equal(s_green, m_studio.See(0, 0));

        // The right half shows the same view at half the width.
        camera.Viewport = new Rect(0.5f, 0, 0.5f, 1);
        Assert.Equal(s_red, m_studio.See(-0.2f, 0));
        Assert.Equal(s_green, m_studio.See(1, 0));
        camera.Clear = Clear.Color;
        Assert.Equal(Color.Black, m_studio.See(0.2f, 0));
        Assert.Equal(s_red, m_studio.See(-0.2f, 0));
    }

    [Fact]
    public void An_effect_changes_the_window_and_the_photo_alike_and_nothing_beside_it()
    {
        m_studio.AddSquare(new Vector3(0, 0.5f, 0), s_red);
        m_studio.Camera.Background = s_blue;
        var effect = m_studio.Camera.Object.Add<CameraEffect>();
        var looks = new HashSet<Color>();
        foreach (var look in Enum.GetValues<Look>())
        {
            effect.Look = look;
            var seen = m_studio.See(0, 0.5f);
            Assert.Equal(seen, Studio.At(m_studio.Stage.Offscreen.Render(m_studio.Camera, 64, 32, transparent: false), 0, 0.5f));
            Assert.NotEqual(seen, m_studio.See(0, -0.5f));
            Assert.True(looks.Add(seen));
        }
        effect.Enabled = false;
        Assert.Equal(s_red, m_studio.See(0, 0.5f));
        effect.Enabled = true;
        m_studio.Camera.Viewport = new Rect(0.5f, 0, 0.5f, 1);
        Assert.Equal(Color.Black, m_studio.See(-1, 0.5f));
    }

    [Fact]
    public void A_figure_between_widgets_covers_those_below_and_stays_inside_its_panel()
    {
        var root = m_studio.Stage.Create("Root");
        var panel = root.Add<Panel>();
        panel.Clip = new Rect(-0.3f, -1, 0.6f, 2);
        AddPicture(1, s_blue, new Vector2(4, 2));
        var slot = m_studio.Stage.Create("Slot", root).Add<ModelSlot>();
        slot.Depth = 2;
        // Far behind the widgets, if it were part of the scene.
        m_studio.AddSquare(new Vector3(0, 0, 50), s_red, slot.Object);
        AddPicture(3, s_green, new Vector2(4, 0.4f));
        Assert.Equal(s_green, m_studio.See(0, 0));
        Assert.Equal(s_red, m_studio.See(0, 0.35f));
        Assert.Equal(s_blue, m_studio.See(0, 0.8f));
        Assert.Equal(Color.Black, m_studio.See(0.4f, 0.35f));

        void AddPicture(int depth, Color color, Vector2 size)
        {
            var widget = m_studio.Stage.Create("Picture", root).Add<PictureWidget>();
            (widget.Texture, widget.Color, widget.Size, widget.Depth) = (new Texture(new Picture(1, 1, [255, 255, 255, 255])), color, size, depth);
        }
    }

    [Fact]
    public void Pixels_that_change_show_at_once()
    {
        var texture = new Texture(new Picture(1, 1, [255, 0, 0, 255]));
        m_studio.AddSquare(Vector3.Zero, Color.White).Materials[0].Texture = texture;
        Assert.Equal(s_red, m_studio.See(0, 0));
        texture.Levels[0].Pixels[0] = 0;
        texture.Levels[0].Pixels[1] = 255;
        texture.Touch();
        Assert.Equal(s_green, m_studio.See(0, 0));
        texture.Replace(new Picture(2, 2, [.. Enumerable.Repeat((byte[])[0, 0, 255, 255], 4).SelectMany(static pixel => pixel)]));
        Assert.Equal(s_blue, m_studio.See(0, 0));
    }

    [Fact]
    public void Pixels_out_of_a_package_are_kept_on_the_card_only()
    {
        var texture = new Texture(new Picture(1, 1, [255, 0, 0, 255])) { IsFixed = true };
        m_studio.AddSquare(Vector3.Zero, Color.White).Materials[0].Texture = texture;
        Assert.Equal(s_red, m_studio.See(0, 0));
        Assert.Empty(texture.Levels);
        Assert.Equal(s_red, m_studio.See(0, 0));
    }

    [Fact]
    public void What_stands_throws_a_shadow_on_the_ground()
    {
        // From above, with the far side up.
        m_studio.Camera.Object.Position = new Vector3(0, 10, 0);
        m_studio.Camera.Object.Euler = new Vector3(90, 0, 0);
        var ground = m_studio.AddSquare(Vector3.Zero, Color.White);
        ground.Object.LocalEuler = new Vector3(90, 0, 0);
        ground.Object.LocalScale = new Vector3(8);
        ground.Materials[0].CastsShadow = false;
        var roof = m_studio.AddSquare(new Vector3(-1, 0.5f, 0), s_red);
        roof.Object.LocalEuler = new Vector3(90, 0, 0);
        m_studio.Stage.Lighting.KeyDirection = new Vector3(1, -0.5f, 0);
        var shadow = m_studio.Stage.Create("Shadow").Add<GroundShadow>();
        (shadow.Area, shadow.Size) = (new Vector2(4, 4), 128);
        Assert.Equal(s_red, m_studio.See(-1, 0));
        // The light carries it a metre to the right.
        Assert.InRange(m_studio.See(0.1f, 0).G, 0.3f, 0.9f);
        Assert.InRange(m_studio.See(1.8f, 0.8f).G, 0.97f, 1);
    }

    [Fact]
    public void A_steady_picture_allocates_nothing()
    {
        for (var i = 0; i < 20; i++)
            m_studio.AddSquare(new Vector3(i * 0.1f - 1, 0, i), s_red).Materials.Add(new Material { Surface = Surface.LitTransparent, Outline = 0.01f });
        var least = long.MaxValue;
        // The graphics library itself makes some room now and then.
        for (var i = 0; i < 20; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            m_studio.Window.Draw();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        Assert.Equal(0, least);
    }
}
