using System.Numerics;

namespace Nuvra.Activities.Diner;

/// <summary>A guest: one of the figures below "Sprite", which has a clip for each expression, and one for walking in.</summary>
public abstract class CounterCustomer : StateComponent<CounterCustomer.State>
{
    public enum Expression
    {
        Patient = 1,
        Upset = 2,
        Angry = 3,
        Happy = 4,
    }

    public enum State
    {
        Idle = 0,
        StartToTarget = 1,
        TargetToEnd = 2,
    }

    private const string COMING = "Coming";

    [Bind("Sprite")] private SceneObject m_customer = null!;
    [Bind("StartPosition")] private SceneObject m_start = null!;
    [Bind("TargetPosition")] private SceneObject m_target = null!;
    [Bind("EndPosition")] private SceneObject m_end = null!;
    private ClipPlayer m_figure = null!;
    private Vector3 m_startPos;
    private Vector3 m_targetPos;
    private float m_totalTime;
    private int m_types;

    public event Action? ReachedTargetEvent;

    public Expression CurrentExpression { get; private set; }

    public void Init(float totalTime, int types)
    {
        m_totalTime = totalTime;
        m_types = types;
        SetRandomType();
    }

    public void SetRandomType()
    {
        var name = $"customer_00{Stage.Random.Range(1, m_types + 1)}_00";
        foreach (var figure in m_customer.Children)
            figure.Active = figure.Name == name;
        m_figure = m_customer.Child(name)!.GetAll<ClipPlayer>(withInactive: true).First();
    }

    public void SetExpression(Expression expression)
    {
        CurrentExpression = expression;
        m_figure.CrossFade(expression.ToString());
    }

    /// <summary>Shows something else for a moment.</summary>
    public void React(string clip)
    {
        m_figure.CrossFade(clip, 0.1f);
        m_figure.Queue(CurrentExpression.ToString());
    }

    /// <summary>Patient, and not yet there.</summary>
    public void Reset()
    {
        SetExpression(Expression.Patient);
        m_customer.LocalPosition = m_start.LocalPosition;
    }

    public void MoveToTarget() => SetState(State.StartToTarget);

    public void MoveToEnd() => SetState(State.TargetToEnd);

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.StartToTarget:
                (m_startPos, m_targetPos) = (m_start.LocalPosition, m_target.LocalPosition);
                m_figure.Play(COMING);
                break;
            case State.TargetToEnd:
                (m_startPos, m_targetPos) = (m_customer.LocalPosition, m_end.LocalPosition);
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state == State.Idle)
            return;
        m_customer.LocalPosition = Vector3.Lerp(m_startPos, m_targetPos, Easing.Apply(0, 1, m_timer, m_totalTime, EasingType.IN_OUT_QUADRATIC));
        if (m_timer < m_totalTime)
            return;
        if (m_state == State.StartToTarget)
            SetExpression(CurrentExpression);
        SetState(State.Idle);
        ReachedTargetEvent?.Invoke();
    }
}
