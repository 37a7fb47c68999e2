using System.Numerics;
using System.Runtime.CompilerServices;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>
/// The meshes of one view: gathers what shows, puts it in order, and draws it. Solid surfaces go roughly from near to far,
/// so that little is painted over, and within that by what the card must change; see-through ones go from far to near.
/// </summary>
internal sealed class MeshQueue(GraphicsDevice device, DeviceAssets assets, SurfaceShader shader)
{
    private static readonly SamplerState s_ending = new()
    {
        Filter = TextureFilter.Linear, AddressU = TextureAddressMode.Border, AddressV = TextureAddressMode.Border, BorderColor = Microsoft.Xna.Framework.Color.Transparent,
    };

    private readonly record struct Entry(MeshRenderer Renderer, Mesh Mesh, Material Material, int FirstIndex, int IndexCount);

    /// <summary>Entries with the numbers that put them in order.</summary>
    private sealed class Run
    {
        private ulong[] m_keys = new ulong[256];
        private Entry[] m_entries = new Entry[256];
        private int m_count;

        public ReadOnlySpan<Entry> Entries => m_entries.AsSpan(0, m_count);

        public void Clear()
        {
            m_entries.AsSpan(0, m_count).Clear();
            m_count = 0;
        }

        public void Add(ulong key, Entry entry)
        {
            if (m_count == m_keys.Length)
            {
                Array.Resize(ref m_keys, m_count * 2);
                Array.Resize(ref m_entries, m_count * 2);
            }
            m_keys[m_count] = key;
            m_entries[m_count++] = entry;
        }

        public void Sort() => m_keys.AsSpan(0, m_count).Sort(m_entries.AsSpan(0, m_count));
    }

    /// <summary>
    /// If the pixels of the ball around a mesh, shared among its triangles, leave fewer for each, its coarse form looks
    /// the same.
    /// </summary>
    private const float SmallTriangle = 40;

    private readonly Run m_solid = new();
    private readonly Run m_seeThrough = new();
    private readonly Matrix4x4[] m_bones = new Matrix4x4[SurfaceShader.MostBones];

    /// <param name="renderers">What there is.</param>
    /// <param name="layers">Which layers show.</param>
    /// <param name="eye">Where the viewer is.</param>
    /// <param name="forward">Where the viewer looks.</param>
    /// <param name="frustum">What the viewer sees.</param>
    /// <param name="pixels">How many a metre takes up at a distance of one metre.</param>
    public void Gather(List<MeshRenderer> renderers, uint layers, Vector3 eye, Vector3 forward, in Frustum frustum, float pixels)
    {
        m_solid.Clear();
        m_seeThrough.Clear();
        foreach (var renderer in renderers)
        {
            if (!renderer.Running || renderer.Mesh is not { } mesh || (layers & 1u << renderer.Object.Layer) == 0)
                continue;
            var bounds = BoundsOf(renderer, mesh);
            if (!frustum.MaySee(bounds))
                continue;
            var distance = Vector3.Dot(bounds.Center - eye, forward);
            var end = distance + bounds.Size.Length() / 2;
            if (mesh.Coarse != null && IsSmall(renderer, mesh, distance, pixels))
                mesh = mesh.Coarse;
            for (var slot = 0; slot < Math.Max(mesh.Parts.Count, renderer.Materials.Count); slot++)
            {
                var whole = slot >= mesh.Parts.Count;
                Add(renderer, mesh, slot, distance, end, whole ? 0 : mesh.Parts[slot].FirstIndex, whole ? mesh.Indices.Length : mesh.Parts[slot].IndexCount);
            }
        }
        m_solid.Sort();
        m_seeThrough.Sort();
    }

    /// <summary>What is bent has bounds with much room in them, so the mesh's own size counts.</summary>
    private static bool IsSmall(MeshRenderer renderer, Mesh mesh, float distance, float pixels)
    {
        var radius = mesh.Bounds.Size.Length() / 2 * renderer.Object.Scale.Y;
        var shown = radius / distance * pixels;
        return distance > radius && MathF.PI * shown * shown < mesh.Indices.Length / 3 * SmallTriangle;
    }

    private void Add(MeshRenderer renderer, Mesh mesh, int slot, float distance, float end, int firstIndex, int indexCount)
    {
        var material = renderer.MaterialOf(slot);
        var entry = new Entry(renderer, mesh, material, firstIndex, indexCount);
        var order = (ulong)(ushort)(material.Order + 0x8000) << 48;
        if (material.IsSolid())
        {
            // What lies over a whole surface comes after it; then by where it ends, program, material and mesh.
            var layer = (ulong)Math.Clamp(slot - mesh.Parts.Count + 1, 0, 15) << 44;
            var depth = (ulong)Math.Clamp(MathF.Log2(Math.Max(1, end)) * 4, 0, 63) << 38;
            var program = (ulong)((mesh.Bones.Count > 0 ? 2 : 0) + (material.IsLit() ? 1 : 0)) << 36;
            m_solid.Add(order | layer | depth | program | ((ulong)RuntimeHelpers.GetHashCode(material) & 0x3FFFF) << 18 | ((ulong)RuntimeHelpers.GetHashCode(mesh) & 0x3FFFF), entry);
        }
        else
        {
            // Millimetres, the farthest first; layers of one surface in their order.
            var nearness = (ulong)Math.Clamp((100_000f - distance) * 1000, 0, uint.MaxValue) << 8;
            m_seeThrough.Add(order | nearness | (byte)slot, entry);
        }
    }

    /// <summary>A bent mesh goes where its first bone is, and may reach out.</summary>
    private static Bounds BoundsOf(MeshRenderer renderer, Mesh mesh)
    {
        if (mesh.Bones.Count == 0 || renderer.BoneObjects[0] is not { } root)
            return renderer.WorldBounds;
        var reach = new Vector3(mesh.Bounds.Size.Length() / 2);
        return new Bounds(mesh.Bounds.Min - reach, mesh.Bounds.Max + reach).Transform(mesh.InverseRest[0] * root.World);
    }

    public void DrawSolid(RasterizerStates edges)
    {
        device.BlendState = BlendState.Opaque;
        device.DepthStencilState = DepthStencilState.Default;
        foreach (ref readonly var entry in m_solid.Entries)
            Draw(entry, entry.Material.IsLit() ? Pass.Lit : Pass.Unlit, edges);
    }

    public void DrawOutlines(RasterizerStates edges)
    {
        foreach (ref readonly var entry in m_solid.Entries)
            if (entry.Material.Outline > 0)
                Draw(entry, Pass.Outline, edges);
    }

    public void DrawSeeThrough(RasterizerStates edges)
    {
        // Colours have their alpha multiplied in. What glows leaves no alpha, and so is added.
        device.BlendState = BlendState.AlphaBlend;
        device.DepthStencilState = DepthStencilState.DepthRead;
        foreach (ref readonly var entry in m_seeThrough.Entries)
            Draw(entry, entry.Material.IsLit() ? Pass.Lit : Pass.Unlit, edges);
    }

    private void Draw(in Entry entry, Pass pass, RasterizerStates edges)
    {
        var mesh = entry.Mesh;
        if (entry.IndexCount == 0 || assets.Find(mesh) is not { } buffers)
            return;
        var world = entry.Renderer.Object.World;
        var bones = m_bones.AsSpan(0, Math.Min(mesh.Bones.Count, m_bones.Length));
        if (mesh.Bones.Count <= m_bones.Length)
            entry.Renderer.FillBones(bones);
        else
            bones = [];
        var mirrored = (bones.Length > 0 ? bones[0] : world).GetDeterminant() < 0;
        device.RasterizerState = pass == Pass.Outline ? edges.Culling(!mirrored) : entry.Material.TwoSided ? edges.Both : edges.Culling(mirrored);
        // Not the anisotropic filter: where the processor draws, it never ends at some edges.
        device.SamplerStates[0] = entry.Material.EndsAtEdge ? s_ending : entry.Material.Wrap ? SamplerState.LinearWrap : SamplerState.LinearClamp;
        shader.SetMaterial(entry.Material);
        shader.Apply(pass, world, bones);
        device.SetVertexBuffer(buffers.Vertices);
        device.Indices = buffers.Indices;
        device.DrawIndexedPrimitives(PrimitiveType.TriangleList, 0, entry.FirstIndex, entry.IndexCount / 3);
    }
}
