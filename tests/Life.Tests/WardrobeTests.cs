using System.Text.Json.Nodes;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Life.Tests;

/// <summary>Clothes in the passport.</summary>
[Collection("One game at a time")]
public sealed class WardrobeTests
{
    private static InventoryWearableItemModel[] Owned => Player.instance!.avatar!.data!.inventory.wearable;

    [Fact]
    public void One_tap_puts_something_on_or_off_and_the_others_see_it()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var other = game.Meet();
        foreach (var garment in ReadGarments())
            Player.instance!.avatar!.data!.inventory.AddWearableItem(new InventoryWearableItemModel { guid = garment });
        Open(game);

        Choose(game, "CategoryHats");
        Assert.Equal((7, false), (Shown(game).Length, game.Stage.Lookup.ByName("InventoryTab")!.Child("Right")!.Active));
        Tap(game, "wizard-hat");
        Assert.Equal("wizard-hat on", Heard());
        Assert.True(InventoryTab.wasAvatarVisualChanged);
        Assert.False(InventoryTab.wasAvatarVisualChanged);
        // Another one takes its place.
        Tap(game, "crown");
        game.ClickAgain();
        Assert.Equal("wizard-hat off, crown on", Heard());
        Tap(game, "crown");
        Assert.Equal("crown off", Heard());
        // For this one the player must know its city better. It only takes off what was worn.
        Tap(game, "crown");
        Tap(game, "beanie");
        Assert.Equal("crown on, crown off", Heard());

        // What would hide it comes off.
        Choose(game, "CategoryCostumes");
        Tap(game, "dino-costume");
        Choose(game, "CategoryHats");
        Heard();
        Tap(game, "crown");
        Assert.Equal("dino-costume off, crown on", Heard());
        Choose(game, "CategoryCostumes");
        Tap(game, "dino-costume");
        Choose(game, "CategoryHats");
        Heard();
        Tap(game, "crown");
        Assert.Equal(("dino-costume off", true), (Heard(), IsWorn("crown")));

        // All again, the newest first, and the next page.
        Choose(game, "CategoryAll");
        Assert.Equal(Owned.Reverse().Select(static entry => $"inventoryitem_{entry.guid}"), Shown(game));
        game.Click("InventoryTab/Right");
        game.Run(0.5f);
        // The first clothes differ, and with them what lies there: one that anybody may wear.
        var free = game.Stage.Lookup.ByName("PagesGrid")!.Child("Page2")!.GetAll<UIInventoryItem>().First(static item => item.model!.prerequisites.Length == 0 && !item.inventoryModel.equipped);
        Tap(game, free.inventoryModel.guid!);
        Assert.True(free.inventoryModel.equipped);

        string Heard()
        {
            game.Run(0.5f);
            return string.Join(", ", other.Heard().Where(static message => (string?)message["message"] == "equip").Select(static message => $"{message["guid"]} {((bool)message["state"]! ? "on" : "off")}"));
        }
    }

    [Fact]
    public void Whoever_takes_up_the_ukulele_lays_down_the_other_toy()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var avatar = Player.instance!.avatar!;
        var toy = avatar.visual.animatedItem!.guid;
        avatar.data!.SetExpAtZone("viz", 1);
        avatar.data.inventory.AddWearableItem(new InventoryWearableItemModel { guid = "ukulele" });
        Open(game);
        Tap(game, "ukulele");
        Assert.Equal((true, false), (IsWorn("ukulele"), IsWorn(toy)));
        // Whoever comes now finds it so, and the player does after closing the window here.
        game.Run(0.2f);
        Assert.Contains("ukulele", game.Meet().Get("avatar/get_visuals", new { guids = new[] { avatar.guid } }).ToJsonString(), StringComparison.Ordinal);
    }

    [Fact]
    public void Whatever_is_taken_off_looks_taken_off()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var plain = (from gender in Enum.GetValues<AvatarModel.Gender>()
                     from slot in (Slot[])[Slot.Hair, Slot.TopBody, Slot.LowerBody, Slot.Shoes]
                     select MeshOf(AvatarBodyManager.instance!.GetDefaultClothing(gender, slot)!)).ToHashSet();
        var garments = Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "items"), "*.json").SelectMany(static file => JsonNode.Parse(File.ReadAllText(file))!.AsArray())
            .Where(static item => (string)item!["type"]! == "Wearable").Select(static item => PackageManager.instance!.GetAsset((string)item!["asset"]!)).ToList();
        game.RunUntil(() => garments.TrueForAll(static garment => garment.isComplete), 10);
        Assert.DoesNotContain(garments, garment => plain.Contains(MeshOf((Template)garment.result!)));

        Mesh? MeshOf(Template template)
        {
            var made = template.Make(game.Stage);
            var mesh = made.GetAll<MeshRenderer>()[0].Mesh;
            made.Destroy();
            return mesh;
        }
    }

    [Fact]
    public void Shelves_without_anything_say_so()
    {
        using var game = new TestGame("he_IL");
        game.EnterWorld();
        Open(game);
        Assert.Equal(Owned.Length, Shown(game).Length);
        // One reads them from the right.
        float[] places = [.. Shown(game).Take(4).Select(name => game.Stage.Lookup.ByName(name)!.Position.X)];
        Assert.Equal(places.OrderDescending(), places);
        Choose(game, "CategoryCars");
        Assert.Empty(Shown(game));
        Assert.StartsWith("!", game.TextOf("InventoryTab/NothingLabel").Split('\n')[^1], StringComparison.Ordinal);
        // While the list is open, whatever lies beside it only closes it.
        game.Click("InventoryTab/SelectedCategory");
        game.ClickAgain();
        Assert.True(game.Stage.Lookup.ByName("InventoryTab")!.Child("Overlay")!.Active);
        game.Run(0.5f);
        game.Click("InventoryTab/SelectedCategory");
        game.Run(0.3f);
        Assert.False(game.Stage.Lookup.ByName("InventoryTab")!.Child("Overlay")!.Active);
    }

    [Fact]
    public void In_the_passport_of_somebody_else_one_still_dresses_oneself()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var other = game.Meet();
        MenuManager.Instance!.SetScreen("LuggageScreen", "RemotePassport", false, other.Avatar);
        Open(game);
        var figures = game.Stage.Lookup.ByName("TabsContainer")!;
        var own = Player.instance!.avatar!.visual;
        Assert.Equal([own], SeenFigures());
        game.Click("PassportTabButton");
        game.Run(0.5f);
        Assert.NotEqual(own, Assert.Single(SeenFigures()));

        AvatarVisual[] SeenFigures() => [.. figures.GetAll<AvatarVisual>().Where(static figure => !figure.hidden)];
    }

    [Fact]
    public void The_portrait_waits_until_the_figure_is_back_from_the_passport()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.RunUntil(static () => Player.instance!.profilePicture is { existing: true }, 10, "the first portrait");
        var before = Player.instance!.profilePicture!.photo;
        Open(game);
        Tap(game, Owned[^1].guid!);
        game.Click("PhotosTabButton");
        game.Run(4);
        Assert.Same(before, Player.instance.profilePicture.photo);
        game.Click("LuggageScreen/ExitButton");
        game.RunUntil(() => Player.instance.profilePicture.photo != before, 5, "a portrait in the new look");

        // Whoever does this has closed eyes for a second.
        game.RunUntil(static () => !Player.instance!.profilePicture!.uploading, 5, "that portrait at the server");
        Player.instance.avatar!.Emote("Love");
        Player.instance.GenerateProfilePicture();
        game.RunUntil(static () => Player.instance!.profilePicture!.uploading, 5, "the next portrait");
        Assert.False(Player.instance.avatar.visual.Object.Find("Face2")!.Require<MeshRenderer>().Enabled);
    }

    private static void Open(TestGame game)
    {
        if (game.Screen != "LuggageScreen")
            MenuManager.Instance!.SetScreen("LuggageScreen", true);
        game.Run(1);
        game.Click("InventoryTabButton");
        game.RunUntil(() => game.Stage.Lookup.All<UIInventoryItem>().All(static item => item.typeData != null), 5);
        game.Run(0.5f);
    }

    private static void Choose(TestGame game, string category)
    {
        game.Click("InventoryTab/SelectedCategory");
        game.Run(0.3f);
        game.Click(category);
        game.Run(0.5f);
    }

    private static void Tap(TestGame game, string garment)
    {
        game.Click($"inventoryitem_{garment}");
        // The figure wears it in the same frame.
        Assert.Equal(IsWorn(garment), Player.instance!.avatar!.visual.allAttachedItems.Values.Any(item => item.guid == garment));
    }

    private static bool IsWorn(string garment) => Array.Exists(Owned, entry => entry.guid == garment && entry.equipped);

    private static string[] Shown(TestGame game) => [.. game.Stage.Lookup.All<UIInventoryItem>().Where(static item => item.Running).Select(static item => item.Object.Name)];

    /// <summary>Each model once, in the colour that it was made in.</summary>
    private static IEnumerable<string> ReadGarments() => JsonNode.Parse(File.ReadAllText(Path.Combine(TestGame.ReadMetadata("World"), "items", "wearables.json")))!.AsArray()
        .Where(static item => !((string)item!["asset"]!).Contains('.')).Select(static item => (string)item!["name"]!);
}
