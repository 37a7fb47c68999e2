using System.Numerics;
using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>One corner of a flat picture, as the graphics card reads it: 24 bytes. The colour has its alpha multiplied in.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
public struct DrawVertex
{
    public Vector3 Position;
    public uint Color;
    public Vector2 Uv;
}

/// <summary>A run of triangles with one texture and one clip rectangle, or a place where 3D objects are drawn.</summary>
/// <param name="Clip">Pixels of the window outside which nothing shows; null for no limit.</param>
/// <param name="Model">An object whose meshes are drawn at this point with a fresh depth buffer, instead of triangles.</param>
public readonly record struct DrawBatch(Texture? Texture, int FirstIndex, int IndexCount, Rect? Clip, SceneObject? Model);

/// <summary>
/// Flat pictures in world space in the order of drawing: what the interface and particles hand to the window's side.
/// It is filled anew for every picture and keeps its memory.
/// </summary>
public sealed class DrawList
{
    private static readonly int[] s_quad = [0, 1, 2, 0, 2, 3];

    private DrawVertex[] m_vertices = new DrawVertex[1024];
    private int[] m_indices = new int[1536];
    private readonly List<DrawBatch> m_batches = [];
    private Rect? m_clip;

    public ReadOnlySpan<DrawVertex> Vertices => m_vertices.AsSpan(0, VertexCount);
    public ReadOnlySpan<int> Indices => m_indices.AsSpan(0, IndexCount);
    public int VertexCount { get; private set; }
    public int IndexCount { get; private set; }
    public IReadOnlyList<DrawBatch> Batches => m_batches;

    /// <summary>The memory behind <see cref="Vertices"/>, for devices that take arrays only.</summary>
    public DrawVertex[] VertexMemory => m_vertices;

    /// <summary>The memory behind <see cref="Indices"/>.</summary>
    public int[] IndexMemory => m_indices;

    /// <summary>Limits what is added from now on.</summary>
    public void SetClip(Rect? pixels) => m_clip = pixels;

    public void Clear()
    {
        VertexCount = 0;
        IndexCount = 0;
        m_batches.Clear();
        m_clip = null;
    }

    /// <summary>Adds a rectangle given in an object's own space, with texture positions from 0 to 1, y from the top.</summary>
    public void AddQuad(Texture texture, in Matrix4x4 world, Rect place, Vector2 uvTopLeft, Vector2 uvBottomRight, uint color) => AddQuad(
        texture,
        Vector3.Transform(new Vector3(place.X, place.Top, 0), world),
        Vector3.Transform(new Vector3(place.Right, place.Top, 0), world),
        Vector3.Transform(new Vector3(place.Right, place.Y, 0), world),
        Vector3.Transform(new Vector3(place.X, place.Y, 0), world),
        uvTopLeft, uvBottomRight, color);

    /// <summary>Adds any four-cornered piece: top left, top right, bottom right, bottom left.</summary>
    public void AddQuad(Texture texture, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector2 uvTopLeft, Vector2 uvBottomRight, uint color)
    {
        var vertices = AddTriangles(texture, 4, s_quad);
        vertices[0] = new DrawVertex { Position = a, Color = color, Uv = uvTopLeft };
        vertices[1] = new DrawVertex { Position = b, Color = color, Uv = new Vector2(uvBottomRight.X, uvTopLeft.Y) };
        vertices[2] = new DrawVertex { Position = c, Color = color, Uv = uvBottomRight };
        vertices[3] = new DrawVertex { Position = d, Color = color, Uv = new Vector2(uvTopLeft.X, uvBottomRight.Y) };
    }

    /// <summary>Makes room for corners, which the caller fills in, and the triangles between them.</summary>
    public Span<DrawVertex> AddTriangles(Texture? texture, int vertexCount, ReadOnlySpan<int> indices)
    {
        while (VertexCount + vertexCount > m_vertices.Length)
            Array.Resize(ref m_vertices, m_vertices.Length * 2);
        while (IndexCount + indices.Length > m_indices.Length)
            Array.Resize(ref m_indices, m_indices.Length * 2);
        for (var i = 0; i < indices.Length; i++)
            m_indices[IndexCount + i] = VertexCount + indices[i];
        if (m_batches.Count > 0 && m_batches[^1] is { Model: null } last && last.Texture == texture && last.Clip == m_clip)
            m_batches[^1] = last with { IndexCount = last.IndexCount + indices.Length };
        else
            m_batches.Add(new DrawBatch(texture, IndexCount, indices.Length, m_clip, null));
        IndexCount += indices.Length;
        VertexCount += vertexCount;
        return m_vertices.AsSpan(VertexCount - vertexCount, vertexCount);
    }

    /// <summary>Scales and shifts what was added since a corner.</summary>
    internal void Move(int firstVertex, float scale, Vector3 shift)
    {
        for (var i = firstVertex; i < VertexCount; i++)
            m_vertices[i].Position = m_vertices[i].Position * scale + shift;
    }

    /// <summary>Takes the colour out of what was added since a corner: dark parts turn into the grey of switched-off controls, white stays.</summary>
    internal void TurnGrey(int firstVertex)
    {
        var darkest = new Vector3(0.42f, 0.38f, 0.55f);
        for (var i = firstVertex; i < VertexCount; i++)
        {
            var color = m_vertices[i].Color;
            var alpha = (color >> 24) / 255f;
            var light = ((color & 0xFF) * 0.3f + (color >> 8 & 0xFF) * 0.59f + (color >> 16 & 0xFF) * 0.11f) / 255;
            var grey = darkest * (alpha - light) + new Vector3(light);
            m_vertices[i].Color = new Color(grey.X, grey.Y, grey.Z, alpha).ToBytes();
        }
    }

    /// <summary>Marks the place between flat pictures at which an object's meshes are drawn.</summary>
    public void AddModel(SceneObject model) => m_batches.Add(new DrawBatch(null, 0, 0, m_clip, model));
}
