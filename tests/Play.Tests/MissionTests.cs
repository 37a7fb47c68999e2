using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>Stories as a player lives through them.</summary>
[Collection("One game at a time")]
public class MissionTests
{
    [Theory]
    [InlineData("en_US", "quack")]
    [InlineData("he_IL", "קוואק!")]
    public void The_duck_gets_its_family_back(string locale, string quack)
    {
        using var game = new TestGame(locale) { IsStoryNew = true };
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 40);
        Assert.Equal(HebrewInput.HebrewFix(MissionManager.instance!.allMissions["viz-ducklings-lost"].startMessageText.Split('|')[0]), game.TextOf("MissionStartedPopup/Panel/Row/MessageLabelWithItem").ReplaceLineEndings(" "));
        game.RunUntil(game.ClickAway, atMost: 5);

        var coins = Coins;
        foreach (var place in (string[])["towel", "castle", "kiosk", "pier", "stage"])
        {
            var duckling = Find(game, place)!;
            WalkTo(game, duckling.Position + new Vector3(0, 0, 0.9f));
            game.ClickWorld(duckling.Position + new Vector3(0, 0.3f, 0));
            game.RunUntil(() => Find(game, place) == null, atMost: 6);
        }
        // Thanks first, then the next wish.
        Assert.Equal("MissionEndedPopup", game.Popup);
        Assert.Equal(coins + 40, Coins);
        game.RunUntil(game.ClickAway, atMost: 10);

        Say(game, quack);
        Assert.Equal("viz-ducklings-shy", Running);
        WalkTo(game, new Vector3(-3, 0, -6.8f));
        Say(game, quack);
        game.RunUntil(game.ClickAway, atMost: 10);
        Assert.Equal("viz-ducklings-dance", Running);

        Player.instance!.avatar!.EquipItem("hair-buns", null);
        WalkTo(game, new Vector3(-14.5f, 0, -1.5f));
        Player.instance.avatar.Emote("Dance1");
        game.RunUntil(() => Running == "viz-ducklings-friend", atMost: 5);
        game.RunUntil(game.ClickAway, atMost: 10);

        Travel(game, "london-landing");
        WalkTo(game, new Vector3(-5.9f, 0, -3.2f));
        game.ClickWorld(new Vector3(-5.9f, 0.7f, -4.6f));
        game.RunUntil(() => Running == "viz-ducklings-party", atMost: 6);
        game.RunUntil(game.ClickAway, atMost: 10);
        Travel(game, "viz-landing");
        Assert.NotNull(Find(game, "cake"));
    }

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    private static string? Running => MissionManager.instance!.activeMissions.SingleOrDefault(static mission => !mission.daily && mission.active)?.name;

    private static SceneObject? Find(TestGame game, string id) =>
        game.Stage.Lookup.All<ZoneLayer>().Select(layer => layer.objects.GetValueOrDefault(id)).FirstOrDefault(static thing => thing.Exists());

    private static void WalkTo(TestGame game, Vector3 place)
    {
        Player.instance!.avatar!.MoveTo(place);
        game.RunUntil(() => Vector3.Distance(Player.instance.avatar.Object.Position, place) < 0.7f, atMost: 20);
        game.Run(1.5f);
    }

    private static void Say(TestGame game, string line)
    {
        Player.instance!.avatar!.Speak(HebrewInput.HebrewFix(line));
        game.Run(0.2f);
    }

    private static void Travel(TestGame game, string zone)
    {
        ChatManager.instance!.EnterRoom(zone, null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true } zones && zones.data!.name == zone, atMost: 20);
        game.Run(0.5f);
    }
}
