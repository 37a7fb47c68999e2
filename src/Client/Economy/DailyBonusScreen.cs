/*
 * Leads the player from waiting for the daily bonus to seeing the round and claiming the present
 * day. OnInit binds the slots, and OnFrameStep moves the state on: it waits for the manager's
 * data, fills and marks the slots, then waits for their pictures. The claim button works in every
 * state, but GiveReward pays only once the data has been taken over. The model comes from
 * DailyBonusManager, which also notes the payment and reports it to the server. DailyBonusDayState
 * switches the look of a single day.
 */
using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>Shows the five days of a round, and pays for the present one. Each showing needs a fresh screen.</summary>
public class DailyBonusScreen : MenuScreen
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        LoadingAfterShow = 2,
        OnShow = 3,
        UpdateClaimed = 4,
        Idle = 5,
    }

    private const int DAYS = 5;

    [Bind("TitleHeader")] private Label m_title = null!;
    [Bind("DailyBonusText")] private Label m_text = null!;
    [Bind("ClaimButtonLabel")] private Label m_claimButtonLabel = null!;
    [Bind] private DailyBonusLights m_lights = null!;
    private DailyBonusItem[] m_locators = [];
    private DailyBonusDayState[] m_days = [];
    private Label[] m_dayLabels = [];
    private DailyBonusModel? m_dailyBonus;
    private bool m_ftue;

    public State state { get; private set; }

    /// <summary>
    /// Index from 0 within the round: a currentDay of 7 gives 2, the third slot. It needs
    /// m_dailyBonus to be set.
    /// </summary>
    private int Today => m_dailyBonus!.currentDay % DAYS;

    protected override void OnInit() => SetState(State.Loading);

    /// <param name="param">"FTUE" greets somebody who is new.</param>
    /// <param name="guid">Not used.</param>
    protected override void OnShow(string? param, string? guid)
    {
        m_ftue = param == "FTUE";
        // Whoever has to wait reads no less, and finds the way back.
        SetTextLabels();
    }

    protected override void OnFrameStep()
    {
        switch (state)
        {
            case State.Loading:
                SetState(State.LoadingAfterShow);
                break;
            // Waits for as long as the manager has no complete answer. If the request fails, the
            // screen stays here, and the button still leads to the HUD.
            case State.LoadingAfterShow when DailyBonusManager.instance is { ready: true } manager:
                m_dailyBonus = manager.dailyBonus;
                SetState(State.OnShow);
                break;
            case State.OnShow when Array.TrueForAll(m_locators, static slot => slot.ready):
                SetState(State.UpdateClaimed);
                break;
            case State.UpdateClaimed:
                SetState(State.Idle);
                break;
        }
    }

    private void SetState(State next)
    {
        state = next;
        if (next == State.Loading)
        {
            // These arrays must be filled before OnShow, since SetTextLabels writes to
            // m_dayLabels.
            m_locators = BindAll<DailyBonusItem>("RewardLocator ({0})");
            m_days = BindAll<DailyBonusDayState>("Day{0}");
            m_dayLabels = BindAll<Label>("DayLabel ({0})");
            m_lights.Init();
            Array.ForEach(m_days, static day => day.Init());
        }
        else if (next == State.OnShow)
        {
            m_lights.StartAnimation(DailyBonusLights.Animation.Animation2);
            // The slots leave their empty state here, in the same step that sets m_dailyBonus, so
            // GiveReward finds either both or neither.
            CreateItems();
            MarkClaimedRewards();
        }
    }

    /// <summary>
    /// Object names count from 1 and the array from 0, so "Day1" lands at index 0. An object that
    /// cannot be found makes this throw.
    /// </summary>
    private T[] BindAll<T>(string name) where T : class => [.. Enumerable.Range(1, DAYS).Select(i => Object.Find(string.Format(CultureInfo.InvariantCulture, name, i))!.Require<T>())];

    private void SetTextLabels()
    {
        StringManager.SetText(m_title, "SCREEN_DAILY_BONUS_TITLE");
        var name = HebrewInput.HebrewFix(Player.instance?.avatar?.data?.name ?? "");
        HebrewInput.SetLabelReversed(StringManager.Format(m_ftue ? "SCREEN_DAILY_BONUS_HEADER_FTUE" : "SCREEN_DAILY_BONUS_HEADER_RETURNING", name), ref m_text);
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_DAILY_BONUS_CLAIM_LABEL"), ref m_claimButtonLabel);
        for (var i = 0; i < DAYS; i++)
            HebrewInput.SetLabelReversed(StringManager.Format(string.Create(CultureInfo.InvariantCulture, $"SCREEN_DAILY_BONUS__DAY_{i + 1}")), ref m_dayLabels[i]);
    }

    private void CreateItems()
    {
        // Slots beyond the end of the list get null and stay empty; rewards beyond the fifth are
        // not shown.
        var rewards = m_dailyBonus!.rewards ?? [];
        for (var i = 0; i < DAYS; i++)
            m_locators[i].Init(i < rewards.Length ? rewards[i] : null);
    }

    /// <summary>
    /// Goes by position alone: with a currentDay of 7, slots 0 and 1 look claimed, 2 is the present
    /// one, and 3 and 4 are still to come.
    /// </summary>
    private void MarkClaimedRewards()
    {
        for (var i = 0; i < DAYS; i++)
            if (i < Today)
                m_days[i].SetClaimed();
            else if (i > Today)
                m_days[i].SetUnclaimed();
            else
            {
                m_days[i].SetCurrent();
                // Replaces the day's number that SetTextLabels wrote, so it has to run after that
                // method.
                HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_DAILY_BONUS__TODAY"), ref m_dayLabels[i]);
            }
    }

    protected override void OnButtonClicked(string name)
    {
        if (name != "RewardClaimButton")
            return;
        GiveReward();
        ExitToHud();
    }

    /// <summary>Pays once. Before the rewards are there the button only leads back: the day stays open.</summary>
    private void GiveReward()
    {
        // The null test comes first because Today reads m_dailyBonus. A model already marked as
        // claimed stops here, which keeps a second click from paying again.
        if (m_dailyBonus is not { claimed: false } || m_locators[Today].rewardModel is not { } reward)
            return;
        var given = Player.instance?.GiveRewards([reward]);
        App.Log.Info($"[DailyBonusScreen] Given user {given?.Length ?? 0} rewards.");
        // Has to come before the save, so that the reward and the note of its day are stored
        // together. If the server never hears of the claim, the manager finds this note at the
        // next answer of the same day and only reports it, without paying again.
        DailyBonusManager.instance?.NotePaid();
        Player.instance?.SaveAtOnce();
        // Sets claimed on the manager's model, which is the object that this screen took over
        // unless the manager has fetched anew since.
        DailyBonusManager.instance?.DispatchClaimed();
    }

    private void ExitToHud()
    {
        NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.DailyBonus);
        m_menuManager!.SetScreen("HUD", true);
    }
}

/// <summary>How a day of the round looks: over, the present one, or still to come.</summary>
public class DailyBonusDayState : Component
{
    [Field] private Label? m_dayLabel;
    [Field] private Label? m_itemLabel;
    [Bind] private SceneObject m_unclaimed = null!;
    [Bind] private SceneObject m_claimed = null!;
    [Bind] private SceneObject m_current = null!;

    public void Init() => SetUnclaimed();

    public void SetUnclaimed() => Show(m_unclaimed);

    public void SetClaimed() => Show(m_claimed);

    public void SetCurrent() => Show(m_current);

    /// <summary>
    /// Exactly one of the three looks is active afterwards. The labels are optional, and their edge
    /// is visible only on the present day.
    /// </summary>
    private void Show(SceneObject shown)
    {
        foreach (var look in new[] { m_unclaimed, m_claimed, m_current })
            look.Active = look == shown;
        foreach (var label in new[] { m_dayLabel, m_itemLabel })
            if (label != null)
                label.Edge = label.Edge.WithAlpha(shown == m_current ? 1 : 0);
    }
}
