using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Engine;
using Nuvra.Screens.CustomItem;
using Nuvra.Server;

namespace Nuvra.Life.Tests;

/// <summary>What players design clothes with: every fault names the thing.</summary>
[Collection("One game at a time")]
public sealed class DesignContentTests
{
    /// <summary>Parts of a garment lie over each other, but what shows of a sticker is in one place, wherever it is moved.</summary>
    private const float OnePlace = 0.08f;

    [Fact]
    public void Everything_to_design_with_is_there_and_a_design_costs_what_it_should()
    {
        var stage = new Stage();
        TestGame.LoadContent(stage);
        var world = new WorldData(TestGame.ReadMetadata("World"));
        var config = new CustomItemsScreen.CustomItemConfig(XMLHelper.LoadFromTextAsset(stage.Assets.Get<TextAsset>("ui_custom-items:custom_items_config"))!);
        var layers = config.textureLayers.Select(static layer => layer.categories.SelectMany(static category => category.textuers).ToArray()).ToArray();
        Assert.Equal((8, "12 24 24"), (config.models.Length, string.Join(' ', layers.Select(static layer => layer.Length))));

        var faults = layers.SelectMany(static layer => layer).Select(static element => element.texture).Append(config.defaultTexture)
            .Where(texture => !texture.StartsWith("custom-items:", StringComparison.Ordinal) || stage.Assets.Get<Texture>(texture) == null).ToList();
        foreach (var model in config.models)
        {
            // The client sends the template's name, and the server looks for the item.
            var name = stage.Assets.Get<Template>(model.modelObject)?.Make(stage).Name ?? "";
            if ((string?)world.FindItem(name)?.English["asset"] != model.modelObject || stage.Assets.Get<Texture>(model.texture) == null)
                faults.Add(model.modelObject);
            var garment = stage.Assets.Get<Template>(model.modelObject)!.Make(stage).GetAll<MeshRenderer>()[0];
            foreach (var offset in new[] { -1f, 0, 1 })
                foreach (var scale in new[] { 1f, 5 })
                    if (PlacesOfSticker(garment, new Vector2(offset, 0), new Vector2(scale)) is var places && (places.Count == 0 || places.Exists(place => Vector3.Distance(place, places[0]) > OnePlace)))
                        faults.Add($"{model.modelObject} has its sticker in {places.Count} places at offset {offset} and scale {scale}");
        }
        Assert.Empty(faults);
        Assert.Equal((150, 400), (config.models.Min(static model => model.price), config.models.Max(static model => model.price) + layers.Sum(static layer => layer.Max(static texture => texture.price))));
    }

    /// <summary>Where the middle of a sticker lies on a garment.</summary>
    private static List<Vector3> PlacesOfSticker(MeshRenderer garment, Vector2 offset, Vector2 scale)
    {
        var sticker = AttachedCustomItem.CreateMaterial(2);
        AttachedCustomItem.Place(sticker, garment, offset, scale);
        var (vertices, indices) = (garment.Mesh!.Vertices, garment.Mesh.Indices);
        var places = new List<Vector3>();
        for (var i = 0; i < indices.Length; i += 3)
        {
            var (a, b, c) = (vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]);
            var (u, v, w) = (FromMiddle(a), FromMiddle(b), FromMiddle(c));
            var shares = new Vector3(Cross(v, w), Cross(w, u), Cross(u, v));
            if (shares is { X: > 0, Y: > 0, Z: > 0 } or { X: < 0, Y: < 0, Z: < 0 })
                places.Add((a.Position * shares.X + b.Position * shares.Y + c.Position * shares.Z) / (shares.X + shares.Y + shares.Z));
        }
        return places;

        // Not quite its middle, where edges of triangles meet.
        Vector2 FromMiddle(in MeshVertex corner) => corner.Uv * sticker.TextureScale + sticker.TextureOffset - new Vector2(0.503f, 0.498f);
        static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
    }
}
