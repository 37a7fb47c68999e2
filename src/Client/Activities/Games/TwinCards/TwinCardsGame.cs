using System.Numerics;

namespace Nuvra.Activities.TwinCards;

public class TwinCardsGame : StateComponent<TwinCardsGame.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        ShowCard = 2,
        Idle = 3,
        MoveToCard1 = 4,
        Mistake = 5,
        Delaying = 6,
        Done = 7,
    }

    /// <summary>Seconds in which one reads that the time is up.</summary>
    private const float ENDING_TIME = 3;

    /// <summary>Each right tap in a row sounds a step higher, up to an octave.</summary>
    private const float PITCH_STEP = 0.06f;

    /// <summary>So many in a row, and then again so many, are worth a cheer.</summary>
    private const int CHEERED_STREAK = 5;

    [Bind("CardOriginal")] private TwinCardsCard m_card1 = null!;
    [Bind("Card")] private TwinCardsCard m_card2 = null!;
    [Bind] private Moments m_marks = null!;
    [Bind("/Place/Host")] private Onlooker m_host = null!;
    [Bind("/Interface/TwinCardsScreen")] private TwinCardsScreen m_screen = null!;
    private TwinCardsActivity m_activity = null!;
    private int m_depth;
    private bool m_isFirstPair;

    /// <summary>Holds the things, whose names contain "Asset".</summary>
    [Field] public Atlas? atlas { get; set; }

    public TwinCardsConfig Config { get; private set; } = null!;
    public TwinCardsRules Rules { get; private set; } = null!;

    /// <summary>How much of the time is over; it ends a second after the clock shows 0.</summary>
    public float PlayedShare => 1 - (m_screen.SecondsLeft + 1) / (Config.Settings.Time + 1f);

    public void Init(TwinCardsActivity activity, TwinCardsConfig config)
    {
        m_activity = activity;
        Config = config;
        Rules = new TwinCardsRules([.. atlas!.Sprites.Select(static sprite => sprite.Name).Where(static name => name.Contains("Asset", StringComparison.Ordinal))], Stage.Random);
        m_card1.Init(config.Settings.CardSpeed, OnSpriteClicked);
        m_card2.Init(config.Settings.CardSpeed, OnSpriteClicked);
        ActivityBase.PlayMusic(config.AudioIds.Music);
        StartGame();
    }

    public void StartGame()
    {
        ActivityBase.PlaySound(Config.AudioIds.Intro);
        m_host.SetMood("Waiting");
        SetState(State.Init);
    }

    /// <summary>Once a second while the time runs.</summary>
    public void OnTime(int secondsLeft)
    {
        if (secondsLeft > 10)
            return;
        m_host.SetMood("HoldingBreath");
        ActivityBase.PlaySound(Config.AudioIds.Tick);
    }

    public void EndGame()
    {
        // With the time up it was heard already.
        if (m_state is not (State.Done or State.Disabled))
            ActivityBase.PlaySound(Config.AudioIds.Lose);
        SetState(State.Disabled);
        m_screen.End();
        m_activity.Abort();
    }

    protected override void OnEnter(State state)
    {
        m_screen.SetOverlay(state != State.Idle);
        switch (state)
        {
            case State.Init:
                m_isFirstPair = true;
                Rules.Deal();
                m_card1.SetSprites(Rules.Left);
                m_card1.StandAtLeft();
                m_card2.SetSprites(Rules.Right);
                m_card2.Object.Active = false;
                m_screen.Begin(Config, () => SetState(State.ShowCard));
                break;
            case State.ShowCard:
                m_card2.Object.Active = true;
                m_card2.Show(++m_depth);
                ActivityBase.PlaySound(Config.AudioIds.Slide);
                break;
            case State.MoveToCard1:
                m_card2.SetState(TwinCardsCard.State.MoveToCard1);
                break;
            case State.Done:
                m_host.SetMood("Bowing");
                ActivityBase.PlaySound(Config.AudioIds.Lose);
                m_screen.ShowDone(Config.Strings.Done);
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.ShowCard when !m_card2.Moving:
            case State.Mistake when m_timer >= Config.Settings.Mistake:
                SetState(State.Idle);
                break;
            case State.MoveToCard1 when !m_card2.Moving:
                SetNewCardSprites();
                SetState(State.ShowCard);
                break;
            case State.Done when m_timer >= ENDING_TIME:
                EndGame();
                break;
        }
    }

    /// <summary>The card that is covered now becomes the next one.</summary>
    private void SetNewCardSprites()
    {
        m_isFirstPair = false;
        Rules.Next();
        (m_card1, m_card2) = (m_card2, m_card1);
        m_card2.SetSprites(Rules.Right);
    }

    private void OnSpriteClicked(TwinCardsCard card, string name, Vector3 position)
    {
        if (m_state != State.Idle)
            return;
        if (m_isFirstPair && card == m_card1)
        {
            // The first card of all only shows what to look for.
            card.PointOut(name);
            return;
        }
        var place = m_marks.Object.FromWorld(position);
        var isMatch = Rules.Tap(name);
        m_screen.SetScore(Rules.Score, Rules.Multiplier);
        if (isMatch)
        {
            m_card1.PointOut(name);
            m_card2.PointOut(name);
            m_marks.Play("Match", place, $"+{Rules.Multiplier}");
            var isStreak = (Rules.Multiplier - 1) % CHEERED_STREAK == 0;
            m_host.React(isStreak ? "Cheering" : "Nodding", strong: isStreak);
            ActivityBase.PlaySound(Config.AudioIds.Match, Math.Min(2, 1 + (Rules.Multiplier - 2) * PITCH_STEP));
            SetState(State.MoveToCard1);
        }
        else
        {
            m_marks.Play("Mistake", place);
            m_host.React("Sorry");
            ActivityBase.PlaySound(Config.AudioIds.Mistake);
            SetState(State.Mistake);
        }
    }
}
