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

/// <summary>NOT BUILT YET: gives an object of a zone what its script wants it to do. It does nothing.</summary>
public static class ActionBaseMapping
{
    public static void AttachAction(SceneObject target, ZoneLayoutAction node) { }
}

/// <summary>NOT BUILT YET: gives an object of a zone a condition of its script. It has none.</summary>
public static class ConditionBaseMapping
{
    public static void AttachCondition(SceneObject target, ZoneLayoutCondition node) { }
}
