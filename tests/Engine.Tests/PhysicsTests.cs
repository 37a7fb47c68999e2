using System.Numerics;

namespace Nuvra.Engine.Tests;

public class PhysicsTests
{
    private readonly Stage m_stage = new();
    private readonly List<string> m_log = [];

    [Fact]
    public void Each_side_hears_once_of_each_meeting()
    {
        var zone = Listen(Add<BoxCollider>("Zone", Vector3.Zero));
        zone.Trigger = true;
        var box = Listen(Add<BoxCollider>("Box", new Vector3(3, 0, 0)));
        Step();
        Assert.Empty(m_log);
        box.Object.Position = new Vector3(0.5f, 0, 0);
        Step();
        Step();
        Assert.Equal(["Zone+Box", "Box+Zone"], m_log);

        m_log.Clear();
        box.Object.Active = false;
        Step();
        box.Object.Active = true;
        Step();
        Assert.Equal(["Zone-Box", "Box-Zone", "Zone+Box", "Box+Zone"], m_log);

        m_log.Clear();
        box.Object.Active = false;
        box.Object.Active = true;
        Step();
        Assert.Equal(["Zone-Box", "Box-Zone", "Zone+Box", "Box+Zone"], m_log);

        m_log.Clear();
        zone.Trigger = false;
        Step();
        Assert.Empty(m_log);
        box.Object.Destroy();
        Step();
        Assert.Equal(["Zone-Box", "Box-Zone"], m_log);
    }

    [Theory]
    [InlineData("ball", 0.4f, 0.4f, false)]
    [InlineData("ball", 0.3f, 0.3f, true)]
    [InlineData("ball", -0.5f, -0.5f, true)] // inside
    [InlineData("box", 1.1f, 1.1f, false)]
    [InlineData("box", 0.9f, 0.9f, true)]
    [InlineData("long box", 0, 0, true)] // all corners outside
    [InlineData("triangle", -0.1f, 0.05f, true)] // slope to slope
    [InlineData("triangle", 4.1f, 0, false)]
    public void An_outline_touches_what_reaches_into_it(string shape, float x, float y, bool touches)
    {
        var outline = Triangle("Outline");
        Collider other = shape switch
        {
            "ball" => Add<SphereCollider>("Ball", new Vector3(x, y, 0)),
            "triangle" => Triangle("Other", x, y),
            _ => Add<BoxCollider>("Box", new Vector3(x, y, 0)),
        };
        if (other is BoxCollider box)
            box.Size = shape == "box" ? new Vector3(2, 2, 1) : new Vector3(20, 0.5f, 1);
        if (shape == "triangle" && touches)
            other.Object.LocalEuler = new Vector3(0, 0, 180);
        Assert.Equal(touches, outline.Touches(other));
        Assert.Equal(touches, other.Touches(outline));

        OutlineCollider Triangle(string name, float right = 0, float up = 0)
        {
            var made = Add<OutlineCollider>(name, new Vector3(right, up, 0));
            made.Points = [new(-2, -2), new(2, -2), new(-2, 2)];
            return made;
        }
    }

    [Theory]
    [InlineData(0.9f, 0, true)]
    [InlineData(1.1f, 0, false)]
    [InlineData(1.1f, 45, true)]
    [InlineData(1.3f, 45, false)]
    public void Boxes_touch_by_their_turned_shapes(float distance, float turn, bool touch)
    {
        var other = Add<BoxCollider>("B", new Vector3(distance, 0, 0));
        other.Object.Euler = new Vector3(0, turn, 0);
        Assert.Equal(touch, Add<BoxCollider>("A", Vector3.Zero).Touches(other));
    }

    [Fact]
    public void Round_shapes_touch_within_their_radius()
    {
        var pill = Add<CapsuleCollider>("Pill", new Vector3(0, 1, 0));
        pill.Radius = 0.25f;
        var ball = Add<SphereCollider>("Ball", new Vector3(0.7f, 1.5f, 0));
        Assert.True(pill.Touches(ball));
        ball.Object.Position = new Vector3(0.7f, 2.3f, 0);
        Assert.False(pill.Touches(ball));
        var box = Add<BoxCollider>("Box", new Vector3(0.7f, 0.2f, 0));
        Assert.True(box.Touches(pill));
        box.Object.Position = new Vector3(0.8f, 0.2f, 0);
        Assert.False(box.Touches(pill));
    }

    [Fact]
    public void Rays_meet_the_nearest_collider_of_their_layers()
    {
        var wall = Add<BoxCollider>("Wall", new Vector3(0, 0, 10));
        var ball = Add<SphereCollider>("Ball", new Vector3(0, 0, 5));
        ball.Object.Layer = Layers.Avatar;
        ball.Trigger = true;
        var around = Add<SphereCollider>("Around", Vector3.Zero);
        around.Radius = 2;
        var ray = new Ray(Vector3.Zero, Vector3.UnitZ);

        Assert.True(m_stage.Physics.Raycast(ray, out var hit));
        Assert.Equal((ball, 4.5f, -Vector3.UnitZ), (hit.Collider, hit.Distance, hit.Normal));
        Assert.True(m_stage.Physics.Raycast(ray, out hit, layers: Layers.Mask(Layers.Default)));
        Assert.Equal((wall, 9.5f, -Vector3.UnitZ), (hit.Collider, hit.Distance, hit.Normal));
        Assert.False(m_stage.Physics.Raycast(ray, out _, length: 3));
        wall.Object.LocalScale = new Vector3(1, 0, 1);
        Assert.True(wall.Raycast(ray, 100, out _));
    }

    [Theory]
    [InlineData(0, 1.8f, 3.5f)] // its side
    [InlineData(0, 2.4f, 3.7f)] // its round end
    [InlineData(0, 2.6f, null)]
    [InlineData(0.6f, 1, null)]
    public void Rays_meet_pills_where_they_are_round(float x, float y, float? distance)
    {
        var pill = Add<CapsuleCollider>("Pill", new Vector3(0, 1, 4));
        pill.Center = new Vector3(0, 0.5f, 0);
        var met = pill.Raycast(new Ray(new Vector3(x, y, 0), Vector3.UnitZ), 100, out var hit);
        Assert.Equal(distance, met ? MathF.Round(hit.Distance, 3) : null);
        if (met)
            Assert.Equal(0, Vector3.Distance(hit.Normal / 2, hit.Point - new Vector3(0, Math.Min(y, 2), 4)), 0.001f);
    }

    [Fact]
    public void A_ray_may_miss_the_ground()
    {
        var way = Vector3.Normalize(new Vector3(1, -1, 0));
        Assert.True(new Ray(new Vector3(0, 2, 0), way).Meets(Vector3.Zero, Vector3.UnitY, out var place));
        Assert.Equal(2, place.X, 0.001f);
        Assert.False(new Ray(new Vector3(0, 2, 0), -way).Meets(Vector3.Zero, Vector3.UnitY, out _));
        Assert.False(new Ray(new Vector3(0, 2, 0), Vector3.UnitX).Meets(Vector3.Zero, Vector3.UnitY, out _));
    }

    [Fact]
    public void Outlines_are_written_as_points()
    {
        var lawn = new Template("""<object name="Lawn"><polygonCollider points="0 0  4.5 0  4 -3"/></object>""").Make(m_stage);
        Assert.Equal([new Vector2(0, 0), new Vector2(4.5f, 0), new Vector2(4, -3)], lawn.Require<PolygonCollider>().Points);
    }

    [Fact]
    public void A_press_in_the_world_reaches_the_nearest_thing_that_waits_for_one()
    {
        m_stage.Size = new Vector2(1280, 720);
        m_stage.Create("Camera").Add<Camera>().Object.Position = new Vector3(0, 0, -10);
        foreach (var (name, z) in (ValueTuple<string, int>[])[("Far", 5), ("Near", 0)])
            Add<BoxCollider>(name, new Vector3(0, 0, z)).Pressed += hit => m_log.Add(hit.Collider.Object.Name);
        Add<BoxCollider>("Deaf", new Vector3(0, 0, -5));
        Add<SphereCollider>("Aside", new Vector3(2, 0, -3)).Pressed += hit => m_log.Add(hit.Collider.Object.Name);
        Press(640);
        Press(0);
        Assert.Equal(["Near"], m_log);

        void Press(int x) => m_stage.Step(new FrameInput { Pointer = new Vector2(x, 360), Pressed = true, Released = true }, 1 / 60f);
    }

    [Fact]
    public void What_stays_in_touch_is_told_in_each_step()
    {
        var zone = Add<BoxCollider>("Zone", Vector3.Zero);
        zone.Trigger = true;
        zone.Stayed += other => m_log.Add(other.Object.Name);
        var box = Add<BoxCollider>("Box", Vector3.Zero);
        Step();
        Assert.Empty(m_log);
        Step();
        Step();
        box.Object.Position = new Vector3(3, 0, 0);
        Step();
        Assert.Equal(["Box", "Box"], m_log);
    }

    private T Add<T>(string name, Vector3 position) where T : Collider
    {
        var collider = m_stage.Create(name).Add<T>();
        collider.Object.Position = position;
        return collider;
    }

    private T Listen<T>(T collider) where T : Collider
    {
        collider.Entered += other => m_log.Add($"{collider.Object.Name}+{other.Object.Name}");
        collider.Exited += other => m_log.Add($"{collider.Object.Name}-{other.Object.Name}");
        return collider;
    }

    private void Step() => m_stage.Step(0.02f);
}
