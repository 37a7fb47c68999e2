using System.Collections.Concurrent;
using System.Numerics;
using System.Text.Json;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Draws every item of the world as shops, wardrobes and rewards show it. Nobody writes a file for that: an item called
/// "hoodie" has the picture "avatar-icons:Icon_hoodie".
/// </summary>
/// <param name="stage">A stage with the packages that hold the models.</param>
internal sealed class ItemIcons(Stage stage)
{
    public const string Package = "avatar-icons";

    /// <summary>The package with the body that wears what makes sense on nobody else.</summary>
    public const string BodyPackage = "avatar-model";

    private const string Prefix = "Icon_";

    /// <summary>What a head wears of which only the face matters.</summary>
    private const string Hair = "wearables:Hair_Spiky";
    private const int Size = 256;

    /// <summary>Degrees by which things are turned, so that they show some of their side.</summary>
    private const float Turn = 14;

    /// <summary>What is flatter than this share of its width is looked at from high above, such as a rug.</summary>
    private const float Flat = 0.2f;

    /// <summary>
    /// Trousers reach up into whatever is worn over them, past the first height; in a picture they end at the second, in
    /// metres. Skirts have a band of their own.
    /// </summary>
    private const float HighestBand = 0.5f;
    private const float Waist = 0.432f;

    /// <summary>An item as its record has it.</summary>
    /// <param name="Place">The slot in which it is worn, or where in a room it belongs.</param>
    /// <param name="IsPair">One for each side.</param>
    /// <param name="IsUsed">A toy that moves.</param>
    public sealed record Item(string Name, string Asset, string Place, bool IsPair, bool IsUsed, string File, int Line);

    /// <summary>How things of one kind are shown.</summary>
    /// <param name="Above">Degrees from which one looks down.</param>
    /// <param name="Turn">Degrees by which the thing is turned.</param>
    /// <param name="OnHead">On a head, without which nobody would know it.</param>
    /// <param name="HasHair">That head is not bald.</param>
    private sealed record View(float Above, float Turn = Turn, bool OnHead = false, bool HasHair = false);

    private readonly ConcurrentDictionary<Texture, string> m_textures = new();

    public static IEnumerable<Item> Read(string file)
    {
        var text = File.ReadAllText(file);
        using var records = JsonDocument.Parse(text);
        var place = 0;
        foreach (var record in records.RootElement.EnumerateArray())
        {
            var asset = Text(record, "asset");
            place = Math.Max(place, text.IndexOf($"\"{asset}\"", place, StringComparison.Ordinal));
            record.TryGetProperty("typeData", out var type);
            yield return new Item(Text(record, "name"), asset, Text(type, "slot") + Text(type, "placement"), Text(type, "side") == "Both", Text(record, "animationActive") != "", file, text.AsSpan(0, place).Count('\n') + 1);
        }

        static string Text(JsonElement holder, string name) => holder.ValueKind == JsonValueKind.Object && holder.TryGetProperty(name, out var value) ? value.GetString() ?? "" : "";
    }

    /// <summary>Gives the name of the picture of each item, what it hangs on, and the picture if that changed.</summary>
    /// <param name="items">All items.</param>
    /// <param name="isKnown">Says whether a picture by this name and hash is there.</param>
    public List<(string Name, string Hash, PackedAsset? Picture)> Draw(IEnumerable<(Item Item, Template Template)> items, Func<string, string, bool> isKnown)
    {
        var body = Objects(stage.Assets.Get<Template>($"{BodyPackage}:avatar"));
        var hair = Objects(stage.Assets.Get<Template>(Hair));
        // Objects are read one after another, while others are drawn already. Nobody gets some in advance: they take much room.
        var figures = items.Select(entry => (Name: Prefix + entry.Item.Name, Figure: Arrange(entry.Item, Objects(entry.Template)!, body, hair)));
        return [.. Partitioner.Create(figures, EnumerablePartitionerOptions.NoBuffering).AsParallel().AsOrdered().WithMergeOptions(ParallelMergeOptions.NotBuffered)
            .Select(entry =>
            {
                var hash = entry.Figure.Hash(texture => m_textures.GetOrAdd(texture, static texture => ContentFiles.Hash(texture.Levels[0].Pixels)));
                return (entry.Name, hash, isKnown(entry.Name, hash) ? null
                    : PackageFile.Pack(entry.Name, new Texture(SoftwareRasterizer.Draw(entry.Figure, Size).WithMipmaps())));
            })];
    }

    // What is wrong with a template is reported when its package is checked.
    private SceneObject? Objects(Template? template) => template == null ? null : new TemplateReader(stage, static (_, _, _, _) => { }).Read(template);

    private static Figure Arrange(Item item, SceneObject thing, SceneObject? body, SceneObject? hair)
    {
        var view = item.Place switch
        {
            "Hair" or "CostumeHead" or "Costume" => new View(4, OnHead: true),
            "FullMask" or "Mustache" => new View(4, OnHead: true, HasHair: true),
            "LowerBody" => new View(16),
            "HairProp" => new View(24),
            "Shoes" => new View(26, 38),
            // What is carried on the back shows its outer side, and a watch its face.
            "Back" => new View(6, 180 + Turn),
            "Bracelet" when !item.IsUsed => new View(30, 56),
            "Hat" or "Car" or "Floor" => new View(18),
            _ => new View(6),
        };
        var bounds = BoundsOf(thing);
        var size = bounds.Size;
        var above = size.Y < Flat * Math.Min(size.X, size.Z) ? 50 : view.Above;
        var turn = Matrix4x4.CreateRotationY(view.Turn * Poses.DegreesToRadians) * Matrix4x4.CreateRotationX(above * Poses.DegreesToRadians);
        var figure = new Figure();
        if (view.OnHead && body != null)
        {
            figure.Add(body, turn, "Head");
            // What has bones stands where the body is; the rest is made round the head's middle.
            figure.Add(thing, IsSewn(thing) ? turn : body.Find("LOC_Head")!.World * turn);
            if (view.HasHair && hair != null)
                figure.Add(hair, IsSewn(hair) ? turn : body.Find("LOC_Head")!.World * turn);
        }
        else if (item.IsPair)
        {
            var apart = Matrix4x4.CreateTranslation(-size.X * 0.56f - bounds.Center.X, 0, 0);
            figure.Add(thing, apart * turn);
            figure.Add(thing, apart * Matrix4x4.CreateScale(-1, 1, 1) * turn);
        }
        else
            figure.Add(thing, item is { Place: "Bracelet", IsUsed: true } ? Upright(size) * turn : turn);
        if (item.Place == "LowerBody" && bounds.Max.Y > HighestBand)
            figure.Cut = Plane.Transform(new Plane(0, 1, 0, -Waist), turn);
        return figure;
    }

    /// <summary>Toys lie in a hand in many ways. This shows their broad side, and what is long stands.</summary>
    private static Matrix4x4 Upright(Vector3 size)
    {
        var front = size.X < Math.Min(size.Y, size.Z) ? Vector3.UnitX : size.Y < size.Z ? Vector3.UnitY : Vector3.UnitZ;
        var up = front != Vector3.UnitZ && size.Z > size.Y ? Vector3.UnitZ : front == Vector3.UnitY ? Vector3.UnitX : Vector3.UnitY;
        var side = Vector3.Cross(up, front);
        return new Matrix4x4(side.X, up.X, front.X, 0, side.Y, up.Y, front.Y, 0, side.Z, up.Z, front.Z, 0, 0, 0, 0, 1);
    }

    private static bool IsSewn(SceneObject thing) => ZoneShadows.Parts<MeshRenderer>(thing).Any(static part => part.Mesh is { Bones.Count: > 0 });

    private static Bounds BoundsOf(SceneObject thing)
    {
        var figure = new Figure();
        figure.Add(thing, Matrix4x4.Identity);
        return figure.Bounds;
    }
}
