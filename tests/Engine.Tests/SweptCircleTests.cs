using System.Numerics;

namespace Nuvra.Engine.Tests;

public class SweptCircleTests
{
    private readonly Stage m_stage = new();

    /// <summary>A circle of radius 1 flies 10 far; expected are the way it comes, -1 if it meets nothing, and the normal.</summary>
    [Theory]
    [InlineData("ball", -5, 0, 1, 0, 3, -1, 0)]
    [InlineData("ball", -5, 1.2f, 1, 0, 3.4f, -0.8f, 0.6f)]
    [InlineData("ball", -5, 2.1f, 1, 0, -1, 0, 0)]
    [InlineData("ball", -12, 0, 1, 0, 10, -1, 0)]
    [InlineData("ball", -12.1f, 0, 1, 0, -1, 0, 0)] // out of reach
    [InlineData("ball", -5, 0, -1, 0, -1, 0, 0)] // the other way
    [InlineData("ball", -1.5f, 0, 1, 0, 0, -1, 0)] // flies deeper into what it touches
    [InlineData("ball", -1.5f, 0, -1, 0, -1, 0, 0)] // leaves it
    [InlineData("box", -8, 0, 1, 0, 5, -1, 0)]
    [InlineData("box", 1.5f, 6, 0, -1, 4, 0, 1)]
    [InlineData("box", -8, 1.6f, 1, 0, 5.2f, -0.8f, 0.6f)] // its corner
    [InlineData("box", -8, 2.1f, 1, 0, -1, 0, 0)]
    [InlineData("box", 0, 1.9f, 1, 0, -1, 0, 0)] // slides along it
    [InlineData("box", 0, 1.9f, 0.6f, -0.8f, 0, 0, 1)]
    [InlineData("box", 0.5f, 0, 0, 1, -1, 0, 0)] // was put into it
    [InlineData("turned box", -8, 0, 1, 0, 6, -1, 0)]
    [InlineData("turned box", 0, 8, 0, -1, 5, 0, 1)]
    [InlineData("pill", -8, 1, 1, 0, 6, -1, 0)]
    [InlineData("pill", 0, 8, 0, -1, 4, 0, 1)]
    [InlineData("triangle", -8, -1, 1, 0, 5, -1, 0)]
    [InlineData("triangle", 0, 8, 0, -1, 6.5858f, 0.7071f, 0.7071f)] // its slope
    [InlineData("triangle", 1.6f, 1.6f, 0.7071f, 0.7071f, -1, 0, 0)]
    [InlineData("large triangle", -8, -1, 1, 0, 3, -1, 0)]
    [InlineData("mirrored triangle", 0, 8, 0, -1, 6.5858f, -0.7071f, 0.7071f)]
    public void It_stops_where_it_meets_a_shape(string shape, float x, float y, float right, float up, float distance, float normalX, float normalY)
    {
        Collider collider = shape switch
        {
            "ball" => Add<SphereCollider>(ball => ball.Radius = 1),
            "pill" => Add<CapsuleCollider>(pill => (pill.Radius, pill.Height) = (1, 6)),
            "triangle" or "large triangle" or "mirrored triangle" => Add<OutlineCollider>(static outline => outline.Points = [new(-2, -2), new(2, -2), new(-2, 2)]),
            _ => Add<BoxCollider>(box => box.Size = new Vector3(4, 2, 1)),
        };
        // Measured once before: what swells pushes its outline with it.
        _ = collider.Bounds;
        if (shape == "large triangle")
            collider.Object.LocalScale = new Vector3(2, 2, 1);
        if (shape == "mirrored triangle")
            collider.Object.LocalScale = new Vector3(-1, 1, 1);
        if (shape == "turned box")
            collider.Object.Euler = new Vector3(0, 0, 90);
        var way = new SweptCircle(new Vector2(x, y), new Vector2(right, up), 10, 1);
        Assert.Equal(distance >= 0, way.Meets(collider, out var hit));
        if (distance < 0)
            return;
        Assert.Equal(distance, hit.Distance, 0.001f);
        Assert.Equal(0, Vector3.Distance(new Vector3(normalX, normalY, 0), hit.Normal), 0.001f);
        Assert.Equal(0, Vector3.Distance(new Vector3(way.At(hit.Distance), 0) - hit.Normal, hit.Point), 0.001f);
    }

    [Fact]
    public void It_meets_the_nearest_solid_thing_of_its_layers()
    {
        var own = Add<SphereCollider>(_ => { });
        var area = Add<BoxCollider>(box => (box.Trigger, box.Object.Position) = (true, new Vector3(2, 0, 0)));
        var far = Add<BoxCollider>(box => box.Object.Position = new Vector3(9, 0, 3));
        var near = Add<SphereCollider>(ball => (ball.Object.Position, ball.Object.Layer) = (new Vector3(6, 0, 0), Layers.Avatar));
        var way = new SweptCircle(new Vector2(-0.1f, 0), Vector2.UnitX, 20, 0.5f);
        Assert.True(way.Meets(m_stage, out var hit, own: own));
        Assert.Equal(near, hit.Collider);
        Assert.True(way.Meets(m_stage, out hit, Layers.Mask(Layers.Default), own));
        Assert.Equal(far, hit.Collider);
        area.Trigger = false;
        Assert.True(way.Meets(m_stage, out hit, own: own));
        Assert.Equal(area, hit.Collider);
    }

    [Fact]
    public void In_a_closed_room_a_ball_bounces_for_ever()
    {
        foreach (var (x, y) in new[] { (6, 0), (-6, 0), (0, 6), (0, -6) })
            Add<BoxCollider>(wall => (wall.Object.Position, wall.Size) = (new Vector3(x, y, 0), x == 0 ? new Vector3(14, 2, 1) : new Vector3(2, 14, 1)));
        var way = new SweptCircle(new Vector2(0.3f, 1), Vector2.Normalize(new Vector2(3, 1.7f)), 100, 0.5f);
        for (var bounce = 0; bounce < 1000; bounce++)
        {
            Assert.True(way.Meets(m_stage, out var hit));
            var normal = new Vector2(hit.Normal.X, hit.Normal.Y);
            way = way with { From = way.At(hit.Distance), Direction = Vector2.Normalize(Vector2.Reflect(way.Direction, normal)) };
            Assert.InRange(Math.Max(Math.Abs(way.From.X), Math.Abs(way.From.Y)), 4.49f, 4.51f);
        }
    }

    private T Add<T>(Action<T> shape) where T : Collider
    {
        var collider = m_stage.Create("Thing").Add<T>();
        shape(collider);
        return collider;
    }
}
