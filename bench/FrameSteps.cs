using System.Numerics;
using System.Reflection;
using BenchmarkDotNet.Attributes;
using Nuvra.Client.Foundation;
using Nuvra.Client.World;
using Nuvra.Demo;
using Nuvra.Engine;

namespace Nuvra.Bench;

/// <summary>
/// One frame with everything but the graphics card's part: a step, and the list of flat pictures to draw. Each scene stands beside the least that any program would have to work out for it: the place
/// of every part, as plain matrices in an array.
/// </summary>
[MemoryDiagnoser]
[Config(typeof(InProcessConfig))]
public class FrameSteps
{
    private const float Frame = 1 / 60f;
    private const int Figures = 25;
    private const int Widgets = 300;
    private const int Pages = 8;
    private const int Players = 10;
    private const int Pieces = 80;

    private Stage m_scene = null!;
    private Stage m_screen = null!;
    private Stage m_shop = null!;
    private Stage m_emptyRoom = null!;
    private Stage m_room = null!;
    private (Matrix4x4 Local, int Parent)[] m_sceneParts = [];
    private (Matrix4x4 Local, int Parent)[] m_screenParts = [];
    private Matrix4x4[] m_worlds = [];
    private readonly DrawList m_list = new();

    [GlobalSetup]
    public void Prepare()
    {
        m_scene = Load("avatar-model", "demo");
        for (var i = 0; i < Figures; i++)
            Crowd.Add(m_scene, new Vector3(i % 5 - 2, 0, i / 5), i);
        var seer = m_scene.Create("Camera");
        seer.Position = new Vector3(0, 3.95f, 15);
        seer.LookAt(new Vector3(0, 1.5f, 0));
        seer.Add<Camera>().Angle = 37;
        m_screen = Load();
        var root = InterfaceRoot.Create(m_screen, "Interface");
        for (var i = 0; i < Widgets / 2; i++)
            m_screen.Assets.Get<Template>("builtin:button_green")!.Make(m_screen, root.Object).LocalPosition = new Vector3(i % 10 * 260 - 1200, i / 10 * 90 - 600, 0);
        m_shop = Load("scenery", "ui_clothescatalogscreen");
        App.Start(m_shop, null!);
        Furnish(InterfaceRoot.Create(m_shop, "Interface").Object);
        m_emptyRoom = LoadRoom();
        m_room = LoadRoom();
        Furnish(m_room);
        // The first frames lay everything out and find every bone.
        for (var i = 0; i < 10; i++)
        {
            Play(m_scene);
            Play(m_screen);
            Play(m_shop);
            Play(m_emptyRoom);
            Play(m_room);
        }
        m_sceneParts = PartsOf(m_scene);
        m_screenParts = PartsOf(m_screen);
        m_worlds = new Matrix4x4[Math.Max(m_sceneParts.Length, m_screenParts.Length)];
    }

    [Benchmark(Description = "25 dressed figures that move, with 25 speech bubbles")]
    public void Scene() => Play(m_scene);

    [Benchmark(Description = "  the same as plain matrices")]
    public Matrix4x4 PlainScene() => Multiply(m_sceneParts);

    [Benchmark(Description = "A screen of 300 widgets")]
    public void Screen() => Play(m_screen);

    [Benchmark(Description = "  the same as plain matrices ")]
    public Matrix4x4 PlainScreen() => Multiply(m_screenParts);

    [Benchmark(Description = "A shop with 64 offers")]
    public void Shop() => Play(m_shop);

    [Benchmark(Description = "10 players in an empty room")]
    public void EmptyRoom() => Play(m_emptyRoom);

    [Benchmark(Description = "  the same among 80 pieces of furniture")]
    public void Room() => Play(m_room);

    private static Stage LoadRoom()
    {
        // Furniture borrows from the places of its city.
        var stage = Load("avatar-model", "demo", "scenery", "devad-landing", "hollywood-landing", "kruger-landing", "london-landing", "ruvuzizur-landing", "viz-landing", "viz-rooms");
        stage.Assets.Get<Template>("viz-rooms:floor_3")!.Make(stage);
        for (var i = 0; i < Players; i++)
            Crowd.Add(stage, new Vector3(i % 5 - 2, 0, i / 5), i);
        return stage;
    }

    /// <summary>Puts pieces of all cities, moving and still ones, into rows, as a player's room holds them.</summary>
    private static void Furnish(Stage stage)
    {
        var templates = Add(stage, "furniture").Assets.OfType<Template>().ToArray();
        for (var i = 0; i < Pieces; i++)
        {
            var piece = stage.Create($"Piece{i}").Add<RoomItem>().Object;
            templates[i % templates.Length].Make(stage, piece);
            piece.SetLayer(Layers.RoomItem);
            piece.Position = new Vector3(i % 10 - 5, 0, -i / 10);
        }
    }

    /// <summary>Fills all pages of a shop, which nobody has opened.</summary>
    private void Furnish(SceneObject parent)
    {
        var shop = m_shop.Assets.Get<Template>("ui_clothescatalogscreen:ClothesCatalogScreen")!.Make(m_shop, parent);
        var row = shop.Find("PagesGrid")!;
        for (var i = 0; i < Pages; i++)
            foreach (var place in m_shop.Assets.Get<Template>("ui_clothescatalogscreen:clothes")!.Make(m_shop, row).Children)
                m_shop.Assets.Get<Template>("ui_clothescatalogscreen:ClothesCatalogBundle")!.Make(m_shop, place);
        row.Require<Grid>().Arrange();
    }

    private void Play(Stage stage)
    {
        stage.Step(Frame);
        m_list.Clear();
        for (var i = 0; i < stage.Cameras.InOrder.Count; i++)
            stage.Interface.Draw(stage.Cameras.InOrder[i], m_list);
    }

    private Matrix4x4 Multiply((Matrix4x4 Local, int Parent)[] parts)
    {
        for (var i = 0; i < parts.Length; i++)
            m_worlds[i] = parts[i].Parent < 0 ? parts[i].Local : parts[i].Local * m_worlds[parts[i].Parent];
        return m_worlds[parts.Length - 1];
    }

    private static Stage Load(params string[] packages)
    {
        var stage = new Stage(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly) });
        foreach (var package in packages.Prepend("builtin"))
            Add(stage, package);
        return stage;
    }

    private static AssetPackage Add(Stage stage, string package)
    {
        var folder = typeof(FrameSteps).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!;
        return stage.Assets.LoadNow(package, File.ReadAllBytes(Directory.GetFiles(folder, package + "_*").Single()));
    }

    private static (Matrix4x4, int)[] PartsOf(Stage stage)
    {
        var parts = new List<(Matrix4x4, int)>();
        void Add(SceneObject thing, int parent)
        {
            var own = parts.Count;
            parts.Add((Matrix4x4.CreateScale(thing.LocalScale) * Matrix4x4.CreateFromQuaternion(thing.LocalRotation) * Matrix4x4.CreateTranslation(thing.LocalPosition), parent));
            foreach (var child in thing.Children)
                Add(child, own);
        }
        foreach (var top in stage.Scenes.Loaded.SelectMany(static scene => scene.Roots))
            Add(top, -1);
        return [.. parts];
    }
}
