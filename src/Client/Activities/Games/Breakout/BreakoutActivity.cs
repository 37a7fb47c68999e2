using System.Xml.Linq;

namespace Nuvra.Activities.Breakout;

/// <summary>Balloons that have lost air sink towards a hedgehog's spines; balls pump them up again.</summary>
public class BreakoutActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        GameRunning = 2,
        Done = 3,
    }

    private BreakoutGame m_game = null!;
    private BreakoutScreen m_screen = null!;

    /// <summary>The next play that ends puts the player back to the first level.</summary>
    [Field] public bool ResetSavedLevel { get; set; }

    public State state { get; private set; }

    protected override string reportName => "breakout";

    /// <summary>In which of the avatar's numbers the level is kept; null for none.</summary>
    protected virtual string? savedLevel => "activity_breakout_level";

    protected override void OnCreated()
    {
        m_game = Object.GetAll<BreakoutGame>(withInactive: true)[0];
        m_screen = Object.GetAll<BreakoutScreen>(withInactive: true)[0];
    }

    protected override void Init(XDocument config)
    {
        var settings = ActivityConfig.Read<BreakoutConfig>(config.Root);
        m_game.Init(this, m_screen, settings, savedLevel == null ? 0 : FindRecord()?.GetTrackedEvent(savedLevel) ?? 0);
        DispatchLoadingComplete();
        PlayMusic(settings.AudioIds.Music);
        StartNewGame();
    }

    protected override void Reset()
    {
        App.Log.Info($"{logName} Activity: Reset");
        StartNewGame();
    }

    /// <summary>The play has come to its end, however that was.</summary>
    public void Abort()
    {
        App.Log.Info($"{logName} Activity: Abort");
        if (state == State.Done)
            return;
        state = State.Done;
        SetScore(m_game.Score);
        SaveLevel();
        DispatchActivityComplete(false);
    }

    private string logName => $"[{Object.Name} activity]";

    private void StartNewGame()
    {
        App.Log.Info($"{logName} Activity: New Game");
        state = State.GameRunning;
        m_menuManager!.SetScreen(m_screen.Object.Name, true);
    }

    private void SaveLevel()
    {
        if (savedLevel == null || FindRecord() is not { } record)
            return;
        var level = ResetSavedLevel ? 0 : m_game.GlobalLevel;
        ResetSavedLevel = false;
        if (record.GetTrackedEvent(savedLevel) == level)
            return;
        record.SetTrackedEvent(savedLevel, level);
        Player.instance!.Save();
    }
}
