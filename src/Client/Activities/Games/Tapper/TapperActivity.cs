using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Activities.Tapper;

/// <summary>The cook at the chip stall throws everything over his shoulder, and the player's own figure stands at the board.</summary>
public class TapperActivity : ActivityBase
{
    [Bind("TapperGame")] private TapperGame m_game = null!;
    [Bind("TapperScreen")] private TapperScreen m_screen = null!;

    protected override string reportName => "tapper";

    protected override void Init(XDocument config)
    {
        var data = new TapperGameData(config.Root!, Stage.Physics.Gravity.Y);
        m_game.Init(data);
        m_game.SetState(TapperGame.State.PrepareGame);
        m_menuManager!.SetScreen("TapperScreen", data.Lives.ToString(CultureInfo.InvariantCulture), false, null);
        activityName = "tapper-activity";
        DispatchLoadingComplete();
    }

    protected override void Reset() => m_game.Reset();

    // Also when the connection is lost in the middle.
    protected override void Cleanup() => m_game.GiveBack();

    public void GameEnded()
    {
        SetScore(m_game.progression.Score);
        DispatchActivityComplete(false);
    }

    /// <summary>The player has had enough: that pays nothing, unless the play was over already.</summary>
    public void Abort()
    {
        if (m_game.state == TapperGame.State.AvatarOutro)
        {
            m_game.SetState(TapperGame.State.Ended);
            return;
        }
        m_game.GiveBack();
        DispatchActivityComplete(true);
    }

    public void ScreenIntroComplete() => m_game.SetState(TapperGame.State.AvatarIntro);

    public void UpdateLives(int lives) => m_screen.SetLives(lives);

    public void UpdateMultiplier(int multiplier, int step) => m_screen.UpdateMultiplier(multiplier, step, m_game.gameData.ItemsPerMultiplier);
}
