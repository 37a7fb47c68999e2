namespace Nuvra.Activities.Riddle;

/// <summary>Tells the three meerkats what to do, one after the other.</summary>
public class DailyRilddleSurikatesManager : StateComponent<DailyRilddleSurikatesManager.State>
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        StartInto = 3,
        Intro1 = 4,
        Intro2 = 5,
        Intro3 = 6,
        Success1 = 7,
        Success2 = 8,
        Success3 = 9,
        Failure = 10,
        Reset = 11,
        StartSuccess = 12,
    }

    private const float BEFORE_INTRO = 1;
    private const float BETWEEN_TWO = 0.5f;

    [Bind("Surikate1")] private DailyRiddleSurikate m_surikateLeft = null!;
    [Bind("Surikate2")] private DailyRiddleSurikate m_surikateRight = null!;
    [Bind("Surikate3")] private DailyRiddleSurikate m_surikateTop = null!;
    private DailyRiddleConfig m_config = null!;
    private float m_successTimer;
    private float m_successRandomDelay;

    public bool isIdle => m_state == State.Idle;

    private DailyRiddleSurikate[] All => [m_surikateLeft, m_surikateRight, m_surikateTop];

    public void Init(DailyRiddleConfig config)
    {
        m_config = config;
        Array.ForEach(All, static meerkat => meerkat.Init());
    }

    public void ShowIntro() => SetState(State.StartInto);

    public void Success()
    {
        m_successTimer = 0;
        SetState(State.Success1);
    }

    public void Incorrect() => SetState(State.Failure);

    public void Reset() => SetState(State.Reset);

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.StartInto:
                Array.ForEach(All, static meerkat => meerkat.Hide());
                break;
            case State.Intro1:
                ActivityBase.PlaySound(m_config.SoundTags[DailyRiddleConfig.Sounds.SurikateAppear]);
                m_surikateLeft.Show();
                m_surikateTop.Show();
                break;
            case State.Intro2:
                m_surikateRight.Show();
                break;
            case State.Success1:
                Cheer(m_surikateLeft, DailyRiddleSurikate.BaloonType.Correct);
                break;
            case State.Success2:
                Cheer(m_surikateRight, DailyRiddleSurikate.BaloonType.Correct);
                break;
            case State.Success3:
                Cheer(m_surikateTop, DailyRiddleSurikate.BaloonType.EmoticonCorrect);
                break;
            case State.Failure:
                Array.ForEach(All, static meerkat => meerkat.HalfHide());
                m_surikateLeft.Speak(DailyRiddleSurikate.BaloonType.Incorrect);
                m_surikateRight.Speak(DailyRiddleSurikate.BaloonType.Incorrect);
                m_surikateTop.Speak(DailyRiddleSurikate.BaloonType.EmoticonWrong);
                break;
            case State.Reset:
                Array.ForEach(All, static meerkat => meerkat.ReShow());
                break;
        }
    }

    private void Cheer(DailyRiddleSurikate meerkat, DailyRiddleSurikate.BaloonType words)
    {
        meerkat.Speak(words);
        meerkat.Bob();
        m_successRandomDelay = Stage.Random.Range(0.1f, 0.3f);
    }

    protected override void OnStep()
    {
        m_successTimer += App.Clock.Delta;
        switch (m_state)
        {
            case State.StartInto when m_timer >= BEFORE_INTRO:
                SetState(State.Intro1);
                break;
            case State.Intro1 when m_timer >= BETWEEN_TWO:
                SetState(State.Intro2);
                break;
            case State.Intro2:
                SetState(State.Intro3);
                break;
            case State.Success1 when m_timer > m_successRandomDelay:
                SetState(State.Success2);
                break;
            case State.Success2 when m_timer > m_successRandomDelay:
                SetState(State.Success3);
                break;
            case State.Intro3 or State.Reset when m_surikateTop.isIdle:
            case State.Success3 when m_successTimer >= m_config.DelayBeforeRewardPopup:
            case State.Failure when m_timer > m_config.DelayBeforeRestartRound:
                SetState(State.Idle);
                break;
        }
    }
}
