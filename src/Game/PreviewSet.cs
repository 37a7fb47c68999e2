using System.Numerics;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;

namespace Nuvra.Program;

/// <summary>Puts one thing after another before a camera, with the ground, light or interface that it needs.</summary>
internal sealed class PreviewSet(Stage stage, GameWindow window, List<Asset> assets)
{
    private const float Frame = 1 / 60f;

    /// <summary>Metres; what is larger is looked at like a zone.</summary>
    private const float ZoneSize = 12;

    /// <summary>Moments of a movement, side by side, and the pixels of each.</summary>
    private const int Moments = 5;
    private const int CellSize = 160;

    /// <summary>Share of the window that a small piece of the interface is brought up to, at most so many times larger.</summary>
    private const float SmallPiece = 0.5f;
    private const float MostMagnified = 3;

    public static readonly Color Sky = Color.Parse("#BFE6FB");
    private static readonly Color s_ground = Color.Parse("#9BD36F");

    public Picture Draw(Asset asset, float seconds)
    {
        stage.Lighting = new Lighting { FogColor = Sky.Rgb };
        var picture = asset switch
        {
            ClipSet clips => DrawClips(clips),
            Template template => DrawTemplate(template, seconds),
            Mesh mesh => DrawTemplate(null, seconds, thing => thing.Add<MeshRenderer>().Mesh = mesh),
            Texture texture => DrawTexture(texture, seconds),
            Atlas atlas => DrawTexture(atlas.Texture, seconds),
            _ => throw new ArgumentException($"{asset} cannot be shown"),
        };
        foreach (var scene in stage.Scenes.Loaded)
            foreach (var thing in scene.Roots.ToArray())
                thing.Destroy();
        stage.Lighting = new Lighting();
        stage.Step(Frame);
        return picture;
    }

    private Picture DrawTexture(Texture texture, float seconds)
    {
        Backdrop();
        var root = InterfaceRoot.Create(stage, "Interface");
        var widget = stage.Create("Picture", root.Object).Add<PictureWidget>();
        widget.Texture = texture;
        var scale = Math.Min(root.Size.X / texture.Width, root.Size.Y / texture.Height);
        widget.Size = new Vector2(texture.Width, texture.Height) * Math.Min(scale, 2);
        Play(seconds);
        return window.TakeScreenshot();
    }

    private Picture DrawTemplate(Template? template, float seconds, Action<SceneObject>? fill = null)
    {
        var thing = template?.Make(stage) ?? stage.Create("Thing");
        fill?.Invoke(thing);
        if (thing.Get<MeshRenderer>() == null && IsInterface(thing))
        {
            Backdrop();
            // Inside a root from the start, as a screen is: anchors and labels go by it.
            thing.Destroy();
            thing = template!.Make(stage, InterfaceRoot.Create(stage, "Interface").Object);
            Play(seconds);
            Magnify(thing);
            return window.TakeScreenshot();
        }
        Play(seconds);
        if (stage.Cameras.Main == null)
        {
            Frame3D(thing);
            Play(Frame);
        }
        return window.TakeScreenshot();
    }

    /// <summary>Brings a small piece of the interface nearer, as one would to judge it.</summary>
    private void Magnify(SceneObject thing)
    {
        var widgets = new List<Widget>();
        thing.CollectAll(widgets);
        if (widgets.Count == 0)
            return;
        var all = BoundsOf(widgets[0]);
        foreach (var widget in widgets)
            all = all.Include(BoundsOf(widget));
        var camera = stage.Cameras.ForLayer(Layers.Interface)!;
        // The view is 2 high.
        var share = Math.Max(all.Size.X / (2 * stage.Size.X / stage.Size.Y), all.Size.Y / 2);
        if (share > SmallPiece)
            return;
        camera.HalfHeight = Math.Max(share / SmallPiece, 1 / MostMagnified);
        camera.Object.Position = new Vector3(all.Center.X, all.Center.Y, camera.Object.Position.Z);

        static Bounds BoundsOf(Widget widget)
        {
            var rect = widget.LocalRect;
            return new Bounds(new Vector3(rect.X, rect.Y, 0), new Vector3(rect.Right, rect.Top, 0)).Transform(widget.Object.World);
        }
    }

    private static bool IsInterface(SceneObject thing) => Find<Widget>(thing) != null && !HasMesh(thing);

    private static T? Find<T>(SceneObject thing) where T : Component => thing.Get<T>() ?? thing.Children.Select(Find<T>).FirstOrDefault(static found => found != null);

    /// <summary>Meshes of the scene; those in a slot belong to the interface.</summary>
    private static bool HasMesh(SceneObject thing) =>
        thing.Get<ModelSlot>() == null && (thing.Get<MeshRenderer>() != null || thing.Children.Any(HasMesh));

    private void Play(float seconds)
    {
        for (var time = 0f; time < seconds; time += Frame)
            stage.Step(Frame);
    }

    private void Backdrop()
    {
        var camera = stage.Create("Backdrop").Add<Camera>();
        camera.LayerMask = 0;
        camera.Background = Sky;
    }

    /// <summary>Puts the thing on a lawn, and a camera before it.</summary>
    /// <param name="thing">What to show.</param>
    /// <param name="room">Share of the picture's height that is left for it: at 1 a ball just fits.</param>
    private void Frame3D(SceneObject thing, float room = 0.9f)
    {
        var bounds = MeshRenderer.BoundsOf(thing) ?? new Bounds(-Vector3.One, Vector3.One);
        var seer = stage.Create("Camera");
        var camera = seer.Add<Camera>();
        camera.Background = Sky;
        if (bounds.Size.Length() > ZoneSize)
        {
            camera.Angle = 37;
            seer.Position = new Vector3(0, 3.95f, 11.5f);
            seer.LookAt(new Vector3(0, 1.5f, 0));
        }
        else
        {
            camera.Angle = 28;
            camera.Near = 0.05f;
            var distance = bounds.Size.Length() / 2 / MathF.Sin(camera.Angle / 2 * Poses.DegreesToRadians) * room;
            seer.Position = bounds.Center + Vector3.Normalize(new Vector3(0.25f, 0.28f, 1)) * distance;
            seer.LookAt(bounds.Center);
            Lawn(bounds, distance);
        }
        var shadow = stage.Create("GroundShadow").Add<GroundShadow>();
        shadow.Area = new Vector2(Math.Clamp(bounds.Size.Length() * 3, 1, 28));
        shadow.Height = bounds.Size.Length() > ZoneSize ? 0 : Math.Min(0, bounds.Min.Y);
    }

    private void Lawn(Bounds around, float distance)
    {
        var radius = distance * 6;
        var vertices = new MeshVertex[4];
        for (var i = 0; i < 4; i++)
            vertices[i] = new MeshVertex
            {
                Position = new Vector3(i is 1 or 2 ? radius : -radius, Math.Min(0, around.Min.Y), i >= 2 ? -radius : radius), Normal = Vector3.UnitY, Color = s_ground.ToBytes(),
            };
        var renderer = stage.Create("Lawn").Add<MeshRenderer>();
        renderer.Mesh = new Mesh(vertices, [0, 2, 1, 0, 3, 2], [new MeshPart(0, 6, "")]);
        renderer.Materials = [new Material { CastsShadow = false, Shine = 0, TwoSided = true }];
        stage.Lighting.FogStart = distance * 2;
        stage.Lighting.FogEnd = distance * 5;
    }

    /// <summary>Each movement at several moments, on the body that it is made for; two movements in a row.</summary>
    private Picture DrawClips(ClipSet clips)
    {
        var template = assets.OfType<Template>().FirstOrDefault(template => template.Text.Contains($"\"{clips.Name}\"", StringComparison.OrdinalIgnoreCase))
            ?? throw new InvalidDataException($"No template moves by {clips.Name}, so there is nothing to show it on");
        var body = template.Make(stage);
        var player = Find<ClipPlayer>(body)!;
        Play(Frame);
        // Some jump.
        Frame3D(body, room: 1.25f);
        var title = Title(stage, new Vector3(0, (MeshRenderer.BoundsOf(body)?.Min.Y ?? 0) - 0.2f, 0));
        var camera = stage.Cameras.Main!;
        var sheet = new Picture(CellSize * Moments * 2, CellSize * ((clips.Clips.Count + 1) / 2));
        for (var i = 0; i < clips.Clips.Count; i++)
        {
            var clip = clips.Clips[i];
            title.Text = clip.Name;
            player.Stop();
            player.Play(clip.Name);
            for (var moment = 0; moment < Moments; moment++)
            {
                Play(moment == 0 ? Frame : clip.Length / Moments);
                Paste(stage.Offscreen.Render(camera, CellSize, CellSize, transparent: false), sheet, (i % 2 * Moments + moment) * CellSize, i / 2 * CellSize);
            }
        }
        return sheet;
    }

    /// <summary>A name plate at the feet of a body.</summary>
    public static Label Title(Stage stage, Vector3 place)
    {
        var plate = stage.Create("Title");
        plate.Position = place;
        plate.LocalEuler = new Vector3(0, 180, 0);
        plate.LocalScale = new Vector3(0.004f);
        var label = plate.Add<Label>();
        label.Size = new Vector2(400, 60);
        label.Font = stage.Assets.BuiltIn<Font>("fonts/bold");
        label.Color = Color.Parse("#2B2358");
        return label;
    }

    public static void Paste(Picture from, Picture to, int x, int y)
    {
        for (var row = 0; row < from.Height; row++)
            from.Pixels.AsSpan(row * from.Width * 4, from.Width * 4).CopyTo(to.Pixels.AsSpan(((y + row) * to.Width + x) * 4));
    }
}
