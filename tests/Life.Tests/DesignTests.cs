using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Screens.CustomItem;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Life.Tests;

/// <summary>Clothes that players make themselves.</summary>
[Collection("One game at a time")]
public sealed class DesignTests
{
    private static AvatarModel Me => Player.instance!.avatar!.data!;

    [Fact]
    public void A_hoodie_is_designed_bought_and_worn_and_others_see_just_that()
    {
        using var game = new TestGame();
        var screen = Open(game);
        Choose(game, "plain_pink");
        game.Click("CustomItemsScreen/Paper/LayerSelector/TextureButton");
        Choose(game, "dots");
        game.Drag("ResultItemDisplay/Scale/Thumb", new Vector2(-60, 0));
        game.Run(0.2f);
        Assert.Equal("230", game.TextOf("CustomItemsScreen/Cost/CostCounterLabel"));
        var shown = Describe(screen.Object.Find("3DItem")!);
        Assert.Equal(shown, Worn(screen.Object.GetAll<OwnFigure>().Single().visual!));

        game.Click("CustomItemsScreen/PurchaseButton");
        Answer(game, "OkCancelPopup", "CancelButton");
        Assert.Equal(500, Me.GetCurrencyBalance("coins"));
        game.Click("CustomItemsScreen/PurchaseButton");
        Answer(game, "OkCancelPopup", "OkButton");
        game.RunUntil(() => game.Popup == "OkNotificationPopup", 5);
        Answer(game, "OkNotificationPopup", "OkButton");
        var design = Me.inventory.wearable[^1];
        Assert.Equal((270, true, Me.guid), (Me.GetCurrencyBalance("coins"), design.custom, design.ownerId));
        game.Click("ExitButton");

        var other = game.Meet();
        Player.instance!.avatar!.EquipItem(design.guid!, design.ownerId);
        game.RunUntil(() => Worn(Player.instance.avatar.visual) == shown, 5);
        Assert.Contains(other.Heard(), message => (string?)message["guid"] == design.guid && (bool)message["custom"]!);
        // Another one in the same hoodie looks to me as I look to others.
        other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = 2, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        var look = game.Stage.Lookup.All<PlayerAvatar>().Single(static avatar => avatar != Player.instance!.avatar).visual;
        var before = look.allAttachedItems[Slot.TopBody];
        other.Chat(new { message = "equip", avatarId = other.Avatar, design.guid, state = true, custom = true, design.ownerId });
        game.RunUntil(() => look.allAttachedItems[Slot.TopBody] != before, 5);
        Assert.Equal(shown, Worn(look));
    }

    [Fact]
    public void A_design_waits_for_whoever_made_it_and_for_nobody_else()
    {
        using var game = new TestGame();
        var screen = Open(game);
        Choose(game, "plain_pink");
        game.Click("CustomItemsScreen/PurchaseButton");
        Assert.False(screen.Object.Find("ResultItemDisplay")!.Live);
        // As when the line breaks.
        PopupManager.Instance!.DropQuestions();
        MenuManager.Instance!.SetScreen("HUD", true);
        Open(game);
        Assert.Equal(("210", true), (game.TextOf("CustomItemsScreen/Cost/CostCounterLabel"), screen.Object.Find("ResultItemDisplay")!.Live));

        MenuManager.Instance.SetScreen("HUD", true);
        game.ChangePlayer();
        Open(game);
        Assert.Equal("200", game.TextOf("CustomItemsScreen/Cost/CostCounterLabel"));
    }

    [Fact]
    public void Who_comes_again_finds_what_the_line_lost_the_first_time()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.Network.OnTheWay = static (answer, address) =>
        {
            if (address.Contains("/custom-items"))
                answer.Error = "The line broke";
        };
        MenuManager.Instance!.SetScreen("CustomItemsScreen", false);
        game.Run(15);
        Assert.NotEqual(CustomItemsScreen.State.Ready, ((CustomItemsScreen)MenuManager.Instance.GetCurrentScreen()!).state);
        game.Click("ExitButton");
        game.Network.OnTheWay = null;
        Open(game);
    }

    private static CustomItemsScreen Open(TestGame game)
    {
        game.EnterWorld();
        MenuManager.Instance!.SetScreen("CustomItemsScreen", false);
        var screen = (CustomItemsScreen)MenuManager.Instance.GetCurrentScreen()!;
        game.RunUntil(() => screen.state == CustomItemsScreen.State.Ready, 10);
        game.Run(0.2f);
        return screen;
    }

    private static void Choose(TestGame game, string texture)
    {
        game.Run(0.2f);
        var tile = game.Stage.Lookup.All<CustomItemModelListElement>().First(tile => tile.Running && tile.texture?.Name == $"custom-items:{texture}");
        tile.Object.Name = texture;
        game.Click(texture);
        game.Run(0.2f);
    }

    private static void Answer(TestGame game, string popup, string button)
    {
        Assert.Equal(popup, game.Popup);
        game.Run(0.5f);
        game.Click($"{popup}/Panel/{button}");
        game.Run(0.3f);
    }

    private static string Worn(AvatarVisual visual) => visual.allAttachedItems.TryGetValue(Slot.TopBody, out var top) ? Describe(top.obj[0]) : "";

    /// <summary>What a garment is painted with, and where.</summary>
    private static string Describe(SceneObject garment) => string.Join(", ", garment.GetAll<MeshRenderer>(withInactive: true)[0].Materials
        .Where(static layer => layer.Texture != null).Select(static layer => $"{layer.Texture!.Name} {layer.TextureOffset} {layer.TextureScale}"));
}
