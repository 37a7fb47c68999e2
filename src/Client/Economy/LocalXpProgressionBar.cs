using System.Numerics;

namespace Nuvra.Client.Economy;

/// <summary>
/// Comes down from the upper edge when the player has earned experience in a city, counts it up and goes again. New levels
/// are told by a popup, so it takes them in without a word.
/// </summary>
public class LocalXpProgressionBar : XpBar
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        Showing = 2,
        CountXp = 3,
        CountXpDelay = 4,
        Hiding = 5,
        Reset = 6,
    }

    /// <summary>What the bar knows of a city.</summary>
    private sealed class Zone
    {
        /// <summary>Level and share of the next, as last taken in.</summary>
        public float m_xp = NONE;
        public float m_currentScaledXp = NONE;
        public float m_currentXpBarValue = NONE;
        public int m_totalXpForLevel;
    }

    private const float NONE = -1;
    private const float HEIGHT_HIDDEN = 70;
    private const float HEIGHT_VISIBLE = -66;
    private const float SLIDE_DURATION = 1;
    private const float PAUSE = 1;
    private const string FIRST_ZONE = "viz";

    private static readonly string[] ZONES = ["kruger", "london", "viz", "devad", "ruvuzizur", "hollywood"];

    private static readonly Dictionary<string, Color> COLORS = new()
    {
        ["viz"] = Color.Parse("#009B3A"), ["london"] = Color.Parse("#CF142B"), ["kruger"] = Color.Parse("#F99200"),
        ["devad"] = Color.Parse("#CF142B"), ["ruvuzizur"] = Color.Parse("#00CC99"), ["hollywood"] = Color.White,
    };

    private readonly Dictionary<string, Zone> m_zones = [];
    private string m_lastZone = FIRST_ZONE;
    private float m_scaledXpTarget;
    private float m_xpBarValueTarget;

    /// <summary>A city that waits to be looked at.</summary>
    private string? m_zoneChanged;
    private bool m_isResetRequested;
    private Color m_darkEdge;
    private Vector3 m_positionHidden;
    private Vector3 m_positionVisible;
    private Vector3 m_lastPosition;
    private State m_state;
    private float m_timer;

    public State state => m_state;

    private static AvatarModel? record => Player.instance?.avatar?.data;

    public void Init()
    {
        m_positionHidden = Object.LocalPosition with { Y = HEIGHT_HIDDEN };
        m_positionVisible = Object.LocalPosition with { Y = HEIGHT_VISIBLE };
        m_darkEdge = m_xpLabel.Edge;
        ResetVariables();
        SetState(State.Idle);
    }

    /// <summary>Somebody else plays: in the next frame the bar is away and forgets all cities.</summary>
    public void Reset() => m_isResetRequested = true;

    public void CheckForChangeXp() => m_zoneChanged = GetZoneWithChangedXp();

    private void ResetVariables()
    {
        m_xpLabel.Text = "";
        m_bar.Value = 0;
        foreach (var zone in ZONES)
            m_zones[zone] = new Zone();
        m_lastZone = FIRST_ZONE;
    }

    private string? GetZoneWithChangedXp() => record is { } avatar
        ? Array.Find(ZONES, zone => m_zones[zone].m_xp != avatar.GetLevelAtZone(zone) + avatar.GetExpAtZone(zone))
        : null;

    private void UpdateData(string zone, AvatarModel avatar)
    {
        m_badge.Name = $"{zone}_stars";
        SetXpBar(avatar.GetLevelAtZone(zone), zone, avatar.GetExpAtZone(zone));
    }

    /// <summary>Takes in what the player has in a city, and shows it if the level's share has grown.</summary>
    private void SetXpBar(int level, string zone, float share)
    {
        if (PlayerLevelManager.instance?.GetLevelsAtZone(zone) is not { } levels)
            return;
        m_lastZone = zone;
        var known = m_zones[zone];
        if (level >= levels.Length)
        {
            known.m_xp = level;
            SetState(State.Idle);
            return;
        }
        var hasGrown = known.m_xp != NONE && known.m_xp - MathF.Floor(known.m_xp) < share;
        known.m_totalXpForLevel = levels[level];
        m_scaledXpTarget = share * levels[level];
        m_xpBarValueTarget = share;
        known.m_xp = level + share;
        if (!hasGrown)
            SetState(State.Idle);
        else if (m_state == State.Idle)
        {
            m_bar.Fill!.Name = $"{zone}_bar";
            m_xpLabel.Color = COLORS[zone];
            m_xpLabel.Edge = m_xpLabel.Color == Color.White ? m_darkEdge : Color.White;
            SetState(State.Showing);
        }
    }

    private void SetState(State next)
    {
        var before = m_state;
        (m_state, m_timer) = (next, 0);
        var zone = m_zones[m_lastZone];
        switch (next)
        {
            case State.Idle:
                if (before is State.Disabled or State.Hiding)
                    Object.LocalPosition = m_positionHidden;
                else if (before == State.Showing)
                    Object.LocalPosition = m_positionVisible;
                (zone.m_currentScaledXp, zone.m_currentXpBarValue) = (m_scaledXpTarget, m_xpBarValueTarget);
                HideFlare();
                m_zoneChanged = GetZoneWithChangedXp();
                break;
            case State.Showing:
                m_bar.Value = zone.m_currentXpBarValue;
                ShowXp(zone.m_currentScaledXp, zone.m_totalXpForLevel);
                m_lastPosition = Object.LocalPosition;
                break;
            case State.Hiding:
                // Another city may be looked at before the bar rests.
                (zone.m_currentScaledXp, zone.m_currentXpBarValue) = (m_scaledXpTarget, m_xpBarValueTarget);
                HideFlare();
                m_lastPosition = Object.LocalPosition;
                break;
            case State.Reset:
                m_isResetRequested = false;
                ResetVariables();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        // First, or what the last player lacked would count as earned.
        if (m_isResetRequested)
        {
            Object.LocalPosition = m_positionHidden;
            SetState(State.Reset);
            return;
        }
        switch (m_state)
        {
            case State.Idle:
                StepIdle();
                break;
            case State.Showing:
                Slide(m_positionVisible);
                if (m_timer > SLIDE_DURATION)
                    SetState(State.CountXp);
                break;
            case State.CountXp:
                var zone = m_zones[m_lastZone];
                ShowXp(Count(zone.m_currentScaledXp, m_scaledXpTarget, m_timer), zone.m_totalXpForLevel);
                m_bar.Value = Count(zone.m_currentXpBarValue, m_xpBarValueTarget, m_timer);
                ShowFlare(m_timer);
                if (m_timer > COUNT_DURATION)
                    SetState(State.CountXpDelay);
                break;
            case State.CountXpDelay when m_timer > PAUSE:
                SetState(State.Hiding);
                break;
            case State.Hiding:
                Slide(m_positionHidden);
                if (m_timer > SLIDE_DURATION)
                    FinishHiding();
                break;
            case State.Reset:
                SetState(State.Idle);
                break;
        }
    }

    private void StepIdle()
    {
        // Looking at one city finds the next, so this one is forgotten before.
        var zone = m_zoneChanged;
        m_zoneChanged = null;
        if (zone != null && record is { } avatar)
            UpdateData(zone, avatar);
    }

    /// <summary>What another city has brought meanwhile is taken in before the bar rests.</summary>
    private void FinishHiding()
    {
        if (record is { } avatar && Array.Find(ZONES, zone => m_zones[zone].m_xp != avatar.GetExpAtZone(zone)) is { } changed)
            UpdateData(changed, avatar);
        else
            SetState(State.Idle);
    }

    private void Slide(Vector3 target) => Object.LocalPosition = Easing.Apply(EasingType.OUT_CUBIC, m_lastPosition, target, m_timer, SLIDE_DURATION);
}
