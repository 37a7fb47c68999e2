namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: turns experience into levels. Nobody earns any.</summary>
public class PlayerLevelManager : ManagerBase
{
    /// <summary>Level's zone group, or "general", and its new value.</summary>
    public static event Action<string, int>? OnAvatarLevelUp;
    public static event Action<string, int>? OnXpChange;

    public static PlayerLevelManager? instance { get; private set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    /// <summary>Experience needed for each level of a zone group.</summary>
    public int[] GetLevelsAtZone(string zone) => [0];

    public void AddExpToCurrentPlayer(string expId, int amount) { }

    /// <summary>Picture of the rank that a general level belongs to.</summary>
    public string GetBadgeSpriteName(int level) => "";

    protected static void RaiseLevelUp(string expId, int newLevel) => OnAvatarLevelUp?.Invoke(expId, newLevel);

    protected static void RaiseXpChange(string expId, int newLevel) => OnXpChange?.Invoke(expId, newLevel);
}

/// <summary>NOT BUILT YET: the bar of the general level. It stays hidden.</summary>
public class ProgressionBar : Component
{
    public void Init() => Object.Active = false;

    public void UpdateData() { }
}

/// <summary>NOT BUILT YET: the bar of the city's level. It stays hidden.</summary>
public class LocalXpProgressionBar : Component
{
    public void Init() => Object.Active = false;

    public void CheckForChangeXp() { }

    public void Reset() { }
}
