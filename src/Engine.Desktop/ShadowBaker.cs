using System.Numerics;
using System.Runtime.CompilerServices;
using Microsoft.Xna.Framework.Graphics;

namespace Nuvra.Engine.Desktop;

/// <summary>
/// Works out what <see cref="GroundShadow"/> shows: everything that stands is flattened onto the ground along many
/// directions, and the average is the shadow.
/// </summary>
internal sealed class ShadowBaker(GraphicsDevice device, DeviceAssets assets, SurfaceShader shader, FlatDrawing flat)
{
    /// <summary>Directions around the key light, and from all over the sky, with the strength of all of them together.</summary>
    private const int KeyCount = 24;
    private const float KeyStrength = 0.62f;
    private const float KeyBlur = 0.16f;
    private const int SkyCount = 40;
    private const float SkyStrength = 0.55f;

    private static readonly BlendState s_add = new()
    {
        ColorSourceBlend = Blend.One, ColorDestinationBlend = Blend.One, AlphaSourceBlend = Blend.One, AlphaDestinationBlend = Blend.One,
    };

    // Each direction lies nearer than the one before, so that a point counts once for it, however many triangles cover it.
    private static readonly DepthStencilState s_once = new() { DepthBufferFunction = CompareFunction.Less };

    private readonly ConditionalWeakTable<GroundShadow, Texture2D> m_baked = [];

    /// <summary>The shadow, once it is worked out.</summary>
    public Texture2D? Find(GroundShadow shadow) => m_baked.TryGetValue(shadow, out var texture) ? texture : null;

    public void Bake(GroundShadow shadow, List<MeshRenderer> meshes, Lighting light)
    {
        var size = Math.Clamp(shadow.Size, 16, 4096);
        var ground = shadow.Object.Position + new Vector3(0, shadow.Height, 0);
        using var sum = new RenderTarget2D(device, size, size, false, SurfaceFormat.HalfVector4, DepthFormat.Depth24);
        device.SetRenderTarget(sum);
        device.Clear(ClearOptions.Target | ClearOptions.DepthBuffer, Microsoft.Xna.Framework.Color.Transparent, 1, 0);
        device.BlendState = s_add;
        device.DepthStencilState = s_once;
        device.RasterizerState = RasterizerState.CullNone;
        var random = new RandomSource(3);
        for (var i = 0; i < KeyCount + SkyCount; i++)
        {
            Vector3 direction;
            if (i < KeyCount)
                direction = Vector3.Normalize(light.KeyDirection) + new Vector3(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f)) * KeyBlur;
            else
            {
                // A sunflower's pattern spreads them evenly.
                var (sin, cos) = MathF.SinCos(MathF.Tau * 0.618f * (i - KeyCount));
                var radius = MathF.Sqrt((i - KeyCount + 0.5f) / SkyCount) * 0.92f;
                direction = new Vector3(radius * cos, -MathF.Sqrt(1 - radius * radius), radius * sin);
            }
            if (direction.Y > -0.05f)
                continue;
            shader.SetView(Vector3.Zero, Flatten(direction, ground, shadow.Area / 2, 1 - (i + 1f) / (KeyCount + SkyCount + 1)));
            shader.SetCover(new Vector4(i < KeyCount ? KeyStrength / KeyCount : SkyStrength / SkyCount));
            foreach (var mesh in meshes)
                Draw(mesh, ground, shadow.Area);
        }
        m_baked.AddOrUpdate(shadow, Finish(sum, size));
        device.SetRenderTarget(null);
    }

    /// <summary>From the world to the shadow's picture, seen from above with -z at its top.</summary>
    private static Matrix4x4 Flatten(Vector3 direction, Vector3 ground, Vector2 half, float depth)
    {
        var x = direction.X / direction.Y;
        var z = direction.Z / direction.Y;
        return new Matrix4x4(
            1 / half.X, 0, 0, 0,
            -x / half.X, z / half.Y, 0, 0,
            0, -1 / half.Y, 0, 0,
            (ground.Y * x - ground.X) / half.X, (ground.Z - ground.Y * z) / half.Y, depth, 1);
    }

    private void Draw(MeshRenderer renderer, Vector3 ground, Vector2 area)
    {
        // Whatever has bones moves about.
        if (!renderer.Running || renderer.Mesh is not { Bones.Count: 0 } whole)
            return;
        var mesh = whole.Coarse ?? whole;
        if (assets.Find(mesh) is not { } buffers)
            return;
        var bounds = renderer.WorldBounds;
        var reach = bounds.Size / 2 + new Vector3((bounds.Max.Y - ground.Y) * 2);
        var away = Vector3.Abs(bounds.Center - ground) - reach;
        if (bounds.Max.Y <= ground.Y || away.X > area.X / 2 || away.Z > area.Y / 2)
            return;
        shader.Apply(Pass.Cover, renderer.Object.World, []);
        device.SetVertexBuffer(buffers.Vertices);
        device.Indices = buffers.Indices;
        for (var i = 0; i < mesh.Parts.Count; i++)
            if (MeshQueue.MaterialOf(renderer, i) is { CastsShadow: true } material && material.IsSolid() && mesh.Parts[i].IndexCount > 0)
                device.DrawIndexedPrimitives(PrimitiveType.TriangleList, 0, mesh.Parts[i].FirstIndex, mesh.Parts[i].IndexCount / 3);
    }

    /// <summary>A smaller format, with smaller copies for what is far away.</summary>
    private RenderTarget2D Finish(Texture2D sum, int size)
    {
        var result = new RenderTarget2D(device, size, size, true, SurfaceFormat.Color, DepthFormat.None);
        device.SetRenderTarget(result);
        device.BlendState = BlendState.Opaque;
        device.DepthStencilState = DepthStencilState.None;
        flat.SetView(Matrix4x4.Identity);
        flat.DrawQuad(sum, [new(-1, 1, 0), new(1, 1, 0), new(1, -1, 0), new(-1, -1, 0)], uint.MaxValue);
        return result;
    }
}
