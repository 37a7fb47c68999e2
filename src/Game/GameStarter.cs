using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Program;

/// <summary>Takes a player who has just come into the world straight into a mini-game.</summary>
internal sealed class GameStarter : Component
{
    private string m_id = "";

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
        Object.Destroy();
        if (ActivityManager.instance!.activities.ContainsKey(m_id))
            session.StartActivity(m_id, false);
        else
            MultiplayerActivityManager.instance?.StartActivity(m_id);
    }
}
