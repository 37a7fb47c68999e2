using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>A surface while a model is being built: corners, and triangles between them whose order does not matter yet.</summary>
internal sealed class Shape
{
    public List<Vector3> Points { get; } = [];
    public List<Vector3> Normals { get; } = [];
    public List<Vector2> Uvs { get; } = [];
    public List<int> Triangles { get; } = [];

    /// <summary>Colours of the corners where a shape brings its own; otherwise it runs from its top to its bottom colour.</summary>
    public List<Color>? Colors { get; set; }

    /// <summary>How much of its colour each corner keeps, where folds or strands shall be seen from afar.</summary>
    public List<float>? Shades { get; set; }

    public void Add(Vector3 point, Vector3 normal, Vector2 uv)
    {
        Points.Add(point);
        Normals.Add(normal);
        Uvs.Add(uv);
    }

    /// <summary>Fills the space between rows of corners that were added one after the other.</summary>
    public void JoinRows(int rows, int rowLength)
    {
        for (var row = 0; row < rows - 1; row++)
            for (var i = 0; i < rowLength - 1; i++)
            {
                var a = row * rowLength + i;
                var b = a + rowLength;
                Triangles.AddRange([a, a + 1, b, b, a + 1, b + 1]);
            }
    }

    /// <summary>
    /// A bent sheet: a point for each u and v from 0 to 1. Its normals point away from its middle, or to the side of
    /// <paramref name="facing"/> for open ones.
    /// </summary>
    public static Shape Sheet(int across, int down, Func<float, float, Vector3> place, Vector3 facing = default)
    {
        const float Near = 2e-3f;
        var shape = new Shape();
        var middle = Vector3.Zero;
        for (var row = 0; row <= down; row++)
            for (var i = 0; i <= across; i++)
            {
                var (u, v) = (i / (float)across, row / (float)down);
                // At a pole all points of a row fall together: the normal is taken a little beside it.
                var beside = Math.Clamp(v, Near * 2, 1 - Near * 2);
                var normal = Vector3.Cross(place(u + Near, beside) - place(u - Near, beside), place(u, beside + Near) - place(u, beside - Near));
                var point = place(u, v);
                shape.Add(point, normal.LengthSquared() < 1e-16f ? Vector3.UnitY : Vector3.Normalize(normal), new Vector2(u, v));
                middle += point;
            }
        middle /= shape.Points.Count;
        var outwards = 0f;
        for (var i = 0; i < shape.Points.Count; i++)
            outwards += Vector3.Dot(shape.Normals[i], facing == default ? shape.Points[i] - middle : facing);
        if (outwards < 0)
            shape.TurnOver();
        shape.JoinRows(down + 1, across + 1);
        return shape;
    }

    /// <summary>Turns the outside in.</summary>
    public void TurnOver()
    {
        for (var i = 0; i < Normals.Count; i++)
            Normals[i] = -Normals[i];
    }

    /// <summary>Moves every point, and turns the normals as the surface around them turns.</summary>
    public void Warp(Func<Vector3, Vector3> move)
    {
        const float Near = 1e-3f;
        for (var i = 0; i < Points.Count; i++)
        {
            var (point, normal) = (Points[i], Normals[i]);
            var along = Vector3.Normalize(Vector3.Cross(normal, MathF.Abs(normal.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX));
            var moved = move(point);
            var turned = Vector3.Cross(move(point + along * Near) - moved, move(point + Vector3.Cross(normal, along) * Near) - moved);
            if (turned.LengthSquared() > 1e-14f)
                Normals[i] = Vector3.Normalize(turned);
            Points[i] = moved;
        }
    }

    /// <summary>Lays a flat picture over the front, which faces +z: its middle and its size in metres.</summary>
    public void ProjectFromFront(Vector2 middle, Vector2 size)
    {
        // Seen from the front, +x is on the left.
        for (var i = 0; i < Points.Count; i++)
            Uvs[i] = new Vector2(0.5f - (Points[i].X - middle.X) / size.X, 0.5f - (Points[i].Y - middle.Y) / size.Y);
    }
}
