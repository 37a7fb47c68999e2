/*
 * Decides whether to ask for a rating, shows the question and remembers the answer. OnInit keeps
 * the decision in Object.Active, with MayAsk loading the store address, the stored count and the
 * minimum rank on the way. ShowPopup passes the address to RateUsPopup, whose Close reports back
 * to RateUsPopupClosed; that saves the answer and switches the object off until Teardown.
 */
namespace Nuvra.Client.Economy;

/// <summary>
/// Asks now and then, on phones and tablets, whether the player would rate the game in the store. While its own object is
/// active it may still ask in this session.
/// </summary>
public class RateUsPopupManager : ManagerBase
{
    /// <summary>The record's tracked event that counts how often the player said no.</summary>
    public const string TRACKED_EVENT = "ratePopup";

    /// <summary>
    /// Stored in the same tracked event as the count of refusals, so it must stay outside the range
    /// of counts.
    /// </summary>
    private const int NEVER_AGAIN = -1;

    private string m_storeURL = "";
    private int m_trackedValue;
    private int m_minimumLevel;

    public static RateUsPopupManager? Instance { get; private set; }

    protected override void OnInit()
    {
        // MayAsk can save to the record, so it comes last: it runs only on mobile and with a
        // record at hand.
        Object.Active = App.platform.IsMobile && Player.instance?.avatar?.data is { } record && MayAsk(record);
        SetReady();
    }

    protected override void CreateGlobalInstance() => Instance = this;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private bool MayAsk(AvatarModel record)
    {
        m_storeURL = GatewayClient.instance.storeUrl;
        m_trackedValue = record.GetTrackedEvent(TRACKED_EVENT);
        m_minimumLevel = Read("min_level_for_popup");
        // Tested first, because -1 would also pass as less than the allowed repeats.
        if (m_trackedValue == NEVER_AGAIN)
            return false;
        // With 3 repeats allowed, counts 0 to 2 may ask, given the avatar's age; a count of 3 is
        // replaced by NEVER_AGAIN for good.
        if (m_trackedValue < Read("max_repeats_for_popup"))
            return record.GetAgeInDays() >= Read("min_avatar_age_for_popup");
        Save(NEVER_AGAIN);
        return false;
    }

    private static int Read(string key) => Config.Instance?.GetValue(key, 0) ?? 0;

    /// <summary>Asks, if the player has come far enough.</summary>
    public void ShowPopup()
    {
        // Without a player or record the comparison with null is false, and nothing is shown.
        if (Player.instance?.avatar?.data?.GetRank() >= m_minimumLevel)
            PopupManager.Instance?.Show("RateUsPopup", RateUsPopupClosed, m_storeURL, false);
    }

    /// <summary>The next login decides anew.</summary>
    public void Teardown()
    {
        Object.Active = true;
        m_initialized = false;
    }

    private void RateUsPopupClosed(bool canceled, string[]? param)
    {
        // A refusal turns 1 into 2; OK ends the asking for good, whether or not a rating follows.
        Save(canceled ? m_trackedValue + 1 : NEVER_AGAIN);
        Object.Active = false;
    }

    private void Save(int value)
    {
        m_trackedValue = value;
        Player.instance?.avatar?.data?.SetTrackedEvent(TRACKED_EVENT, value);
        Player.instance?.Save();
    }
}

/// <summary>Asks for a rating, and leads to the store.</summary>
public class RateUsPopup : PopupBase
{
    [Bind] private Label m_titleLabel = null!;
    [Bind] private Label m_bodyLabel = null!;
    [Bind] private Label m_okLabel = null!;
    [Bind] private Label m_cancelLabel = null!;
    private string m_storeURL = "";

    protected override void OnInit() { }

    protected override void OnShow(string? param)
    {
        if (!string.IsNullOrEmpty(param))
            m_storeURL = param;
        HebrewInput.SetLabelReversed(StringManager.Format("RATE_US_POPUP__TITLE"), ref m_titleLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("RATE_US_POPUP__BODY"), ref m_bodyLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("RATE_US_POPUP__OK"), ref m_okLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("RATE_US_POPUP__CANCEL"), ref m_cancelLabel);
    }

    protected override void OnHide() { }

    protected override void OnUpdate()
    {
        // Escape counts as a refusal, like CancelButton.
        if (Stage.Input.WentDown(Key.Escape))
            Close(canceled: true);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "OkButton")
            App.platform.OpenBrowser(m_storeURL);
        if (name is "OkButton" or "CancelButton")
            Close(canceled: name == "CancelButton");
    }

    private void Close(bool canceled)
    {
        // The callback runs only after the popup has been left, from a copy taken beforehand.
        var callback = m_callback;
        m_popupManager?.Back();
        callback?.Invoke(canceled, null);
    }
}
