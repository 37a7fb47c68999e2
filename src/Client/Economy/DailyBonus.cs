namespace Nuvra.Client.Economy;

/// <summary>The daily bonus as the server answers it.</summary>
public sealed class DailyBonusModel
{
    public bool claimed { get; set; }
    public int currentDay { get; set; }
    public RewardModel[]? rewards { get; set; }
}

/// <summary>NOT BUILT YET: pays the bonus of the day. It never does.</summary>
public class DailyBonusManager : ManagerBase
{
    public static DailyBonusManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    /// <summary>There is something to claim today.</summary>
    public bool shouldDisplay => false;

    public void DispatchClaimed() { }

    public void ClearData() { }

    /// <summary>Asks the server anew what there is today.</summary>
    public void UpdateData() { }
}
