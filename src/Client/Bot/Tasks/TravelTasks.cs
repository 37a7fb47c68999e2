using System.Numerics;

namespace Nuvra.Bot.Tasks;

/// <summary>One that is done when the avatar stands again.</summary>
public abstract class WalkingTask : BotTask
{
    private const float SHORTEST = 1;
    private const float STILL = 1e-5f;

    private Vector3 m_lastPosition;

    /// <summary>Metres gone in the last frame.</summary>
    protected float m_delta;

    protected static Vector3 position => avatar?.Object.Position ?? default;

    protected override void OnRun()
    {
        m_lastPosition = position;
        m_delta = 0;
    }

    protected override void OnUpdate()
    {
        m_delta = Vector3.Distance(position, m_lastPosition);
        m_lastPosition = position;
        if (m_timer > SHORTEST && m_delta < STILL)
            OnStanding();
    }

    protected abstract void OnStanding();
}

public class MoveTask : WalkingTask
{
    private const float REACH = 5;

    public override string taskName => "Move";

    protected override void OnRun()
    {
        base.OnRun();
        var random = App.stage.Random;
        avatar?.MoveTo(position - Vector3.UnitX * random.Range(-REACH, REACH) + Vector3.UnitZ * random.Range(-REACH, REACH));
    }

    protected override void OnStanding() => Done();

    public override string ToString() => $"timer={m_timer:0.0}, delta={m_delta:0.0000}";
}

/// <summary>Uses something that leads to another place, such as a door.</summary>
public class TravelByInteractionTask : WalkingTask
{
    private string m_object = "";

    public override string taskName => "TravelByInteraction";

    protected override void OnRun()
    {
        base.OnRun();
        var triggers = App.stage.Lookup.All<ActionEnterRoom>().Select(static action => action.trigger).ToHashSet();
        var doors = App.stage.Lookup.All<InteractiveObject>().Where(thing => triggers.Contains(thing.eventName)).ToList();
        if (doors.Count == 0)
        {
            Done();
            return;
        }
        var door = Draw(doors);
        m_object = door.Object.Name;
        avatar?.Interact(door);
    }

    protected override void OnStanding()
    {
        if (ChatManager.instance is not { ready: true })
            return;
        if (PopupManager.Instance is { showing: true } popups)
            popups.Back();
        Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}, object={m_object}, delta={m_delta:0.0000}";
}

public class TravelByMapTask : BotTask
{
    private static readonly string[] DESTINATIONS = ["london-landing", "viz-landing", "kruger-landing", "devad-landing"];

    private string m_dest = "";

    public override string taskName => "TravelByMap";

    protected override void OnRun()
    {
        m_dest = Draw(DESTINATIONS);
        ChatManager.instance?.EnterRoom(m_dest, null);
    }

    protected override void OnUpdate()
    {
        if (ChatManager.instance is { ready: true })
            Done();
    }

    public override string ToString() => $"timer={m_timer:0.0}, destination={m_dest}";
}
