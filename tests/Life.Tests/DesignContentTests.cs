using Nuvra.Client.Foundation;
using Nuvra.Engine;
using Nuvra.Screens.CustomItem;
using Nuvra.Server;

namespace Nuvra.Life.Tests;

/// <summary>What players design clothes with: every fault names the thing.</summary>
[Collection("One game at a time")]
public sealed class DesignContentTests
{
    [Fact]
    public void Everything_to_design_with_is_there_and_a_design_costs_what_it_should()
    {
        var stage = new Stage();
        App.Start(stage, null!);
        foreach (var file in Directory.GetFiles(TestGame.ReadMetadata("Content"), "*_*"))
            stage.Assets.LoadNow(Path.GetFileName(file)[..^33], File.ReadAllBytes(file));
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
        }
        Assert.Empty(faults);
        Assert.Equal((150, 400), (config.models.Min(static model => model.price), config.models.Max(static model => model.price) + layers.Sum(static layer => layer.Max(static texture => texture.price))));
    }
}
