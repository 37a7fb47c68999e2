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
        zone.Trigger = false;
        Step();
        Assert.Empty(m_log);
        box.Object.Destroy();
        Step();
        Assert.Equal(["Zone-Box", "Box-Zone"], m_log);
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
