namespace Nuvra.Activities.Hangman;

public class HangmanGame : StateComponent<HangmanGame.State>
{
    public enum State
    {
        Disabled = 0,
        Running = 1,
        Checking = 2,
        Losing = 3,
        Winning = 4,
    }

    /// <summary>Seconds in which one sees what a letter has done.</summary>
    private const float CHECKING_TIME = 0.5f;

    [Bind] private SceneObject m_overlay = null!;
    [Bind("LettersGrid")] private HangmanLetters m_letters = null!;
    [Bind("Solution")] private HangmanSolution m_solution = null!;
    [Bind("/Place/Floe/Bear")] private HangmanBear m_bear = null!;
    [Bind("/Place/Floe/Ice")] private HangmanIce m_ice = null!;
    [Bind("/Interface/HangmanScreen")] private HangmanScreen m_screen = null!;
    private HangmanActivity m_activity = null!;
    private HangmanConfig m_config = null!;
    private int m_score;
    private int m_strikes;

    public HangmanRules Rules { get; private set; } = null!;

    public bool TakesLetters => !m_overlay.Active;

    private bool IsDecided => Rules.IsSolved || m_strikes >= m_config.Settings.MaxStrikes || m_score <= 0;

    public void Init(HangmanActivity activity, HangmanConfig config)
    {
        m_activity = activity;
        m_config = config;
        var bank = Game.instance?.GetLocale() == "he_IL" ? HangmanRules.BANK_HE : HangmanRules.BANK_EN;
        Rules = new HangmanRules(config.Groups, config.Settings.HintToWordLengthRatio, bank, Stage.Random);
        m_letters.Init(this);
        m_solution.Init();
        ActivityBase.PlayMusic(config.AudioIds.Music);
        Restart();
    }

    public void Restart()
    {
        m_strikes = 0;
        m_score = m_config.Settings.InitialScore;
        m_screen.Reset(m_score);
        m_bear.ResetGame();
        m_ice.ResetGame();
        GenerateSolutionAndLetters();
        m_overlay.Active = true;
        SetState(State.Disabled);
        ActivityBase.PlaySound(m_config.AudioIds.Intro);
        m_screen.ShowStart(m_config.Strings.Start, () => SetState(State.Running));
    }

    /// <summary>The last state has passed, or the player has had enough: what the last letter has decided counts at once.</summary>
    public void EndGame()
    {
        if (IsDecided)
            m_activity.SetScore(m_score);
        SetState(State.Disabled);
        m_activity.Abort();
    }

    public void CheckSolution(char letter)
    {
        if (Rules.Press(letter) > 0)
        {
            m_solution.Show(Rules);
            m_bear.SetHappy();
            ActivityBase.PlaySound(m_config.AudioIds.Correct);
        }
        else
        {
            m_strikes++;
            m_bear.SetSad();
            m_ice.RemoveIce();
            ActivityBase.PlaySound(m_config.AudioIds.Strike);
            ChangeScore(-m_config.Settings.LoseScorePerStrike);
            m_screen.ShowChange(-m_config.Settings.LoseScorePerStrike);
        }
        SetState(State.Checking);
    }

    protected override void OnEnter(State state)
    {
        m_overlay.Active = state != State.Running;
        switch (state)
        {
            case State.Winning:
                m_activity.SetScore(m_score);
                m_bear.Cheer();
                ActivityBase.PlaySound(m_config.AudioIds.Win);
                m_screen.ShowEnd(m_config.Strings.Win);
                break;
            case State.Losing:
                m_activity.SetScore(m_score);
                // Whatever ended it: the ice is gone, and one would like to know the word.
                m_ice.RemoveAll();
                m_bear.FloatAway();
                m_solution.ShowAll(Rules);
                ActivityBase.PlaySound(m_config.AudioIds.Lose);
                m_screen.ShowEnd(m_config.Strings.Lose);
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            // Whoever presses a letter each second loses nothing.
            case State.Running:
                if (m_timer >= 1)
                {
                    m_timer = 0;
                    ChangeScore(-m_config.Settings.LoseScorePerSecond);
                }
                if (m_score <= 0)
                    SetState(State.Losing);
                break;
            case State.Checking when m_timer >= CHECKING_TIME:
                SetState(m_strikes >= m_config.Settings.MaxStrikes ? State.Losing : Rules.IsSolved ? State.Winning : State.Running);
                break;
            case State.Winning when m_timer >= m_config.Settings.WinningDelay:
                ChangeScore(m_config.Settings.InitialScore);
                m_screen.ShowChange(m_config.Settings.InitialScore);
                GenerateSolutionAndLetters();
                SetState(State.Running);
                break;
            case State.Losing when m_timer >= m_config.Settings.LosingDelay:
                EndGame();
                break;
        }
    }

    private void ChangeScore(int points)
    {
        m_score += points;
        m_screen.SetScore(m_score);
    }

    private void GenerateSolutionAndLetters()
    {
        Rules.Draw();
        m_solution.CreateSolutionGrid(Rules);
        m_letters.GenerateLettersForWord(Rules);
    }
}
