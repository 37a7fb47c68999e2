using System.Numerics;
using Microsoft.Xna.Framework.Graphics;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Nuvra.Engine.Desktop;

/// <summary>Draws what the cameras of a stage see, into the window or into pictures.</summary>
internal sealed class Renderer : IOffscreenRenderer
{
    /// <summary>Points of a pixel at which edges are looked at.</summary>
    public const int Samples = 4;

    /// <summary>Metres by which a shadow floats above its ground, lest the two flicker.</summary>
    private const float ShadowLift = 0.004f;

    /// <summary>Bytes of pictures that come to the card only when a new screen shows. A new letter brings half as many.</summary>
    private const int MuchUploaded = 8 << 20;

    /// <summary>Bytes that are worth being given back. The runtime does so only when asked to.</summary>
    private const int MuchGrown = 48 << 20;

    private static readonly Lighting s_slotLight = new();

    /// <summary>Light is described for a camera that looks against the z axis.</summary>
    private static readonly Quaternion s_sceneView = Poses.Euler(0, 180, 0);

    private readonly Stage m_stage;
    private readonly GraphicsDevice m_device;
    private readonly DeviceAssets m_assets;
    private readonly SurfaceShader m_surface;
    private readonly FlatDrawing m_flat;
    private readonly PostProcessing m_postProcessing;
    private readonly MeshQueue m_queue;
    private readonly SceneMeshes m_meshes;
    private readonly DrawList m_list = new();
    private readonly RasterizerStates m_edges = new(clipped: false);
    private readonly RasterizerStates m_clippedEdges = new(clipped: true);

    /// <summary>What the cameras with an effect see in this frame, before it goes through that.</summary>
    private readonly List<(Camera Camera, RenderTarget2D Picture)> m_lenses = [];

    /// <summary>Pixels of the window or picture that is being drawn.</summary>
    private Vector2 m_target;

    public Renderer(Stage stage, GraphicsDevice device)
    {
        m_stage = stage;
        m_device = device;
        m_assets = new DeviceAssets(device);
        m_surface = new SurfaceShader(device, m_assets, Program("surface"));
        m_flat = new FlatDrawing(device, Program("flat"));
        m_postProcessing = new PostProcessing(device, Program("looks"));
        m_queue = new MeshQueue(device, m_assets, m_surface);
        m_meshes = new SceneMeshes(stage);

        byte[] Program(string name) => stage.Assets.BuiltIn<Shader>($"shaders/{name}")?.Program
            ?? throw new InvalidOperationException($"The built-in package has no shader '{name}'; load it before the window opens");
    }

    /// <summary>Draws the window.</summary>
    public void Draw()
    {
        var uploaded = m_assets.UploadedBytes;
        BakeShadows();
        DrawLenses();
        m_device.SetRenderTarget(null);
        DrawAll();
        // Everything changes in this picture, and it took long anyway: nobody sees that the game stands still.
        if (m_assets.UploadedBytes - uploaded > MuchUploaded && m_stage.Assets.Growth > MuchGrown)
            m_stage.Assets.ReleaseUnused(tidy: true);
    }

    /// <summary>Draws what the window would show into a picture.</summary>
    public Picture TakeScreenshot()
    {
        BakeShadows();
        DrawLenses();
        return Capture((int)m_stage.Size.X, (int)m_stage.Size.Y, DrawAll);
    }

    public Picture Render(Camera camera, int width, int height, bool transparent = true)
    {
        BakeShadows();
        if (camera.Effect is not { } effect)
            return Capture(width, height, () => DrawAlone(camera, width, height, transparent));
        using var lens = MakeTarget(width, height);
        m_device.SetRenderTarget(lens);
        DrawAlone(camera, width, height, transparent);
        return Capture(width, height, () => PostProcess(lens, effect));
    }

    private void DrawAlone(Camera camera, int width, int height, bool transparent)
    {
        m_target = new Vector2(width, height);
        m_device.Clear(ToDevice(transparent ? Color.Clear : camera.Background));
        Draw(camera, new Rect(0, 0, width, height), m_target, cutOut: transparent);
    }

    private RenderTarget2D MakeTarget(int width, int height) =>
        new(m_device, width, height, false, SurfaceFormat.Color, DepthFormat.Depth24, Samples, RenderTargetUsage.PreserveContents);

    /// <summary>This must be done before anything goes into the window, which forgets its picture when another one is begun.</summary>
    private void DrawLenses()
    {
        var used = 0;
        var cameras = m_stage.Cameras.InOrder;
        for (var i = 0; i < cameras.Count; i++)
        {
            var (camera, place) = (cameras[i], cameras[i].PixelRect);
            if (camera.Effect == null || place.Width < 1 || place.Height < 1)
                continue;
            var (width, height) = ((int)MathF.Round(place.Width), (int)MathF.Round(place.Height));
            if (used == m_lenses.Count)
                m_lenses.Add((camera, MakeTarget(width, height)));
            var lens = m_lenses[used].Picture;
            if ((lens.Width, lens.Height) != (width, height))
            {
                lens.Dispose();
                lens = MakeTarget(width, height);
            }
            m_lenses[used++] = (camera, lens);
            m_device.SetRenderTarget(lens);
            DrawAlone(camera, width, height, transparent: false);
        }
        for (; m_lenses.Count > used; m_lenses.RemoveAt(used))
            m_lenses[used].Picture.Dispose();
    }

    private RenderTarget2D? LensOf(Camera camera)
    {
        foreach (var (owner, picture) in m_lenses)
            if (owner == camera)
                return picture;
        return null;
    }

    private void PostProcess(Texture2D lens, CameraEffect effect)
    {
        m_device.BlendState = BlendState.Opaque;
        m_device.DepthStencilState = DepthStencilState.None;
        m_device.RasterizerState = m_edges.Both;
        m_postProcessing.Draw(lens, effect.Look);
    }

    private Picture Capture(int width, int height, Action draw)
    {
        using var target = MakeTarget(width, height);
        m_device.SetRenderTarget(target);
        draw();
        m_device.SetRenderTarget(null);
        var picture = new Picture(width, height);
        target.GetData(picture.Pixels);
        return picture;
    }

    private void DrawAll()
    {
        m_target = m_stage.Size;
        m_device.Clear(Microsoft.Xna.Framework.Color.Black);
        // By number: drawing asks for this very list again.
        var cameras = m_stage.Cameras.InOrder;
        for (var i = 0; i < cameras.Count; i++)
        {
            var camera = cameras[i];
            var place = camera.PixelRect.Intersect(new Rect(0, 0, m_target.X, m_target.Y));
            if (place.Width < 1 || place.Height < 1 || m_stage.Interface.Hides(camera))
                continue;
            m_device.Viewport = new Viewport(ToDevice(place));
            if (camera.Effect is { } effect && LensOf(camera) is { } seen)
            {
                PostProcess(seen, effect);
                continue;
            }
            m_device.Clear(ClearOptions.DepthBuffer, Microsoft.Xna.Framework.Color.Black, 1, 0);
            if (camera.Clear == Clear.Color)
                Fill(camera.Background);
            Draw(camera, place, null, cutOut: false);
        }
    }

    /// <summary>The device itself would wipe out the whole window.</summary>
    private void Fill(Color color)
    {
        m_device.BlendState = BlendState.Opaque;
        m_device.DepthStencilState = DepthStencilState.None;
        m_device.RasterizerState = m_edges.Both;
        m_flat.Fill(m_assets.White, color.ToPremultipliedBytes());
    }

    /// <param name="camera">Who looks.</param>
    /// <param name="place">The pixels that it fills.</param>
    /// <param name="picture">Size of the picture, if it is not the window.</param>
    /// <param name="cutOut">Things are drawn for themselves, not as a part of their scene.</param>
    private void Draw(Camera camera, Rect place, Vector2? picture, bool cutOut)
    {
        var viewProjection = camera.View * camera.Projection(place.Width / place.Height);
        var eye = camera.Object.Position;
        m_surface.SetView(eye, viewProjection);
        var pixels = camera.Orthographic ? float.MaxValue : place.Height / 2 / MathF.Tan(camera.Angle * Poses.DegreesToRadians / 2);
        m_surface.SetLight(m_stage.Lighting, cutOut ? FromFront(camera) : Quaternion.Identity, fog: !cutOut);
        m_queue.Gather(m_meshes.InScene, camera.LayerMask, eye, camera.Object.Forward, new Frustum(viewProjection), pixels);
        m_queue.DrawSolid(m_edges);
        m_flat.SetView(viewProjection);
        DrawShadows(camera);
        m_device.BlendState = BlendState.Opaque;
        m_device.DepthStencilState = DepthStencilState.Default;
        m_queue.DrawOutlines(m_edges);
        m_queue.DrawSeeThrough(m_edges);
        DrawFlatEffects(camera);

        m_list.Clear();
        m_stage.Interface.Draw(camera, m_list, picture);
        DrawList(camera, viewProjection, DepthStencilState.None);
    }

    private void DrawFlatEffects(Camera camera)
    {
        m_list.Clear();
        var all = m_stage.Lookup.All<IBillboard>();
        for (var i = 0; i < all.Count; i++)
            if (all[i] is Component { Running: true } component && camera.Sees(component.Object.Layer))
                all[i].Draw(m_list, camera.Object.Right, camera.Object.Up);
        DrawList(camera, default, DepthStencilState.DepthRead);
    }

    private void DrawList(Camera camera, in Matrix4x4 viewProjection, DepthStencilState depth)
    {
        m_flat.Load(m_list);
        var batches = m_list.Batches;
        for (var i = 0; i < batches.Count; i++)
        {
            var batch = batches[i];
            if (batch.Clip is { } clip)
            {
                clip = clip.Intersect(new Rect(0, 0, m_target.X, m_target.Y));
                if (clip.Width <= 0 || clip.Height <= 0)
                    continue;
                m_device.ScissorRectangle = ToDevice(clip);
            }
            var edges = batch.Clip == null ? m_edges : m_clippedEdges;
            if (batch.Model != null)
            {
                DrawModel(camera, batch.Model, viewProjection, edges);
                continue;
            }
            m_device.BlendState = BlendState.AlphaBlend;
            m_device.DepthStencilState = depth;
            m_device.RasterizerState = edges.Both;
            m_flat.Draw(m_assets.Find(batch.Texture), batch.FirstIndex, batch.IndexCount);
        }
    }

    /// <summary>Draws a figure between widgets, lit as if it stood before a scene's camera.</summary>
    private void DrawModel(Camera camera, SceneObject slot, in Matrix4x4 viewProjection, RasterizerStates edges)
    {
        m_device.Clear(ClearOptions.DepthBuffer, Microsoft.Xna.Framework.Color.Black, 1, 0);
        m_surface.SetLight(s_slotLight, FromFront(camera), fog: false);
        m_queue.Gather(m_meshes.InSlot(slot), Layers.All, camera.Object.Position, camera.Object.Forward, new Frustum(viewProjection), float.MaxValue);
        m_queue.DrawSolid(edges);
        m_queue.DrawOutlines(edges);
        m_queue.DrawSeeThrough(edges);
    }

    /// <summary>Turns the light so that a camera sees the lit side of things, as a scene's own camera does.</summary>
    private static Quaternion FromFront(Camera camera) =>
        Poses.LookAlong(camera.Object.Forward with { Y = 0 }, Vector3.UnitY) * Quaternion.Inverse(s_sceneView);

    private void BakeShadows()
    {
        var shadows = m_stage.Lookup.All<GroundShadow>();
        for (var i = 0; i < shadows.Count; i++)
        {
            if (!shadows[i].Running || shadows[i].Picture != null)
                continue;
            var baker = new ShadowBaker(shadows[i]);
            foreach (var mesh in m_meshes.InScene)
                if (mesh.Running)
                    baker.Add(mesh);
            shadows[i].Picture = baker.Bake(m_stage.Lighting.KeyDirection);
        }
    }

    private void DrawShadows(Camera camera)
    {
        var shadows = m_stage.Lookup.All<GroundShadow>();
        for (var i = 0; i < shadows.Count; i++)
        {
            var shadow = shadows[i];
            if (!shadow.Running || !camera.Sees(shadow.Object.Layer) || shadow.Picture is not { } picture)
                continue;
            var middle = shadow.Object.Position + new Vector3(0, shadow.Height + ShadowLift, 0);
            var x = new Vector3(shadow.Area.X / 2, 0, 0);
            var z = new Vector3(0, 0, shadow.Area.Y / 2);
            m_device.BlendState = BlendState.AlphaBlend;
            m_device.DepthStencilState = DepthStencilState.DepthRead;
            m_device.RasterizerState = m_edges.Both;
            m_flat.DrawShadow(m_assets.Find(picture), [middle - x - z, middle + x - z, middle + x + z, middle - x + z], m_stage.Lighting.Shadow.ToPremultipliedBytes());
        }
    }

    /// <summary>The device counts from the top.</summary>
    private Rectangle ToDevice(Rect pixels)
    {
        var left = (int)MathF.Round(pixels.X);
        var top = (int)MathF.Round(m_target.Y - pixels.Top);
        return new Rectangle(left, top, (int)MathF.Round(pixels.Right) - left, (int)MathF.Round(m_target.Y - pixels.Y) - top);
    }

    private static Microsoft.Xna.Framework.Color ToDevice(Color color) => new() { PackedValue = color.ToPremultipliedBytes() };
}
