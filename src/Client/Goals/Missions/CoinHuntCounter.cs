using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>Comes down from the upper edge for a moment with each coin that a hunt found.</summary>
public class CoinHuntCounter : Component
{
    public enum State
    {
        Hidden = 0,
        Appearing = 1,
        Visible = 2,
        Disappearing = 3,
    }

    /// <summary>In the names of the missions that it tells of.</summary>
    private const string COIN_HUNT = "coinhunt";

    private const float HIDDEN_Y = 130;
    private const float VISIBLE_Y = -30;

    private readonly Queue<Mission> m_missions = [];
    private Label? m_nameLabel;
    private Label? m_progressLabel;
    private State m_state;
    private float m_timer;
    private Mission? m_coinHuntMission;

    /// <summary>A hunt may end while it still comes down.</summary>
    private float m_leavingFrom;

    public void Init()
    {
        MissionManager.OnMissionStarted += Enqueue;
        MissionManager.OnMissionProgress += OnMissionProgress;
        MissionManager.OnMissionComplete += OnMissionComplete;
        Binding.BindComponent(this, ref m_nameLabel, "CoinHuntNameLabel");
        Binding.BindComponent(this, ref m_progressLabel, "CoinHuntProgressLabel");
        Hide();
    }

    protected override void OnDestroyed()
    {
        MissionManager.OnMissionStarted -= Enqueue;
        MissionManager.OnMissionProgress -= OnMissionProgress;
        MissionManager.OnMissionComplete -= OnMissionComplete;
    }

    public void Hide() => SetState(State.Hidden);

    private void OnMissionProgress(Mission mission, string goal) => Enqueue(mission);

    private void Enqueue(Mission mission)
    {
        if (!IsMeant(mission))
            return;
        m_missions.Enqueue(mission);
        ToggleVisibility();
    }

    private void OnMissionComplete(Mission mission)
    {
        if (IsMeant(mission) && m_state != State.Hidden)
            Leave();
    }

    private static bool IsMeant(Mission mission) => mission.name.Contains(COIN_HUNT, StringComparison.Ordinal);

    private void ToggleVisibility()
    {
        if (m_coinHuntMission != null || !m_missions.TryDequeue(out m_coinHuntMission) || m_state is State.Appearing or State.Visible)
            return;
        SetState(State.Appearing);
    }

    private void Leave()
    {
        m_leavingFrom = Object.LocalPosition.Y;
        SetState(State.Disappearing);
    }

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        switch (next)
        {
            case State.Hidden:
                SetHeight(HIDDEN_Y);
                m_coinHuntMission = null;
                break;
            case State.Appearing:
                UpdateLabels();
                break;
            case State.Visible:
                SetHeight(VISIBLE_Y);
                break;
        }
    }

    private void UpdateLabels()
    {
        if (m_coinHuntMission is not { } mission)
            return;
        m_progressLabel!.Text = string.Create(CultureInfo.InvariantCulture, $"{mission.state.goals.Sum(static goal => goal.progress)}/{mission.data.goals.Sum(static goal => goal.target)}");
        m_nameLabel!.Text = HebrewInput.HebrewFix(mission.data.displayName ?? "");
    }

    private void SetHeight(float y) => Object.LocalPosition = Object.LocalPosition with { Y = y };

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Hidden when m_missions.Count > 0:
                ToggleVisibility();
                break;
            case State.Appearing when m_timer > 1:
                SetState(State.Visible);
                break;
            case State.Appearing:
                SetHeight(Easing.Apply(HIDDEN_Y, VISIBLE_Y, m_timer, 1, EasingType.OUT_CUBIC));
                break;
            case State.Visible when m_timer > 5:
                Leave();
                break;
            case State.Disappearing when m_timer > 1:
                SetState(State.Hidden);
                break;
            case State.Disappearing:
                SetHeight(Easing.Apply(m_leavingFrom, HIDDEN_Y, m_timer, 0.75f, EasingType.IN_BACK, 0.5f));
                break;
        }
    }
}
