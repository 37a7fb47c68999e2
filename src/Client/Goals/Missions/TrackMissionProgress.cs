namespace Nuvra.Client.Goals;

/// <summary>Listens for the event of one open goal.</summary>
public class TrackMissionProgress : Component
{
    public string triggerEvent { get; set; } = "";
    public string missionId { get; set; } = "";
    public string goalId { get; set; } = "";

    protected override void OnEnabled() => EventDispatcher.OnEvent += OnEvent;

    protected override void OnDisabled() => EventDispatcher.OnEvent -= OnEvent;

    private void OnEvent(string eventName)
    {
        // An earlier listener may have ended the whole mission during this very event.
        if (triggerEvent.Length == 0 || triggerEvent != eventName || Destroyed)
            return;
        if (MissionManager.instance is { } missions && missions.isMissionStarted(missionId))
            missions.UpdateMissionProgress(missionId, goalId, Object);
        else
            EventManager.instance?.UpdateMissionProgress(missionId, goalId, Object);
    }
}
