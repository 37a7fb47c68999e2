using System.Xml.Linq;

namespace Nuvra.Activities.Finder;

/// <summary>The sea brings back what people have lost, and an old turtle gives it out. She is in no hurry; her queue is.</summary>
public class FinderActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        NewGame = 2,
        ResetGame = 3,
        Done = 4,
    }

    [Bind(".")] private FinderGame m_game = null!;
    private State m_state;

    public FinderConfig Config { get; private set; } = null!;

    protected override string reportName => "finder";
    protected override float playedShare => m_game.PlayedShare;

    protected override void Init(XDocument config)
    {
        App.Log.Info("[Finder activity] Activity: Init");
        SetState(State.Loading);
        Config = new FinderConfig(config.Root!);
        App.Log.Info("[Finder activity] Activity: New Game");
        SetState(State.NewGame);
        DispatchLoadingComplete();
    }

    protected override void Reset()
    {
        App.Log.Info("[Finder activity] Activity: Reset");
        SetState(State.ResetGame);
    }

    /// <summary>The end, however it came. Only the first one counts.</summary>
    public void Abort()
    {
        App.Log.Info("[Finder activity] Activity: Abort");
        if (m_state == State.Done)
            return;
        SetState(State.Done);
        SetScore(m_game.Score);
        DispatchActivityComplete(false);
    }

    /// <summary>Nothing can be searched for.</summary>
    public void Fail(string fault)
    {
        App.Log.Error("[Finder activity] " + fault);
        SetState(State.Done);
        DispatchActivityComplete(true);
    }

    private void SetState(State state)
    {
        m_state = state;
        if (state is not (State.NewGame or State.ResetGame))
            return;
        m_menuManager!.SetScreen("FinderScreen", true);
        if (state == State.NewGame)
            m_game.Init(this);
        else
            m_game.Setup();
    }
}
