using System.Xml.Linq;

namespace Nuvra.Activities.Diner;

/// <summary>Guests, their patience, napkins and levels. What is ordered, and when it is right, is the counter's own.</summary>
public abstract class CounterGame : StateComponent<CounterGame.State>
{
    public enum State
    {
        Disabled = 0,

        /// <summary>A guest walks in.</summary>
        Init = 1,

        /// <summary>The guest waits, and the player works.</summary>
        Running = 2,

        /// <summary>Between two guests.</summary>
        Delaying = 3,
        Checking = 4,

        /// <summary>After a wrong tray.</summary>
        Pausing = 5,

        /// <summary>Patience is at its end.</summary>
        Losing = 6,
        Winning = 7,
    }

    /// <summary>Guests who may leave hungry.</summary>
    public const int STRIKES = 3;

    private const float UPSET_FROM = 0.5f;

    protected bool m_correct;
    protected float m_patienceTotal;

    /// <summary>Seconds that are gone, with what mistakes have cost.</summary>
    protected float m_patienceCurrent;
    [Bind("Overlay")] private SceneObject m_overlay = null!;
    [Bind("/")] private CounterActivity m_activity = null!;
    [Field] private Color m_green = Color.Parse("#4CC94A");
    [Field] private Color m_yellow = Color.Parse("#FFC62B");
    [Field] private Color m_red = Color.Parse("#F54848");
    private int m_strikes;

    /// <summary>Guests served since the level began.</summary>
    private int m_customerCount;

    /// <summary>A guest is still on the way out.</summary>
    private bool m_delaying;

    public int Score { get; private set; }

    /// <summary>Where guests, patience and points show.</summary>
    public abstract CounterScreen screen { get; }
    public abstract CounterConfig config { get; }

    /// <summary>Its place in the list.</summary>
    protected int level { get; private set; }

    protected CounterCustomer customer => screen.Customer;

    /// <summary>Reads the settings and begins the first game.</summary>
    /// <exception cref="FormatException">Nobody could play with them.</exception>
    public void Init(XElement root)
    {
        Read(root);
        if (config.FindFaults().FirstOrDefault() is { } fault)
            throw new FormatException(fault);
        customer.Init(config.Common.CustomerTime, config.Common.CustomerTypes);
        customer.ReachedTargetEvent += ReachedTarget;
        Reset();
        StartGame();
    }

    public virtual void Reset()
    {
        level = m_strikes = m_customerCount = Score = 0;
        Clear();
        screen.Reset();
    }

    public void StartGame()
    {
        ActivityBase.PlaySound(config.AudioIds.Intro);
        SetState(State.Init);
    }

    protected abstract void Read(XElement root);

    /// <summary>Takes away the order and what is on the tray.</summary>
    protected abstract void Clear();

    /// <summary>A guest sets out.</summary>
    protected virtual void OnComing() { }

    /// <summary>A guest has come to the counter and orders.</summary>
    protected abstract void OnArrived();

    /// <summary>A guest has got what was ordered.</summary>
    protected abstract void OnServed();

    /// <summary>By how much the seconds left are multiplied.</summary>
    protected abstract int worth { get; }

    /// <summary>What follows on a tray that is not right.</summary>
    protected abstract State afterMistake { get; }

    protected override void OnEnter(State state)
    {
        if (state is State.Init or State.Delaying or State.Losing or State.Winning)
            Cover(true);
        switch (state)
        {
            case State.Init:
                OnComing();
                m_patienceCurrent = 0;
                screen.ShowPatience(1, m_green);
                customer.SetRandomType();
                customer.Reset();
                customer.MoveToTarget();
                ActivityBase.PlaySound(config.AudioIds.NewCustomer);
                break;
            case State.Running:
                Cover(false);
                break;
            case State.Losing or State.Delaying:
                Clear();
                break;
            case State.Winning:
                Win();
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Running:
                Wait();
                break;
            case State.Checking:
                SetState(m_correct ? State.Winning : afterMistake);
                break;
            case State.Winning when !m_delaying:
                SetState(State.Delaying);
                break;
            case State.Losing when m_strikes < STRIKES:
                m_delaying = true;
                SetState(State.Delaying);
                break;
            case State.Losing when m_timer >= config.Common.Delay:
                ActivityBase.PlaySound(config.AudioIds.Lose);
                m_activity.Abort();
                break;
            case State.Delaying when !m_delaying && m_timer >= config.Common.Delay:
                SetState(State.Init);
                break;
        }
    }

    /// <summary>Keeps presses from the counter.</summary>
    protected void Cover(bool covered) => m_overlay.Active = covered;

    /// <summary>Goes to the next level once enough guests were served; the last one lasts for ever.</summary>
    protected void StepLevel()
    {
        if (m_customerCount != config.AllLevels[level].customers || level == config.AllLevels.Count - 1)
            return;
        m_customerCount = 0;
        level++;
    }

    /// <summary>The seconds left, as whole points.</summary>
    /// <param name="left">Share of the patience, 0 to 1.</param>
    public static int Points(float left, float patience, int worth) => (int)MathF.Round(left * patience * worth);

    private void ReachedTarget()
    {
        if (m_state is State.Delaying or State.Winning)
            m_delaying = false;
        if (m_state != State.Init)
            return;
        OnArrived();
        SetState(State.Running);
    }

    private void Wait()
    {
        m_patienceCurrent += App.Clock.Delta;
        var left = 1 - m_patienceCurrent / m_patienceTotal;
        if (left <= 0)
        {
            screen.ShowPatience(0, m_red);
            Lose();
        }
        else if (left > UPSET_FROM)
            screen.ShowPatience(left, Blend(m_green, m_yellow, m_timer / (m_patienceTotal * UPSET_FROM)));
        else
        {
            screen.ShowPatience(left, Blend(m_yellow, m_red, (m_timer + 0.5f) / m_patienceTotal));
            if (customer.CurrentExpression == CounterCustomer.Expression.Upset)
                return;
            customer.SetExpression(CounterCustomer.Expression.Upset);
            ActivityBase.PlaySound(config.AudioIds.UpsetCustomer);
        }
    }

    private static Color Blend(Color from, Color to, float part) => Color.Lerp(from, to, Math.Clamp(part, 0, 1));

    private void Lose()
    {
        screen.SetStrikes(++m_strikes);
        customer.SetExpression(CounterCustomer.Expression.Angry);
        ActivityBase.PlaySound(config.AudioIds.AngryCustomer);
        customer.MoveToEnd();
        SetState(State.Losing);
    }

    private void Win()
    {
        var points = Points(1 - m_patienceCurrent / m_patienceTotal, m_patienceTotal, worth);
        Score += points;
        screen.SetScore(Score, points);
        customer.SetExpression(CounterCustomer.Expression.Happy);
        ActivityBase.PlaySound(config.AudioIds.HappyCustomer);
        customer.MoveToEnd();
        m_customerCount++;
        m_delaying = true;
        OnServed();
    }
}
