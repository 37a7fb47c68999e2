namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: the box that opens every few hours. It stays hidden.</summary>
public class TimedLootboxUI : Component
{
    public void Init() => Object.Active = false;
}

/// <summary>NOT BUILT YET: keeps the time of that box and pays it out. It never does.</summary>
public class TimedLootboxManager : ManagerBase
{
    public static TimedLootboxManager? instance { get; private set; }

    /// <summary>Called after the reward of a box was given.</summary>
    public Action? OnLootboxClaimed { get; set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;
}
