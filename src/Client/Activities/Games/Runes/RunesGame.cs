namespace Nuvra.Activities.Runes;

public class RunesGame : StateComponent<RunesGame.State>
{
    public enum State
    {
        Disabled = 0,
        Setup = 1,
        Reveal = 2,
        Running = 3,
    }

    /// <summary>Each pair in a row sounds a step higher, up to an octave.</summary>
    private const float PITCH_STEP = 0.08f;

    private readonly RunesEntity?[] m_selected = new RunesEntity?[2];

    [Bind] private SceneObject m_overlay = null!;
    [Bind] private Moments m_moments = null!;
    [Bind("/Board")] private RunesBoard m_board = null!;
    [Bind("/Place/Painter")] private RunesPainter m_painter = null!;
    [Bind("/Interface/RunesScreen")] private RunesScreen m_screen = null!;
    [Bind("/Interface/RunesScreen/Labels")] private RunesTimer m_timerLabel = null!;
    private RunesActivity m_activity = null!;
    private int m_streak;

    public RunesConfig Config { get; private set; } = null!;
    public RunesRules Rules { get; private set; } = null!;
    public RunesTimer TimerLabel => m_timerLabel;

    public void Init(RunesActivity activity, RunesConfig config)
    {
        m_activity = activity;
        Config = config;
        Rules = new RunesRules(config, Stage.Random);
        m_board.Init(this);
        m_timerLabel.CountdownEnded += StopGame;
    }

    public void ResetGame()
    {
        Rules.Restart();
        m_streak = 0;
        m_timerLabel.Init(Config);
        m_screen.ResetScore();
        SetupGame();
    }

    /// <summary>The stones of a level come flying.</summary>
    public void SetupGame()
    {
        Array.Clear(m_selected);
        m_board.SetupBoard();
        SetState(State.Setup);
    }

    public void StopGame()
    {
        m_board.ClearBoard();
        m_timerLabel.Ticking = false;
        SetState(State.Disabled);
        m_activity.Abort();
    }

    /// <summary>The rings begin to turn by a place.</summary>
    public void OnTurn() => ActivityBase.PlaySound(Config.AudioIds.RunesTurn);

    public void OnRuneSelected(RunesEntity rune)
    {
        ActivityBase.PlaySound(Config.AudioIds.RunesClicked);
        m_selected[m_selected[0] == null ? 0 : 1] = rune;
        m_overlay.Active = true;
        m_painter.Paint(rune.Type.Family);
        rune.Flip(isRevealing: true);
    }

    public void OnRuneFlipped()
    {
        if (m_state != State.Running)
            return;
        m_overlay.Active = false;
        if (m_selected is [{ } first, { } second])
            CheckMatch(first, second);
    }

    protected override void OnEnter(State state)
    {
        m_overlay.Active = state != State.Running;
        switch (state)
        {
            case State.Reveal:
                m_board.SetState(RunesBoard.State.Reveal);
                m_painter.SetMood("Showing");
                break;
            case State.Running:
                ActivityBase.PlayMusic(Config.AudioIds.Music);
                Rules.Continue();
                m_timerLabel.Ticking = true;
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Setup when !m_board.IsFlying:
                if (Config.Settings.circleSize > 0)
                    SetState(State.Reveal);
                else
                    m_board.Begin();
                break;
            case State.Running:
                m_painter.SetMood(m_timerLabel.Critical ? "HoldingBreath" : "Waiting");
                if (!Rules.BonusRunning)
                    break;
                Rules.Pass(App.Clock.Delta);
                m_timerLabel.SetBonusTimer(Rules.BonusCountdown);
                break;
        }
    }

    private void CheckMatch(RunesEntity first, RunesEntity second)
    {
        Array.Clear(m_selected);
        var before = Rules.Score;
        if (Rules.CheckMatch(first.Type, second.Type))
        {
            m_moments.PlayOver("MatchEffect", first.Object.Position, "");
            m_moments.PlayOver("MatchEffect", second.Object.Position, $"+{Rules.Score - before}");
            ActivityBase.PlaySound(Config.AudioIds.RunesMatched, Math.Min(2, 1 + m_streak++ * PITCH_STEP));
            m_painter.React(Rules.IsSolved ? "Cheering" : "Nodding", strong: Rules.IsSolved);
            if (Rules.IsSolved)
                AdvanceLevel();
        }
        else
        {
            m_streak = 0;
            m_overlay.Active = true;
            foreach (var rune in new[] { first, second })
            {
                m_moments.PlayOver("Wrong", rune.Object.Position);
                rune.WaitAndFlip();
            }
            ActivityBase.PlaySound(Config.AudioIds.RunesWrong);
            m_painter.React("Sorry");
            m_timerLabel.SetBonusTimer(0);
        }
        m_screen.UpdateScoreLabel();
    }

    private void AdvanceLevel()
    {
        m_overlay.Active = true;
        Rules.AdvanceLevel();
        ActivityBase.PlaySound(Config.AudioIds.RunesAdvanceLevel);
        m_timerLabel.Ticking = false;
        m_board.SetState(RunesBoard.State.EndLevel);
    }
}
