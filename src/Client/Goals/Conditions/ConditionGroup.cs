namespace Nuvra.Client.Goals;

/// <summary>Conditions of a zone that raise an event together, in every frame in which they hold.</summary>
public class ConditionGroup : Component
{
    public enum Operand
    {
        And = 0,
        Or = 1,
    }

    private List<ConditionBase>? m_conditions;

    public string eventName { get; set; } = "";
    public Operand operand { get; set; }

    protected override void OnStarted() => m_conditions = Object.GetAll<ConditionBase>();

    protected override void OnLateStep()
    {
        if (IsMatched())
            EventDispatcher.Dispatch(eventName);
        foreach (var condition in m_conditions!)
            condition.OnLateUpdate();
    }

    /// <summary>Asks only as many as it takes to know.</summary>
    public bool IsMatched() => m_conditions != null
        && (operand == Operand.And ? m_conditions.TrueForAll(static condition => condition.IsMatched()) : m_conditions.Exists(static condition => condition.IsMatched()));
}
