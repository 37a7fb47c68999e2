using System.Xml.Linq;

namespace Nuvra.Activities.Bouncer;

/// <summary>A football on the beach that must not fall. A gull in the lifeguard's chair counts along.</summary>
public class BouncerActivity : ActivityBase
{
    [Bind("BouncerGame")] private BouncerGame m_game = null!;

    public BouncerScore Score { get; } = new();

    protected override string reportName => "bouncer";

    protected override void Init(XDocument config)
    {
        m_game.Init(new BouncerSettings(config.Root!));
        m_menuManager!.SetScreen("BouncerScreen", true);
        Reset();
        DispatchLoadingComplete();
    }

    protected override void Reset()
    {
        Score.BeginSession();
        PlayMusic(m_game.Settings.Sounds.Music);
        m_game.StartNewSession();
    }

    /// <summary>There is no other end: what counts is the best round.</summary>
    public void Exit()
    {
        m_game.SetState(BouncerGame.State.Stopped);
        SetScore(Score.Best);
        DispatchActivityComplete(false);
    }
}
