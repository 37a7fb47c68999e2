/*
 * Counts down the answer time on a label, a bar and a row of lamps, and slides the tower in and
 * out. Init has to run first, as it gathers the lamps. Show leads to Visible by itself, but
 * Countdown has to be set from outside. The end comes with OutOfTime, set by CountDown or by a
 * caller, and entering it raises OnOutOfTime with the multiplier left. Reset restores the full
 * display and hides the tower.
 */
using System.Globalization;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>Counts down the time for an answer. Its lamps say how much a perfect outfit is worth, and go out one by one.</summary>
public class MemoryGameTimerTower : StateComponent<MemoryGameTimerTower.State>
{
    public delegate void OutOfTime(int multiplier);

    public enum State
    {
        Disabled = 0,
        Show = 2,
        Visible = 3,
        Countdown = 4,
        Hide = 5,
        Hidden = 6,
        OutOfTime = 7,
    }

    private const float HIDDEN_HEIGHT = -656;
    private const float VISIBLE_HEIGHT = -55;
    private const float SLIDE_LENGTH = 1;

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind("ProgressBar")] private ProgressBar m_progressBar = null!;
    [Bind("MultiplierLights")] private SceneObject m_multiplierLightsContainer = null!;
    [Bind("TimerLabel")] private Label m_timerLabel = null!;
    private SceneObject[] m_multiplierLights = [];

    /// <summary>Lamps that are out.</summary>
    private int m_currentMultiplierIndex;
    private int m_seconds;

    public event OutOfTime? OnOutOfTime;

    public bool ready => m_state == State.Visible;

    /// <summary>
    /// Lamps still lit: with 4 lamps and 1 out it is 3. Without any lamps it is -1.
    /// </summary>
    public int Multiplier => m_multiplierLights.Length > 0 ? m_multiplierLights.Length - m_currentMultiplierIndex : -1;

    /// <summary>Whole seconds that are left.</summary>
    public int secondsLeft => m_seconds;

    public void Init()
    {
        // Descending by name, so the lamp with the highest name is at index 0 and goes out first.
        m_multiplierLights = [.. m_multiplierLightsContainer.Children.OrderByDescending(static light => light.Name, StringComparer.Ordinal)];
        Reset(true);
    }

    public void Reset(bool fastReset)
    {
        ResetTowerData();
        // The slide out starts at the visible height, so a hidden tower would jump into view if it
        // were sent through Hide.
        if (m_state != State.Hidden)
            SetState(fastReset ? State.Hidden : State.Hide);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Visible)
            SetHeight(VISIBLE_HEIGHT);
        else if (state == State.Hidden)
            SetHeight(HIDDEN_HEIGHT);
        else if (state == State.OutOfTime)
            OnOutOfTime?.Invoke(Multiplier);
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Show:
                SetHeight(Easing.Apply(HIDDEN_HEIGHT, VISIBLE_HEIGHT, m_timer, SLIDE_LENGTH, EasingType.OUT_CUBIC));
                if (m_timer > SLIDE_LENGTH)
                    SetState(State.Visible);
                break;
            case State.Hide:
                SetHeight(Easing.Apply(VISIBLE_HEIGHT, HIDDEN_HEIGHT, m_timer, SLIDE_LENGTH, EasingType.IN_BACK, 0.5f));
                if (m_timer > SLIDE_LENGTH)
                    SetState(State.Hidden);
                break;
            case State.Countdown:
                CountDown(m_activity.rules.countDownLength);
                break;
        }
    }

    private void CountDown(float length)
    {
        // Rounded up, so 19.9 seconds left show as 20, and 0 comes only when the time is over.
        ShowSeconds((int)MathF.Ceiling(length - m_timer));
        // The bar falls evenly from 1 to 0 and decides about the lamps. With 4 of them and 20
        // seconds, one goes out just after 5, 10 and 15 seconds, below 0.75, 0.5 and 0.25. At most
        // one goes out per step.
        m_progressBar.Value = Easing.Apply(1, 0, m_timer, length, EasingType.LINEAR);
        // The last one stays on: it goes out only below 0.
        if (m_progressBar.Value < 1 - (m_currentMultiplierIndex + 1f) / m_multiplierLights.Length)
            ShowLightIndex(m_currentMultiplierIndex + 1);
        if (m_timer >= length)
            SetState(State.OutOfTime);
    }

    private void ResetTowerData()
    {
        // Matches the blank label: a value left from before could equal the first second of the
        // next countdown, and ShowSeconds would then skip writing it.
        m_seconds = 0;
        m_timerLabel.Text = "";
        m_progressBar.Value = 1;
        ShowLightIndex(0);
    }

    private void ShowSeconds(int seconds)
    {
        if (m_seconds == seconds)
            return;
        m_seconds = seconds;
        m_timerLabel.Text = seconds.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Those before it are out.</summary>
    private void ShowLightIndex(int indexToLight)
    {
        m_currentMultiplierIndex = indexToLight;
        for (var i = 0; i < m_multiplierLights.Length; i++)
            m_multiplierLights[i].Active = i >= indexToLight;
    }

    private void SetHeight(float height) => Object.LocalPosition = Object.LocalPosition with { Y = height };
}
