using System.Numerics;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>Draws flat pictures: widgets, letters, particles.</summary>
internal sealed class FlatDrawing
{
    public static readonly VertexDeclaration Corner = new(
        24,
        new VertexElement(0, VertexElementFormat.Vector3, VertexElementUsage.Position, 0),
        new VertexElement(12, VertexElementFormat.Color, VertexElementUsage.Color, 0),
        new VertexElement(16, VertexElementFormat.Vector2, VertexElementUsage.TextureCoordinate, 0));

    // Interface pictures mostly show at half their size: half a step towards the larger copy keeps them crisp.
    private readonly SamplerState m_crisp = new()
    {
        Filter = TextureFilter.Linear, AddressU = TextureAddressMode.Clamp, AddressV = TextureAddressMode.Clamp, MipMapLevelOfDetailBias = -0.5f,
    };

    private readonly DrawVertex[] m_quad = new DrawVertex[6];
    private readonly GraphicsDevice m_device;
    private readonly EffectPass m_pass;
    private readonly EffectPass m_shadowPass;
    private readonly EffectParameter m_viewProjection;
    private readonly EffectParameter m_surface;
    private DynamicVertexBuffer m_vertices;
    private DynamicIndexBuffer m_indices;

    public FlatDrawing(GraphicsDevice device, byte[] program)
    {
        m_device = device;
        var effect = new Effect(device, program);
        m_pass = effect.Techniques["Flat"].Passes[0];
        m_shadowPass = effect.Techniques["Shadow"].Passes[0];
        m_viewProjection = effect.Parameters["ViewProjection"];
        m_surface = effect.Parameters["Surface"];
        m_vertices = new DynamicVertexBuffer(device, Corner, 4096, BufferUsage.WriteOnly);
        m_indices = new DynamicIndexBuffer(device, IndexElementSize.ThirtyTwoBits, 6144, BufferUsage.WriteOnly);
    }

    public void SetView(in Matrix4x4 viewProjection) => m_viewProjection.SetValue(viewProjection);

    /// <summary>Brings a list's corners to the card.</summary>
    public void Load(DrawList list)
    {
        if (list.VertexCount == 0)
            return;
        if (m_vertices.VertexCount < list.VertexCount)
        {
            m_vertices.Dispose();
            m_vertices = new DynamicVertexBuffer(m_device, Corner, list.VertexMemory.Length, BufferUsage.WriteOnly);
        }
        if (m_indices.IndexCount < list.IndexCount)
        {
            m_indices.Dispose();
            m_indices = new DynamicIndexBuffer(m_device, IndexElementSize.ThirtyTwoBits, list.IndexMemory.Length, BufferUsage.WriteOnly);
        }
        m_vertices.SetData(list.VertexMemory, 0, list.VertexCount, SetDataOptions.Discard);
        m_indices.SetData(list.IndexMemory, 0, list.IndexCount, SetDataOptions.Discard);
    }

    /// <summary>Draws a run of the loaded triangles.</summary>
    public void Draw(Texture2D texture, int firstIndex, int indexCount)
    {
        m_device.SetVertexBuffer(m_vertices);
        m_device.Indices = m_indices;
        Apply(m_pass, texture);
        m_device.DrawIndexedPrimitives(PrimitiveType.TriangleList, 0, firstIndex, indexCount / 3);
    }

    /// <summary>Draws a shadow on a rectangle: top left, top right, bottom right, bottom left.</summary>
    public void DrawShadow(Texture2D shadow, ReadOnlySpan<Vector3> corners, uint color) => DrawQuad(m_shadowPass, shadow, corners, color);

    /// <summary>Covers the part of the window that is being drawn, and nothing beside it, with a colour.</summary>
    public void Fill(Texture2D white, uint color)
    {
        SetView(Matrix4x4.Identity);
        DrawQuad(m_pass, white, [new(-1, 1, 0), new(1, 1, 0), new(1, -1, 0), new(-1, -1, 0)], color);
    }

    private void DrawQuad(EffectPass pass, Texture2D texture, ReadOnlySpan<Vector3> corners, uint color)
    {
        ReadOnlySpan<int> order = [0, 1, 2, 0, 2, 3];
        for (var i = 0; i < order.Length; i++)
            m_quad[i] = new DrawVertex { Position = corners[order[i]], Color = color, Uv = new Vector2(order[i] is 1 or 2 ? 1 : 0, order[i] >= 2 ? 1 : 0) };
        Apply(pass, texture);
        m_device.DrawUserPrimitives(PrimitiveType.TriangleList, m_quad, 0, 2, Corner);
    }

    private void Apply(EffectPass pass, Texture2D texture)
    {
        m_surface.SetValue(texture);
        m_device.SamplerStates[0] = m_crisp;
        pass.Apply();
    }
}
