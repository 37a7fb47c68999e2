using System.Xml.Linq;

namespace Nuvra.Activities.Drumline;

/// <summary>A bushbaby hears something in the dusk, and whoever drums it after it hears the next. Two can do so at one keyboard.</summary>
public class DrumlineActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,
        Intro = 1,
        StartingSequence = 2,
        PlayingSequence = 3,
        PlayingSequenceInterval = 4,
        StartingInput = 5,
        AwaitingInput = 6,
        AwaitingInputInterval = 7,
        AwaitingNextSequence = 8,
        WrongSelection = 9,
        Outro = 10,
    }

    // Seconds.
    private const float STARTING_SEQUENCE_DURATION = 0.5f;
    private const float WRONG_SELECTION_DURATION = 2;
    private const float GLOW_FEEDBACK_DURATION = 0.5f;
    private const float STARTING_INPUT_DURATION = 0.75f;
    private const float AWAITING_INPUT_INTERVAL = 0.5f;
    private const float AWAITING_NEXT_SEQUENCE_DURATION = 1.5f;
    private const float OUTRO_DURATION = 3;

    /// <summary>Keys by colour. They point to where the drums are.</summary>
    private static readonly Key[] s_keysAlone = [Key.Right, Key.Down, Key.Up, Key.Left];
    private static readonly Key[][] s_keysOfTwo = [[Key.Up, Key.Right, Key.Down, Key.Left], [Key.W, Key.D, Key.S, Key.A]];

    /// <summary>One player strikes for both.</summary>
    private readonly DrumlineSequence m_sequence = new(2);
    private DrumlineConfig m_config = null!;
    private DrumlineMentor? m_mentor;
    private DrumlineButton[][] m_buttons = [];
    private DrumlineOSFs m_osfs = null!;
    private DrumlineTimer m_timerDisplay = null!;
    private int m_sequencePlaybackIndex;

    /// <summary>Sequences that were played right.</summary>
    private float m_difficulty;
    private State m_state;
    private float m_timer;

    public State state => m_state;
    public float sessionScore { get; private set; }

    /// <summary>The colour that is to be struck now.</summary>
    public int expected => m_sequence.Expected;

    protected override string reportName => "drumline";

    protected override void Init(XDocument config)
    {
        activityName = "drumline-activity";
        m_config = new DrumlineConfig(config.Root!);
        m_menuManager!.SetScreen(m_isMultiPlayer ? "DrumlineMultiplayerScreen" : "DrumlineScreen");
        SetState(State.Inactive);
        DispatchLoadingComplete();
        PlayMusic(m_config.musicTrack);
    }

    protected override void Reset() => SetState(State.Inactive);

    /// <summary>Begins a session with the widgets of the screen that shows.</summary>
    /// <param name="buttons">By colour; then the first player's drum, and the second one's if there is one.</param>
    public void StartGame(DrumlineMentor mentor, DrumlineButton[][] buttons, DrumlineOSFs osfs, DrumlineTimer timerDisplay)
    {
        if (m_state != State.Inactive)
            return;
        (m_mentor, m_buttons, m_osfs, m_timerDisplay) = (mentor, buttons, osfs, timerDisplay);
        m_difficulty = 0;
        m_sequence.CreateSequence(m_config.initialSequenceLength, Stage.Random);
        PlaySound(m_config.soundStart);
        SetState(State.Intro);
    }

    /// <summary>What counts is the best session.</summary>
    public void Exit()
    {
        SetState(State.Inactive);
        DispatchActivityComplete(false);
    }

    /// <summary>Somebody strikes a drum.</summary>
    /// <param name="playerIndex">0 or 1.</param>
    public void SelectColor(int playerIndex, int color)
    {
        if (m_state != State.AwaitingInput || !m_sequence.TryStrike(playerIndex, color))
            return;
        m_mentor!.SetColor(expected, playerIndex);
        if (playerIndex >= m_buttons[color].Length)
            return;
        if (color == expected)
        {
            PlaySound(m_config.buttonSounds[playerIndex][color]);
            m_buttons[color][playerIndex].Glow(GLOW_FEEDBACK_DURATION);
        }
        else
        {
            PlaySound(m_config.soundIncorrect);
            m_buttons[color][playerIndex].BadFeedback(WRONG_SELECTION_DURATION);
        }
    }

    private void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        if (state == State.Inactive)
            sessionScore = 0;
        // Before the first session nobody has said who shows it.
        if (m_mentor == null)
            return;
        switch (state)
        {
            case State.Inactive:
                m_mentor.PlayIdleAnimation();
                SetGlow(false);
                m_osfs.HighlightNone();
                m_osfs.ShowStartOSF();
                m_timerDisplay.Hide();
                break;
            case State.Intro:
                m_osfs.HighlightNone();
                m_mentor.StopIdleAnimation();
                m_mentor.PlayIntro();
                break;
            case State.StartingSequence:
                m_osfs.HighlightMentor();
                break;
            case State.PlayingSequence:
                var color = m_sequence[m_sequencePlaybackIndex];
                PlaySound(m_config.buttonSounds[0][color]);
                m_mentor.SetColor(color, -1);
                for (var i = 0; i < m_buttons.Length; i++)
                    foreach (var drum in m_buttons[i])
                        drum.SetGlow(i == color);
                m_osfs.HighlightMentor();
                break;
            case State.PlayingSequenceInterval:
                m_mentor.ClearColor(-1);
                SetGlow(false);
                m_osfs.HighlightMentor();
                break;
            case State.StartingInput:
                m_osfs.HighlightNone();
                m_osfs.ShowPlayOSF();
                break;
            case State.AwaitingInput:
                m_sequence.ClearInput();
                m_mentor.ClearColor(-1);
                m_osfs.HighlightPlayer();
                m_timerDisplay.Show();
                m_timerDisplay.SetValue(1);
                break;
            case State.AwaitingInputInterval:
                m_osfs.HighlightPlayer();
                m_timerDisplay.Hide();
                break;
            case State.AwaitingNextSequence:
                m_osfs.HighlightNone();
                m_mentor.PlayPositiveFeedback();
                m_mentor.ClearColor(-1);
                m_timerDisplay.Hide();
                break;
            case State.Outro:
                m_timerDisplay.Hide();
                m_osfs.HighlightNone();
                PlaySound(m_config.soundEnd);
                m_mentor.ClearColor(-1);
                SetGlow(true);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Intro when !m_mentor!.introPlaying:
                PlaySequence();
                break;
            case State.StartingSequence when m_timer >= STARTING_SEQUENCE_DURATION:
                SetState(State.PlayingSequence);
                break;
            case State.PlayingSequence when m_timer >= m_config.displaySequenceDuration.GetValue(m_difficulty):
                SetState(State.PlayingSequenceInterval);
                break;
            case State.PlayingSequenceInterval when m_timer >= m_config.displaySequenceInterval.GetValue(m_difficulty):
                m_sequencePlaybackIndex++;
                if (m_sequencePlaybackIndex < m_sequence.Count)
                    SetState(State.PlayingSequence);
                else
                    StartInputPhase();
                break;
            case State.StartingInput when m_timer >= STARTING_INPUT_DURATION:
                SetState(State.AwaitingInput);
                break;
            case State.AwaitingInput:
                AwaitInput();
                break;
            case State.AwaitingInputInterval when m_timer >= AWAITING_INPUT_INTERVAL:
                if (m_sequence.IsComplete)
                {
                    m_difficulty++;
                    SetState(State.AwaitingNextSequence);
                }
                else
                    SetState(State.AwaitingInput);
                break;
            case State.AwaitingNextSequence when m_timer >= AWAITING_NEXT_SEQUENCE_DURATION:
                m_sequence.AppendSequence(m_config.sequenceIncreaseAmount.GetValueRounded(m_difficulty), Stage.Random);
                PlaySequence();
                break;
            case State.WrongSelection when m_timer >= WRONG_SELECTION_DURATION:
                SetState(State.Outro);
                break;
            case State.Outro when m_timer >= OUTRO_DURATION:
                SetState(State.Inactive);
                break;
        }
    }

    private void PlaySequence()
    {
        m_sequencePlaybackIndex = 0;
        SetState(State.StartingSequence);
    }

    private void StartInputPhase()
    {
        m_sequence.Rewind();
        SetState(State.StartingInput);
    }

    private void AwaitInput()
    {
        var inputTime = m_config.inputTime.GetValue(m_difficulty);
        m_timerDisplay.SetValue(Math.Clamp(1 - m_timer / inputTime, 0, 1));
        for (var color = 0; color < DrumlineSequence.NUM_COLORS; color++)
            if (m_isMultiPlayer)
            {
                for (var player = 0; player < s_keysOfTwo.Length; player++)
                    if (Stage.Input.WentDown(s_keysOfTwo[player][color]))
                        SelectColor(player, color);
            }
            else if (Stage.Input.WentDown(s_keysAlone[color]))
                SelectForBoth(color);
        switch (m_sequence.Judge())
        {
            case DrumlineSequence.Verdict.Right:
                IncreaseScore(1);
                m_sequence.Advance();
                SetState(State.AwaitingInputInterval);
                break;
            case DrumlineSequence.Verdict.Wrong:
                SetState(State.WrongSelection);
                break;
            case DrumlineSequence.Verdict.Open when m_timer >= inputTime:
                m_osfs.ShowLateOSF();
                SetState(State.Outro);
                break;
        }
    }

    /// <summary>Who plays alone has one drum of each colour.</summary>
    public void SelectForBoth(int color)
    {
        SelectColor(0, color);
        SelectColor(1, color);
    }

    private void IncreaseScore(float amount)
    {
        sessionScore += amount;
        if (sessionScore > score)
            SetScore(sessionScore);
    }

    private void SetGlow(bool on)
    {
        foreach (var drums in m_buttons)
            foreach (var drum in drums)
                drum.SetGlow(on);
    }
}
