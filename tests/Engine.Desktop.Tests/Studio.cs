using System.Numerics;
using System.Reflection;

// The graphics library has one device at a time.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Nuvra.Engine.Desktop.Tests;

/// <summary>A small window in memory, with a camera that sees 4 x 2 metres from 10 metres away.</summary>
internal sealed class Studio : IDisposable
{
    private const int PixelsPerMetre = 16;

    public Studio()
    {
        Display.DoWithout();
        Stage = new Stage(new StageSettings { Width = 4 * PixelsPerMetre, Height = 2 * PixelsPerMetre });
        Stage.Log.Written += (_, text) => Assert.Fail(text);
        Stage.Lighting.Fog = false;
        var folder = typeof(Studio).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!;
        new PackedContent(folder).Load(Stage, AssetLibrary.BuiltInPackage);
        try
        {
            Window = new GameWindow(Stage, "Test");
        }
        catch (NoDisplayException fault)
        {
            Assert.Skip($"Drawing needs Debian's libegl1, libgl1 and libgl1-mesa-dri. {fault.Message}");
        }
        var seer = Stage.Create("Camera");
        seer.Position = new Vector3(0, 0, -10);
        Camera = seer.Add<Camera>();
        Camera.Orthographic = true;
        Camera.HalfHeight = 1;
    }

    public Stage Stage { get; }
    public GameWindow Window { get; } = null!;
    public Camera Camera { get; }

    /// <summary>A square of one metre that faces the camera, in its own colour only.</summary>
    public MeshRenderer AddSquare(Vector3 place, Color color, SceneObject? parent = null, IReadOnlyList<Bone>? bones = null)
    {
        var vertices = new MeshVertex[4];
        for (var i = 0; i < 4; i++)
            vertices[i] = new MeshVertex
            {
                Position = new Vector3(i is 1 or 2 ? 0.5f : -0.5f, i < 2 ? 0.5f : -0.5f, 0), Normal = -Vector3.UnitZ, Color = uint.MaxValue,
                Uv = new Vector2(i is 1 or 2 ? 1 : 0, i < 2 ? 0 : 1), Weights = bones == null ? 0 : 255u,
            };
        var thing = Stage.Create("Square", parent);
        thing.LocalPosition = place;
        var renderer = thing.Add<MeshRenderer>();
        renderer.Mesh = new Mesh(vertices, [0, 1, 2, 0, 2, 3], [new MeshPart(0, 6, "")], bones);
        renderer.Materials = [new Material { Surface = Surface.Unlit, Color = color }];
        return renderer;
    }

    /// <summary>What shows at a place of the camera's view.</summary>
    public Color See(float x, float y)
    {
        Stage.Step(1 / 60f);
        return At(Window.TakeScreenshot(), x, y);
    }

    public static Color At(Picture picture, float x, float y)
    {
        var i = ((int)((1 - y) * PixelsPerMetre) * picture.Width + (int)((x + 2) * PixelsPerMetre)) * 4;
        return Color.FromBytes(picture.Pixels[i], picture.Pixels[i + 1], picture.Pixels[i + 2], picture.Pixels[i + 3]);
    }

    public void Dispose() => Window?.Dispose();
}
