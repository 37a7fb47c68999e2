using Nuvra.Client.Avatar;
using Nuvra.Client.Goals;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>Achievements as a player comes by them.</summary>
[Collection("One game at a time")]
public class AchievementTests
{
    private const string Traveler = "six-cities";

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(30)]
    public void Who_has_seen_all_cities_is_rewarded_once_whenever_the_game_is_killed(int framesAfterClaim)
    {
        var folder = Directory.CreateTempSubdirectory("nuvra").FullName;
        using (var game = Enter(folder))
        {
            Travel(game, "london-landing", "kruger-landing");
            Assert.Equal(3, Find(Traveler).GetProgress());
        }
        int coins;
        using (var game = Enter(folder))
        {
            Travel(game, "devad-landing", "ruvuzizur-landing", "hollywood-landing");
            Assert.True(Find(Traveler).IsComplete());
            game.Click("MissionButton");
            game.Run(0.5f);
            game.Click("AchievementsStateButton");
            game.Run(0.5f);
            coins = Coins;
            Assert.Equal("Six Passport Stamps", Row(game).Find("HeaderLabel")!.Require<Label>().Text);
            game.Click($"AchievementsGrid/{Row(game).Name}/ClaimRewardButton");
            Assert.Equal(coins + 50, Coins);
            for (var i = 0; i < framesAfterClaim; i++)
                game.Step(new FrameInput());
        }
        using (var game = Enter(folder))
        {
            // Both are saved, or neither.
            Assert.Equal(Find(Traveler).claimed ? coins + 50 : coins, Coins);
            AchievementManager.instance!.Claim(Traveler);
            AchievementManager.instance.Claim(Traveler);
            Assert.Equal((true, coins + 50), (Find(Traveler).claimed, Coins));
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void The_page_opens_again_and_tells_of_progress()
    {
        using var game = Enter(null);
        foreach (var (city, progress) in new[] { ("viz-landing", "1/6"), ("london-landing", "2/6") })
        {
            Travel(game, city);
            game.Click("MissionButton");
            game.Run(0.5f);
            if (progress == "1/6")
                game.Click("AchievementsStateButton");
            game.Run(0.5f);
            Assert.Equal(progress, Row(game).Find("MissionProgressLabel")!.Require<Label>().Text);
            game.Click("MissionsAndAchievementsScreen/ExitButton");
            game.Run(0.5f);
        }
    }

    private static TestGame Enter(string? folder)
    {
        var game = new TestGame(folder: folder);
        game.RunUntil(() => game.Screen == "HUD" && AchievementManager.instance is { initialized: true } && ZoneManager.instance is { ready: true }, atMost: 40);
        game.Run(1);
        game.RunUntil(game.ClickAway, atMost: 10);
        return game;
    }

    private static void Travel(TestGame game, params string[] zones)
    {
        foreach (var zone in zones)
            MissionTests.Travel(game, zone);
    }

    private static Achievement Find(string id) => AchievementManager.instance!.GetAchievementList().Single(achievement => achievement.id == id);

    private static SceneObject Row(TestGame game) => game.Stage.Lookup.All<MissionScreenAchievementItem>().Single(static row => row.achievement.id == Traveler).Object;
}
