namespace Nuvra.Client.Activities;

/// <summary>NOT BUILT YET: what every mini-game derives from.</summary>
public abstract class ActivityBase : Component
{
    /// <summary>A game ended before its end.</summary>
    public static event Action? OnActivityAborted;

    protected static void RaiseActivityAborted() => OnActivityAborted?.Invoke();
}

/// <summary>NOT BUILT YET: runs mini-games. It starts none.</summary>
public class ActivityManager : ManagerBase
{
    public static ActivityManager? instance { get; private set; }

    public bool inActivity => false;

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void StartActivity(string activityId, bool isMultiplayer) { }

    public void ShowStartActivityDialog(string activityId) => ComingSoon.Tell();

    public void StopActivity() { }
}

/// <summary>NOT BUILT YET: the screens of the running mini-game. There are none.</summary>
public static class ActivitiesMenuManager
{
    public static void Register(string name, MenuScreen? menuScreen) { }
}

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
