namespace Nuvra.Client.Goals;

/// <summary>Does one thing when its event comes. Other events make it ready again, or call it off.</summary>
public abstract class ActionBase : RuleBase
{
    public enum State
    {
        Listening = 0,
        Consumed = 1,
        Aborted = 2,
    }

    private State m_state;

    [Field] public string trigger { get; set; } = "";
    public string reset { get; set; } = "";
    public string abort { get; set; } = "";

    /// <summary>Stays ready after it did its thing.</summary>
    [Field] public bool repeating { get; set; }

    protected abstract void InvokeAction();

    protected override void OnEnabled() => EventDispatcher.OnEvent += OnEvent;

    protected override void OnDisabled() => EventDispatcher.OnEvent -= OnEvent;

    public void OnEvent(string eventName)
    {
        // An empty name stands for no event at all.
        if (eventName.Length == 0)
            return;
        if (m_state != State.Listening)
        {
            if (eventName == reset)
                m_state = State.Listening;
        }
        else if (eventName == trigger)
        {
            InvokeAction();
            if (!repeating)
                m_state = State.Consumed;
        }
        else if (eventName == abort)
            m_state = State.Aborted;
    }
}

/// <summary>Gives an object of a zone what its script wants it to do.</summary>
public static class ActionBaseMapping
{
    private static readonly Dictionary<string, Type> s_kinds = new()
    {
        ["EnterRoom"] = typeof(ActionEnterRoom),
        ["EnterDefaultLanding"] = typeof(ActionEnterDefaultLanding),
        ["EnterPlayerRoom"] = typeof(ActionEnterPlayerRoom),
        ["UpgradePlayerRoom"] = typeof(ActionUpgradePlayerRoom),
        ["StartStoryline"] = typeof(ActionStartStoryline),
        ["StartActivity"] = typeof(ActionStartActivity),
        ["PlaySound"] = typeof(ActionPlaySound),
        ["PlayEffect"] = typeof(ActionPlayEffect),
        ["SetTrackedEvent"] = typeof(ActionSetTrackedEvent),
        ["ActionSetScreen"] = typeof(ActionSetScreen),
        ["ActionShowPopup"] = typeof(ActionShowPopup),
        ["ActionShowWebPage"] = typeof(ActionShowWebPage),
        ["GivePresent"] = typeof(ActionGivePresent),
        ["JoinMultiplayer"] = typeof(ActionJoinMultiplayer),
    };

    public static ActionBase? AttachAction(SceneObject target, ZoneLayoutAction node)
    {
        if (!s_kinds.TryGetValue(node.type, out var kind))
            return null;
        var action = (ActionBase)target.Add(kind);
        (action.trigger, action.reset, action.abort, action.repeating) = (node.trigger, node.reset, node.abort, node.repeating);
        action.SetDataString(node.data);
        return action;
    }
}
