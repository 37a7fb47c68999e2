/*
 * Pulses a button's scale, with a glow that stays lit for the whole run. Init has to come first,
 * since it binds the glow and notes the resting scale. Highlight starts a run, and OnFrameStep
 * then alternates ScaleUp and ScaleDown until the repeats are used up and the button is Idle
 * again. SetState makes each change of state and restarts the timer with it.
 */
using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>Lets a button swell and glow a few times, because there is something new behind it.</summary>
public class HUDButtonHighlight : Component
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        ScaleUp = 2,
        ScaleDown = 3,
    }

    private const float SWOLLEN = 1.5f;
    private const float SCALE_DURATION = 0.2f;

    [Field] private string m_glowName = "";
    [Field] private int m_repeats = 1;
    private SceneObject? m_glow;
    private State m_state;
    private float m_timer;
    private int m_repeatCount;
    private float m_originalScale;
    private bool m_initialized;

    public State state => m_state;

    public void Init()
    {
        Binding.BindGameObject(this, ref m_glow, m_glowName);
        m_originalScale = Object.LocalScale.X;
        SetState(State.Idle);
        m_initialized = true;
    }

    public void Highlight()
    {
        // A highlight in full swing goes on from the button's own size.
        Scale(m_originalScale);
        m_repeatCount = 0;
        SetState(State.ScaleUp);
    }

    protected override void OnFrameStep()
    {
        if (!m_initialized)
            return;
        m_timer += App.Clock.Delta;
        // A resting scale of 1 peaks at 1.5.
        var swollen = m_originalScale * SWOLLEN;
        if (m_state == State.ScaleUp)
        {
            Scale(Easing.Apply(m_originalScale, swollen, m_timer, SCALE_DURATION, EasingType.OUT_SINE));
            if (m_timer > SCALE_DURATION)
                SetState(State.ScaleDown);
        }
        else if (m_state == State.ScaleDown)
        {
            Scale(Easing.Apply(swollen, m_originalScale, m_timer, SCALE_DURATION, EasingType.IN_SINE));
            // The count rises before it is compared: with 2 repeats the first pulse gives 1 and
            // starts another, the second gives 2 and ends the run. Even 0 repeats play one pulse.
            if (m_timer > SCALE_DURATION)
                SetState(++m_repeatCount < m_repeats ? State.ScaleUp : State.Idle);
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        // Leaves the glow as ScaleUp set it, so it does not flicker between pulses.
        if (next == State.ScaleDown)
            return;
        m_glow!.Active = next == State.ScaleUp;
        if (next == State.Idle)
            Scale(m_originalScale);
    }

    private void Scale(float scale) => Object.LocalScale = new Vector3(scale);
}
