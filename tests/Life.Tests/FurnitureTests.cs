using System.Numerics;
using System.Text.Json;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>All furniture keeps the rules by which rooms place, turn and hang it.</summary>
public sealed class FurnitureTests
{
    private const int MostTriangles = 1500;

    /// <summary>Metres that keep a box off the wall or the floor that its piece belongs to.</summary>
    private const float Gap = 0.01f;

    /// <summary>Metres by which a tip may vanish in the wall.</summary>
    private const float Tolerance = 0.006f;

    [Fact]
    public void Each_piece_is_light_and_stands_or_hangs_where_its_box_says()
    {
        var stage = new Stage();
        foreach (var file in Directory.GetFiles(TestGame.ReadMetadata("Content"), "*_*"))
        {
            var package = Path.GetFileName(file)[..^33];
            // Furniture borrows materials and shapes from the places of its city, and from nothing else.
            if (package is "scenery" or "furniture" || package.EndsWith("-landing", StringComparison.Ordinal))
                stage.Assets.LoadNow(package, File.ReadAllBytes(file));
        }
        var faults = new List<string>();
        var pieces = 0;
        foreach (var file in Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "items"), "*.json"))
        {
            using var records = JsonDocument.Parse(File.ReadAllText(file));
            foreach (var record in records.RootElement.EnumerateArray())
                if (record.GetProperty("type").GetString() == "Room")
                {
                    pieces++;
                    var asset = record.GetProperty("asset").GetString()!;
                    var fault = stage.Assets.Get<Template>(asset) is { } template
                        ? Check(template.Make(stage), record.GetProperty("typeData").GetProperty("placement").GetString() == "Wall") : "is not there";
                    if (fault != "")
                        faults.Add($"{asset} {fault}");
                }
        }
        Assert.NotEqual(0, pieces);
        Assert.Empty(faults);
    }

    private static string Check(SceneObject piece, bool hangs)
    {
        var meshes = piece.GetAll<MeshRenderer>();
        var triangles = meshes.Sum(static renderer => renderer.Mesh!.Indices.Length / 3);
        if (triangles is 0 or > MostTriangles)
            return $"has {triangles} triangles";
        if (piece.Get<BoxCollider>() is not { Trigger: false } box)
            return "has no box of its own that others touch";
        var (low, high) = (box.Center - box.Size / 2, box.Center + box.Size / 2);
        if (hangs && low.Z < Gap - 1e-4f)
            return $"hangs, but its box begins at {low.Z} and touches the wall";
        if (hangs && meshes.Min(Back) < -Tolerance)
            return $"goes {-meshes.Min(Back)} m into the wall";
        if (!hangs && low.Y < -1e-4f && high.Y > -Gap + 1e-4f)
            return "has a box half in the floor: rugs lie under it, all others stand on it";
        return "";
    }

    /// <summary>How far a mesh reaches towards the wall.</summary>
    private static float Back(MeshRenderer renderer) =>
        renderer.Mesh!.Vertices.Min(vertex => Vector3.Transform(vertex.Position, renderer.Object.World).Z);
}
