using System.Xml.Linq;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>What holds for every screen and popup, also for those that come later.</summary>
[Collection("One game at a time")]
public class ScreenTests
{
    [Theory]
    [InlineData("en_US")]
    [InlineData("he_IL")]
    public void Every_screen_and_popup_opens_and_closes_and_leaves_nothing_behind(string locale)
    {
        using var game = new TestGame(locale);
        game.EnterWorld();
        var screens = Read(game, "menuscreens");
        var popups = Read(game, "popups");
        Assert.NotEmpty(screens);
        // Some keep what they made: only a second round must leave nothing.
        OpenAll();
        var before = Count(game.Stage);
        OpenAll();
        Assert.Equal(before, Count(game.Stage));

        void OpenAll()
        {
            foreach (var name in screens)
            {
                MenuManager.Instance!.SetScreen(name, true);
                game.Run(0.5f);
                Assert.Equal(name, game.Screen);
                AssertNoKeyShows(game);
            }
            foreach (var name in popups)
            {
                var param = name switch
                {
                    "NoZoneAccessPopup" or "SystemMessagePopup" => "Closed",
                    "MissionStartedPopup" or "MissionEndedPopup" => "viz-ducklings-lost",
                    _ => "ERROR_NOTIFICATION_POPUP__DISCONNECTED",
                };
                PopupManager.Instance!.Show(name, null, param, false);
                game.Run(0.5f);
                Assert.Equal(name, game.Popup);
                AssertNoKeyShows(game);
                PopupManager.Instance.CloseAllPopups();
            }
            game.Run(1);
        }
    }

    private static List<string> Read(TestGame game, string list)
    {
        // Each language has lists of its own, and nobody holds them once they are read.
        var request = PackageManager.instance!.GetAsset(DataPaths.Find(list));
        game.RunUntil(() => request.isComplete, atMost: 5);
        return [.. XElement.Parse(((TextAsset)request.result!).Text).Elements().Select(static entry => entry.Attribute("name")!.Value)];
    }

    /// <summary>A text's key instead of its text means that the string tables lack it.</summary>
    private static void AssertNoKeyShows(TestGame game) => Assert.DoesNotContain(
        game.Stage.Lookup.All<Label>(), static label => label.Text.Contains("__", StringComparison.Ordinal) && label.Text == label.Text.ToUpperInvariant());

    private static int Count(Stage stage) => stage.Scenes.Loaded.Sum(static scene => scene.Roots.Sum(Count));

    private static int Count(SceneObject thing) => 1 + thing.Children.Sum(Count);
}
