namespace Nuvra.Client.World;

/// <summary>Fetches the list of realms when it is wanted, again and again until it comes.</summary>
public class RealmsManager : ManagerBase<RealmsManager>
{
    /// <summary>Nothing fills this in: the rooms of all realms have the same names.</summary>
    public sealed class SelectedRealm
    {
        public string name { get; } = "";
        public string guid { get; } = "";
    }

    private const float POLL_RETRY_TIME = 1;

    private bool m_shouldRequest;
    private bool m_requesting;
    private double m_nextRequestTime;

    public static event Action<RealmModel[]>? OnRealmListUpdated;
    public static event Action? OnRequestingRealms;

    public RealmModel[] realms { get; private set; } = [];

    public SelectedRealm selectedRealm { get; } = new();

    /// <summary>A realm's name as the player reads it. The name itself is part of addresses and stays as it is.</summary>
    public static string GetDisplayName(string realm) =>
        StringManager.Instance?.GetString($"REALM_{realm.ToUpperInvariant().Replace(' ', '_')}") ?? HebrewInput.HebrewFix(realm);

    protected override void OnInit() => SetReady();

    public void GetRealms()
    {
        m_shouldRequest = true;
        if (m_requesting)
            return;
        OnRequestingRealms?.Invoke();
        m_requesting = true;
        RealmAPI.GetRealms(OnResponse);
    }

    /// <summary>Stops asking; an answer that is on its way is still announced.</summary>
    public void StopGetRealms() => m_shouldRequest = false;

    protected override void OnFrameStep()
    {
        if (m_shouldRequest && !m_requesting && App.Clock.RealTime > m_nextRequestTime)
            GetRealms();
    }

    private void OnResponse(bool success, RealmModel[]? answer)
    {
        m_requesting = false;
        if (!success || answer == null)
        {
            m_nextRequestTime = App.Clock.RealTime + POLL_RETRY_TIME;
            return;
        }
        // Before anybody hears of the list: who cannot use it asks again at once.
        m_shouldRequest = false;
        realms = answer;
        OnRealmListUpdated?.Invoke(realms);
    }
}
