namespace Nuvra.Client.Activities;

/// <summary>NOT BUILT YET: finds a second player and plays with them. It stays idle.</summary>
public class MultiplayerActivityManager : ManagerBase
{
    public static MultiplayerActivityManager? instance { get; private set; }

    /// <summary>The games for two.</summary>
    public IReadOnlyList<string> activityIds => [];

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void StartActivity(string activityId) => ComingSoon.Tell();

    public void JoinActivity(int session) => ComingSoon.Tell();

    public void StopAndSaveMusicState() { }
}
