using System.Runtime.CompilerServices;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>A mesh in the memory of the graphics card.</summary>
internal sealed record DeviceMesh(VertexBuffer Vertices, IndexBuffer Indices);

/// <summary>
/// Brings textures and meshes to the graphics card when they are first drawn. What nobody in the game holds any more
/// is let go there as well.
/// </summary>
internal sealed class DeviceAssets
{
    private sealed class Uploaded(Texture2D texture, int version)
    {
        public Texture2D Texture { get; set; } = texture;
        public int Version { get; set; } = version;
    }

    private static readonly VertexDeclaration s_corner = new(
        44,
        new VertexElement(0, VertexElementFormat.Vector3, VertexElementUsage.Position, 0),
        new VertexElement(12, VertexElementFormat.Vector3, VertexElementUsage.Normal, 0),
        new VertexElement(24, VertexElementFormat.Color, VertexElementUsage.Color, 0),
        new VertexElement(28, VertexElementFormat.Vector2, VertexElementUsage.TextureCoordinate, 0),
        new VertexElement(36, VertexElementFormat.Byte4, VertexElementUsage.BlendIndices, 0),
        new VertexElement(40, VertexElementFormat.Color, VertexElementUsage.Color, 1));

    private readonly GraphicsDevice m_device;
    private readonly ConditionalWeakTable<Texture, Uploaded> m_textures = [];
    private readonly ConditionalWeakTable<Mesh, DeviceMesh> m_meshes = [];
    private readonly ConditionalWeakTable<ShadowPicture, Texture2D> m_shadows = [];

    public DeviceAssets(GraphicsDevice device)
    {
        m_device = device;
        White = new Texture2D(device, 1, 1);
        White.SetData([uint.MaxValue]);
    }

    /// <summary>How many bytes of pictures the card ever got.</summary>
    public long UploadedBytes { get; private set; }

    /// <summary>Stands in for no texture.</summary>
    public Texture2D White { get; }

    public Texture2D Find(Texture? texture)
    {
        if (texture == null)
            return White;
        if (!m_textures.TryGetValue(texture, out var uploaded))
            m_textures.Add(texture, uploaded = new Uploaded(Create(texture), -1));
        if (uploaded.Version == texture.Version)
            return uploaded.Texture;
        if (uploaded.Texture.Width != texture.Width || uploaded.Texture.Height != texture.Height || uploaded.Texture.LevelCount > texture.Levels.Count)
        {
            uploaded.Texture.Dispose();
            uploaded.Texture = Create(texture);
        }
        for (var level = 0; level < uploaded.Texture.LevelCount; level++)
        {
            uploaded.Texture.SetData(level, null, texture.Levels[level].Pixels, 0, texture.Levels[level].Pixels.Length);
            UploadedBytes += texture.Levels[level].Pixels.Length;
        }
        uploaded.Version = texture.Version;
        texture.Forget();
        return uploaded.Texture;
    }

    /// <summary>The shadow, with smaller copies for what is far away.</summary>
    public Texture2D Find(ShadowPicture shadow)
    {
        if (m_shadows.TryGetValue(shadow, out var known))
            return known;
        var made = new Texture2D(m_device, shadow.Width, shadow.Height, true, SurfaceFormat.Alpha8);
        var (width, height, pixels) = (shadow.Width, shadow.Height, shadow.Pixels);
        for (var level = 0; ; level++)
        {
            made.SetData(level, null, pixels, 0, width * height);
            if (level == made.LevelCount - 1)
                break;
            (width, height, pixels) = (Math.Max(1, width / 2), Math.Max(1, height / 2), Halve(pixels, width, height));
        }
        shadow.Forget();
        m_shadows.Add(shadow, made);
        return made;
    }

    private static byte[] Halve(byte[] pixels, int width, int height)
    {
        var (right, below) = (width > 1 ? 1 : 0, height > 1 ? width : 0);
        var half = new byte[Math.Max(1, width / 2) * Math.Max(1, height / 2)];
        for (int i = 0, y = 0; y < Math.Max(1, height / 2); y++)
            for (var x = 0; x < Math.Max(1, width / 2); x++)
            {
                var from = y * 2 * width + x * 2;
                half[i++] = (byte)((pixels[from] + pixels[from + right] + pixels[from + below] + pixels[from + right + below] + 2) / 4);
            }
        return half;
    }

    /// <summary>The mesh on the card; null for one without triangles.</summary>
    public DeviceMesh? Find(Mesh mesh)
    {
        if (mesh.Indices.Length == 0)
            return null;
        if (m_meshes.TryGetValue(mesh, out var known))
            return known;
        var vertices = new VertexBuffer(m_device, s_corner, mesh.Vertices.Length, BufferUsage.WriteOnly);
        vertices.SetData(mesh.Vertices);
        var indices = new IndexBuffer(m_device, IndexElementSize.ThirtyTwoBits, mesh.Indices.Length, BufferUsage.WriteOnly);
        indices.SetData(mesh.Indices);
        var made = new DeviceMesh(vertices, indices);
        m_meshes.Add(mesh, made);
        return made;
    }

    private Texture2D Create(Texture texture)
    {
        // The card wants all smaller copies down to one pixel, or none.
        var all = 1 + (int)Math.Log2(Math.Max(texture.Width, texture.Height));
        return new Texture2D(m_device, texture.Width, texture.Height, texture.Levels.Count >= all, SurfaceFormat.Color);
    }
}
