namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: conditions of a zone that raise an event together.</summary>
public class ConditionGroup
{
    public enum Operand
    {
        And = 0,
        Or = 1,
    }
}
