using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Program;

/// <summary>Takes a player who has just come into the world straight into a mini-game.</summary>
internal sealed class GameStarter : Component
{
    private string m_id = "";
    private bool m_isWelcome;

    public static void Begin(Stage stage, string id)
    {
        var starter = stage.Create("GameStarter").Add<GameStarter>();
        stage.Scenes.KeepForever(starter.Object);
        starter.m_id = id;
    }

    protected override void OnFrameStep()
    {
        if (Game.instance is not { idle: true } session)
            return;
        // Only who arrives is shown the daily gift: it waits until the player comes back.
        if (!m_isWelcome)
            MenuManager.Instance?.SetScreen("HUD", true);
        m_isWelcome = true;
        // A new level is told first, as before any door.
        if (PopupManager.Instance is { showing: true })
            return;
        Object.Destroy();
        var alone = ActivityManager.instance!;
        var forTwo = MultiplayerActivityManager.instance!;
        var games = alone.activities.Values.Select(static game => (game.id, game.prefab)).Concat(forTwo.activityIds.Select(id => (id, forTwo.GetDefinition(id)!.prefab))).ToList();
        // Its package is what one sees in the folders.
        var id = games.Find(game => game.id == m_id || game.prefab.StartsWith(m_id + ":", StringComparison.Ordinal)).id;
        if (id == null)
            Console.Error.WriteLine($"--play {m_id}: there is no such game. There are {string.Join(", ", games.Select(static game => game.id).Order(StringComparer.Ordinal))}");
        else if (alone.activities.ContainsKey(id))
            session.StartActivity(id, false);
        else
            forTwo.StartActivity(id);
    }
}
