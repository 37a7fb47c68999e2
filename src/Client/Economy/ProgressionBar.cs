using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Economy;

/// <summary>What the two bars of the HUD have in common: a count that runs up, with a flare.</summary>
public abstract class XpBar : Component
{
    protected const float COUNT_DURATION = 2;
    private const float FLARE_DURATION = 1;
    private const float LARGEST_FLARE = 5;

    /// <summary>At which the flare is not seen.</summary>
    private const float SCALE_ZERO = 0.001f;

    [Bind("Badge")] protected SpriteWidget m_badge = null!;
    [Bind("XP")] protected ProgressBar m_bar = null!;
    [Bind("XPLabel")] protected Label m_xpLabel = null!;
    [Bind("XPIcon")] private SpriteWidget m_xpIcon = null!;
    [Bind] private SceneObject m_progressionGlow = null!;

    protected void ShowFlare(float time)
    {
        m_progressionGlow.Active = true;
        m_xpIcon.Object.LocalScale = new Vector3(Easing.Apply(SCALE_ZERO, LARGEST_FLARE, time, FLARE_DURATION, EasingType.LINEAR));
        m_xpIcon.Color = m_xpIcon.Color with { A = Easing.Apply(1, 0, time, FLARE_DURATION, EasingType.LINEAR) };
    }

    protected void HideFlare()
    {
        m_progressionGlow.Active = false;
        m_xpIcon.Object.LocalScale = new Vector3(SCALE_ZERO);
        m_xpIcon.Color = m_xpIcon.Color with { A = 0 };
    }

    /// <param name="xp">Reached within the level.</param>
    /// <param name="total">What the level takes; 0 at the top, where there is nothing to reach.</param>
    protected void ShowXp(float xp, int total)
    {
        var text = total == 0 ? "" : string.Create(CultureInfo.InvariantCulture, $"{xp:##0}/{total}");
        if (m_xpLabel.Text != text)
            m_xpLabel.Text = text;
    }

    protected static float Count(float from, float to, float time) => Easing.Apply(from, to, time, COUNT_DURATION, EasingType.LINEAR);

    /// <summary>Leads to all levels and ranks.</summary>
    public void OnWidgetClicked()
    {
        // Whoever arrives somewhere may open another screen over it.
        Player.instance?.avatar?.Stop();
        MenuManager.Instance?.SetScreen("ProgressionDisplayScreen", false);
    }
}

/// <summary>The bar of the general level. What was earned within a level is counted up.</summary>
public class ProgressionBar : XpBar
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        CountXp = 2,
    }

    private const float NONE = -1;

    [Bind] private Label m_badgeNameLabel = null!;
    [Bind] private Label m_rankLabel = null!;
    private State m_state;
    private float m_timer;

    /// <summary>Share of the level that was last shown.</summary>
    private float m_xp = NONE;
    private float m_currentScaledXp;
    private float m_scaledXpTarget;
    private float m_currentXpBarValue;
    private float m_xpBarValueTarget;
    private int m_totalXpForLevel;

    public void Init()
    {
        m_rankLabel.Text = "";
        Reset();
        Object.Require<Button>().Clicked.Add(OnWidgetClicked);
        SetState(State.Idle);
    }

    /// <summary>Somebody else plays: what they have shows at once.</summary>
    public void Reset() => m_xp = NONE;

    public void UpdateData()
    {
        if (Player.instance?.avatar?.data is not { } record || PlayerLevelManager.instance is not { } manager)
            return;
        var level = record.GetRank();
        m_badge.Name = manager.GetBadgeSpriteName(level);
        m_badgeNameLabel.Text = StringManager.Instance?.GetString(manager.GetBadgeName(level)) ?? "";
        m_rankLabel.Text = level.ToString(CultureInfo.InvariantCulture);
        var levels = manager.GetLevelsAtZone(AvatarModel.GENERAL_LEVEL);
        var known = m_xp;
        var isAtTop = level >= levels.Length;
        m_totalXpForLevel = isAtTop ? 0 : levels[level];
        m_xp = m_xpBarValueTarget = isAtTop ? 1 : record.GetExpAtZone(AvatarModel.GENERAL_LEVEL);
        m_scaledXpTarget = m_xp * m_totalXpForLevel;
        SetState(!isAtTop && known != NONE && m_xp > known ? State.CountXp : State.Idle);
    }

    private void SetState(State next)
    {
        (m_state, m_timer) = (next, 0);
        if (next != State.Idle)
            return;
        (m_currentScaledXp, m_currentXpBarValue) = (m_scaledXpTarget, m_xpBarValueTarget);
        m_bar.Value = m_currentXpBarValue;
        ShowXp(m_currentScaledXp, m_totalXpForLevel);
        HideFlare();
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.CountXp)
            return;
        m_timer += App.Clock.Delta;
        ShowXp(Count(m_currentScaledXp, m_scaledXpTarget, m_timer), m_totalXpForLevel);
        m_bar.Value = Count(m_currentXpBarValue, m_xpBarValueTarget, m_timer);
        ShowFlare(m_timer);
        if (m_timer > COUNT_DURATION)
            SetState(State.Idle);
    }
}
