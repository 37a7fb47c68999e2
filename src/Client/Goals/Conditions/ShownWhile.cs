namespace Nuvra.Client.Goals;

/// <summary>What lies below it shows while the condition beside it holds.</summary>
public class ShownWhile : Component
{
    [Bind(".")] private ConditionBase m_condition = null!;

    protected override void OnFrameStep()
    {
        var holds = m_condition.IsMatched();
        foreach (var thing in Object.Children)
            if (thing.Active != holds)
                thing.Active = holds;
    }
}
