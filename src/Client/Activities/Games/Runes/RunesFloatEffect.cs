namespace Nuvra.Activities.Runes;

/// <summary>The slow rise and fall of a stone while one looks for pairs.</summary>
public class RunesFloatEffect : StateComponent<RunesFloatEffect.State>
{
    public enum State
    {
        Disabled = 0,
        FloatUp = 1,
        FloatDown = 2,
    }

    private RunesSettings m_settings = null!;
    private float m_originZ;
    private float m_targetZ;
    private float m_currentFloatTime;

    public void Init(RunesSettings settings)
    {
        m_settings = settings;
        SetState(State.Disabled);
    }

    public void StartFloating() => SetState(Stage.Random.Range(0f, 1f) > 0.5f ? State.FloatUp : State.FloatDown);

    protected override void OnEnter(State state)
    {
        if (state == State.Disabled)
            return;
        m_currentFloatTime = Stage.Random.Range(m_settings.floatTimeMin, m_settings.floatTimeMax);
        m_originZ = Object.LocalPosition.Z;
        var amount = Stage.Random.Range(m_settings.floatMin, m_settings.floatMax);
        m_targetZ = state == State.FloatUp ? Math.Min(m_originZ + amount, m_settings.floatMax) : Math.Max(m_originZ - amount, m_settings.floatMin);
    }

    protected override void OnStep()
    {
        if (m_state == State.Disabled)
            return;
        Object.LocalPosition = Object.LocalPosition with { Z = Easing.Apply(m_originZ, m_targetZ, Math.Min(m_timer, m_currentFloatTime), m_currentFloatTime, EasingType.IN_OUT_BACK) };
        if (m_timer >= m_currentFloatTime)
            SetState(m_state == State.FloatUp ? State.FloatDown : State.FloatUp);
    }
}
