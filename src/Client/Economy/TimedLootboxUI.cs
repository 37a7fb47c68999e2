using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>The crate over the world: it sleeps until its time has come, and then waits for a click.</summary>
public class TimedLootboxUI : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Starting = 2,
        Countdown = 3,
        ReadyToClaim = 4,
    }

    private const string LAYER = "3DBackground";

    [Bind] private Label m_timerLabel = null!;
    [Bind] private SceneObject m_backEffects = null!;
    [Bind("crate1")] private SceneObject m_crate = null!;
    [Bind(".")] private TouchArea m_area = null!;
    [Field] private Texture? m_crateOpenTexture;
    [Field] private Texture? m_crateClosedTexture;
    [Field] private Material? m_crateMeshMaterial;
    [Field] private Color m_readyColor = Color.White;
    [Field] private Color m_countdownColor = Color.White;
    private int m_modelLayer;
    private int m_shownSeconds;

    public State state { get; private set; }

    public void Init()
    {
        m_area.Clicked += OnClick;
        Layers.TryFind(LAYER, out m_modelLayer);
        SetState(State.Init);
    }

    protected override void OnFrameStep()
    {
        if (TimedLootboxManager.instance is not { } manager)
            return;
        switch (state)
        {
            case State.Init:
                SetState(State.Starting);
                break;
            case State.Starting:
                SetState(manager.isCountdownActive ? State.Countdown : State.ReadyToClaim);
                break;
            case State.Countdown when !manager.isCountdownActive:
                SetState(State.ReadyToClaim);
                break;
            case State.Countdown:
                Show(manager.countDown);
                break;
            case State.ReadyToClaim when manager.isCountdownActive:
                SetState(State.Countdown);
                break;
        }
        if (m_crate.Layer != m_modelLayer)
            m_crate.SetLayer(m_modelLayer);
    }

    private void SetState(State next)
    {
        state = next;
        if (next is not (State.Countdown or State.ReadyToClaim))
            return;
        var isReady = next == State.ReadyToClaim;
        if (m_crateMeshMaterial != null)
            m_crateMeshMaterial.Texture = isReady ? m_crateOpenTexture : m_crateClosedTexture;
        m_backEffects.Active = isReady;
        m_timerLabel.Color = isReady ? m_readyColor : m_countdownColor;
        m_shownSeconds = -1;
        if (!isReady)
            return;
        HebrewInput.SetLabelReversed(StringManager.Format("HUD__TIMED_LOOTBOX_CLAIM"), ref m_timerLabel);
        NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.LootboxReady);
    }

    private void Show(TimeSpan left)
    {
        if ((int)left.TotalSeconds == m_shownSeconds)
            return;
        m_shownSeconds = (int)left.TotalSeconds;
        m_timerLabel.Text = Write(left);
    }

    /// <summary>Hours, minutes and seconds, without the days.</summary>
    public static string Write(TimeSpan left) => string.Format(CultureInfo.InvariantCulture, "{0:00}:{1:00}:{2:00}", left.Hours, left.Minutes, left.Seconds);

    public void OnClick()
    {
        // First it pays: what a new level then has to tell comes after this popup.
        if (state == State.ReadyToClaim && TimedLootboxManager.instance is { } manager && manager.CollectLootbox())
            PopupManager.Instance?.Show("RezizuRewardPopup", null, false);
    }
}
