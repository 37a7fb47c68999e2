namespace Nuvra.Client.Avatar;

/// <summary>The line in which players write. It is wide while they do, and closed at night if the servers say so.</summary>
public class HUDChat : Component
{
    public enum State
    {
        Minimized = 0,
        Maximized = 1,
    }

    public enum LockState
    {
        Unlocked = 0,
        LockedByTime = 1,
        LockedByActivation = 2,
    }

    private const string PLACEHOLDER = "HUD__TYPE_HERE_LABEL";
    private const string LOCKED = "HUD__CHAT_LOCKED_LABEL";
    private const string LOCKED_POPUP = "HUD__CHAT_LOCKED_POPUP";

    /// <summary>The line's ends while the player writes: nothing else stands beside it then.</summary>
    private static readonly (float Left, float Right, float Bottom) WIDE = (105, -25, 20);

    private static readonly Color LOCKED_COLOR = new(0, 0, 0, 0.5f);

    private static bool m_isChatLockingInitialized;

    private TextInput? m_chatTextArea;
    private SpriteWidget? m_chatInputBackground;
    private Anchors m_anchors = null!;
    private (float Left, float Right, float Bottom) m_narrow;
    private State m_state;
    private LockState m_lockState;
    private TimeSpan m_serverLockTime;
    private TimeSpan m_serverUnlockTime;
    private int m_timezoneDiff;
    private Color m_defaultChatBackGroundColor;
    private bool m_init;

    public bool IsWide => m_state == State.Maximized;

    public static void ResetChatLockingStatus() => m_isChatLockingInitialized = false;

    public void Init()
    {
        Binding.BindComponent(this, ref m_chatTextArea, "ChatInput");
        Binding.BindComponent(this, ref m_chatInputBackground, "ChatBackground");
        m_anchors = Object.Require<Anchors>();
        m_narrow = (m_anchors.Left!.Value.Y, m_anchors.Right!.Value.Y, m_anchors.Bottom!.Value.Y);
        m_chatTextArea!.SelectAllOnFocus = false;
        m_chatTextArea.Changed.Add(onChatChange);
        m_chatTextArea.Submitted.Add(onChatSubmit);
        ShowPlaceholder(PLACEHOLDER);
        m_defaultChatBackGroundColor = m_chatInputBackground!.Color;
        m_init = true;
        m_isChatLockingInitialized = false;
    }

    public void OnShow()
    {
        if (!m_isChatLockingInitialized)
            SetupChatLocking();
    }

    public void SetWide() => SetState(State.Maximized);

    public void SetNormal() => SetState(State.Minimized);

    private void SetState(State state)
    {
        m_state = state;
        var (left, right, bottom) = IsWide ? WIDE : m_narrow;
        m_anchors.Left = new(0, left);
        m_anchors.Right = new(1, right);
        m_anchors.Bottom = new(0, bottom);
        if (!IsWide)
            Clear();
    }

    /// <summary>Forgets what was written and leaves the line, which gets narrow once the keyboard knows: earlier, it would be wide again for a frame.</summary>
    private void Clear()
    {
        m_chatTextArea!.Object.Get<HebrewInput>()?.Reset();
        m_chatTextArea.Selected = false;
        m_chatTextArea.ShowDefault();
    }

    private void ShowPlaceholder(string text)
    {
        m_chatTextArea!.DefaultText = StringManager.Format(text);
        m_chatTextArea.ShowDefault();
    }

    protected override void OnFrameStep()
    {
        if (!m_init)
            return;
        CheckLockStatus();
        var isWriting = m_chatTextArea != null && InputKeyboardBridge.instance?.CurrentlySelectedInput == m_chatTextArea;
        if (isWriting && m_lockState == LockState.LockedByTime)
        {
            ShowLockedPopup();
            m_chatTextArea!.Selected = false;
        }
        else if (isWriting != IsWide)
            SetState(isWriting ? State.Maximized : State.Minimized);
    }

    // ---- Closing hours

    private void SetupChatLocking()
    {
        var config = Config.Instance;
        m_serverLockTime = TimeSpan.FromHours(config?.GetValue("chat_lock_hour", 0) ?? 0);
        m_serverUnlockTime = TimeSpan.FromHours(config?.GetValue("chat_unlock_hour", 0) ?? 0);
        m_timezoneDiff = config?.GetValue("server_timezone_diff", 0) ?? 0;
        m_isChatLockingInitialized = true;
    }

    /// <summary>Both ends belong to the closed time, which may go past midnight.</summary>
    public static bool IsWithinLockHours(TimeSpan now, TimeSpan from, TimeSpan to) =>
        from != to && (from < to ? now >= from && now <= to : now >= from || now <= to);

    private void CheckLockStatus()
    {
        var isLocked = NuvraTime.instance != null && IsWithinLockHours(NuvraTime.nowDateTime.TimeOfDay, m_serverLockTime, m_serverUnlockTime);
        if (isLocked == (m_lockState == LockState.LockedByTime))
            return;
        App.Log.Info(isLocked ? $"[HUDChat] Locking with state {LockState.LockedByTime}" : $"[HUDChat] Unlocking from state {m_lockState}");
        m_lockState = isLocked ? LockState.LockedByTime : LockState.Unlocked;
        m_chatInputBackground!.Color = isLocked ? LOCKED_COLOR : m_defaultChatBackGroundColor;
        ShowPlaceholder(isLocked ? LOCKED : PLACEHOLDER);
    }

    private void ShowLockedPopup()
    {
        if (PopupManager.Instance is { showing: false } popups)
            popups.Show("ErrorNotificationPopup", null, $"{LOCKED_POPUP}|{Shown(m_serverLockTime)}|{Shown(m_serverUnlockTime)}", false);
    }

    /// <summary>As the player's own clock shows it.</summary>
    private string Shown(TimeSpan time) => $"{(((time.Hours + m_timezoneDiff) % 24) + 24) % 24}:00";

    // ---- Writing

    private void onChatChange()
    {
        if (m_lockState == LockState.LockedByTime)
            ShowLockedPopup();
    }

    private void onChatSubmit()
    {
        var player = Player.instance!;
        if (player.TellSilence())
        {
            // What was written stays for when it is over.
            Stage.Interface.Interrupted = m_chatTextArea;
            return;
        }
        var text = m_chatTextArea!.Text;
        var result = LanguageFilter.instance!.IsLegalString(text, out var badWord);
        if (result == LanguageFilter.Result.Legal)
            // Nobody sees a space at the end, but whoever waits for a certain word would not know it.
            player.avatar!.Speak(text.Trim());
        else
        {
            if (result != LanguageFilter.Result.SingleLetterOrEmptyString)
                PopupManager.Instance?.Show("LanguageFilterErrorPopup", static (_, _) => Player.instance?.RefreshModerationStatus(), LanguageFilterErrorPopup.GetParam(result, text, badWord, "chat"), false);
            // What a child wrote stays out of the log.
            App.Log.Warning($"Filter prevented phrase due to {result}");
        }
        Clear();
    }
}
