using System.Numerics;

namespace Nuvra.Engine.Tests;

public class PoseTests
{
    private readonly Stage m_stage = new();

    [Fact]
    public void Euler_angles_turn_about_z_then_x_then_y()
    {
        Near(new Vector3(0.866f, -0.5f, 0), Vector3.Transform(Vector3.UnitZ, Poses.Euler(30, 90, 0)));
        Near(new Vector3(0, 1, 0), Vector3.Transform(Vector3.UnitX, Poses.Euler(0, 0, 90)));
    }

    [Theory]
    [InlineData(0, 180, 0)]
    [InlineData(30, 90, 0)]
    [InlineData(-45, 270, 10)]
    [InlineData(80, 359, 200)]
    public void Euler_angles_read_back_as_written(float x, float y, float z)
    {
        var thing = m_stage.Create("Thing");
        thing.LocalEuler = new Vector3(x, y, z);
        Near(new Vector3(x, y, z), thing.LocalEuler, 0.01f);
    }

    [Theory]
    [InlineData(90)]
    [InlineData(-90)]
    public void Straight_up_and_down_keep_their_rotation(float x)
    {
        var turned = Poses.Euler(x, 40, 25);
        Assert.True(Poses.Angle(turned, Poses.Euler(Poses.ToEuler(turned))) < 0.5f);
    }

    [Theory]
    [InlineData(0, 0.3f, 400)]
    [InlineData(-20, 0, 0)]
    [InlineData(500, float.NaN, 0.1f)]
    [InlineData(float.NaN, 10, float.NaN)]
    public void A_camera_with_senseless_values_still_sees(float angle, float near, float far)
    {
        var camera = m_stage.Create("Camera").Add<Camera>();
        (camera.Angle, camera.Near, camera.Far) = (angle, near, far);
        Assert.True(float.IsFinite(camera.Projection(1.5f).GetDeterminant()));
        Assert.True(float.IsFinite(camera.RayThrough(new Vector2(10, 10)).Direction.X));
    }

    [Theory]
    [InlineData(-5, 0, 765)]
    [InlineData(5, 180, 515)]
    public void Cameras_look_along_z_with_x_on_the_right(float z, float turn, float expected)
    {
        var camera = m_stage.Create("Camera").Add<Camera>();
        camera.Object.Position = new Vector3(0, 0, z);
        camera.Object.Euler = new Vector3(0, turn, 0);
        var seen = camera.ToScreen(new Vector3(1, 0, 0));
        Assert.Equal(expected, seen.X, 0.5f);
        Assert.Equal(5, seen.Z, 0.001f);
        Near(new Vector3(1, 0, 0), camera.ToWorld(new Vector2(seen.X, seen.Y), seen.Z));
        var ray = camera.RayThrough(new Vector2(seen.X, seen.Y));
        Near(new Vector3(1, 0, 0), ray.At((new Vector3(1, 0, 0) - ray.Origin).Length()), 0.01f);
    }

    [Fact]
    public void World_poses_can_be_written_below_turned_and_scaled_parents()
    {
        var parent = m_stage.Create("Parent");
        parent.SetLocal(new Vector3(1, 2, 3), Poses.Euler(0, 90, 0), new Vector3(2));
        var child = m_stage.Create("Child", parent);
        child.Position = new Vector3(4, 5, 6);
        child.Rotation = Poses.Euler(10, 20, 30);
        Near(new Vector3(4, 5, 6), child.Position);
        Near(new Vector3(10, 20, 30), child.Euler, 0.01f);

        parent.Position += Vector3.UnitX;
        Near(new Vector3(5, 5, 6), child.Position);
        child.SetParent(null);
        Near(new Vector3(5, 5, 6), child.Position);
        Near(new Vector3(2), child.LocalScale);
        child.SetParent(parent, Keep.Nothing);
        Near(parent.Position, child.Position);
    }

    [Fact]
    public void No_rotation_and_no_size_break_nothing()
    {
        var flat = m_stage.Create("Flat");
        flat.LocalRotation = default;
        flat.LocalScale = new Vector3(1, 0, 1);
        Assert.Equal(Quaternion.Identity, flat.LocalRotation);
        var child = m_stage.Create("Child", flat);
        child.Position = new Vector3(1, 1, 1);
        Assert.False(float.IsNaN(child.Position.X));
    }

    private static void Near(Vector3 expected, Vector3 actual, float tolerance = 0.001f) =>
        Assert.True((expected - actual).Length() <= tolerance, $"expected {expected}, got {actual}");
}
