using System.Xml.Linq;

namespace Nuvra.Activities.SafeCrack;

/// <summary>Two guards have locked away their sandwiches and forgotten the code. Who comes back goes on where they left off.</summary>
public class SafeCrackActivity : ActivityBase
{
    [Bind("Game")] private SafeCrack_Game m_game = null!;
    private SafeCrackConfig m_config = null!;

    protected override string reportName => "safecrack";

    protected override void Init(XDocument config)
    {
        m_config = ActivityConfig.Read<SafeCrackConfig>(config.Root);
        DispatchLoadingComplete();
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info("[SafeCrack activity] Activity: Reset");
        StartNewGame();
    }

    /// <summary>The player has had enough.</summary>
    public void Abort()
    {
        App.Log.Info("[SafeCrack activity] Activity: Abort");
        SetScore(m_game.Score);
        m_game.SetState(SafeCrack_Game.State.Disabled);
        DispatchActivityComplete(false);
    }

    private void StartNewGame()
    {
        App.Log.Info("[SafeCrack activity] Activity: New Game");
        m_menuManager!.SetScreen("SafeCrackScreen", true);
        m_game.Init(m_config);
    }
}
