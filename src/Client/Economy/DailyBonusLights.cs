/*
 * Switches a set of light sprites on and off in one of three repeating patterns. Init collects and
 * sorts the lights and has to come before StartAnimation, which turns them all on and enters the
 * pattern's first step. From then on OnFrameStep alternates between a step state, whose change
 * SetState makes on entry, and a delay state, which waits for the timer and then moves the light
 * index.
 */
namespace Nuvra.Client.Economy;

/// <summary>Lets the lights of a frame blink, in the order of their names.</summary>
public class DailyBonusLights : Component
{
    public enum State
    {
        Disabled = 0,
        Animation1 = 1,
        Animation1Delay = 2,
        Animation2 = 3,
        Animation2Delay = 4,
        Animation3 = 5,
        Animation3Delay = 6,
    }

    public enum Animation
    {
        /// <summary>A dark spot runs round the frame.</summary>
        Animation1 = 0,

        /// <summary>Every other light is on, in turn.</summary>
        Animation2 = 1,

        /// <summary>One light after another blinks, nobody knows which.</summary>
        Animation3 = 2,
    }

    // Seconds.
    private const float ANIMATION_1_DELAY = 0.1f;
    private const float ANIMATION_2_DELAY = 1;
    private const float ANIMATION_3_DELAY = 0.5f;

    private SpriteWidget[] m_lights = [];
    private State m_state;
    private float m_timer;
    private int m_currentLightIndex;

    /// <summary>
    /// Ordinal order compares character by character, so "Light10" would come before "Light2".
    /// </summary>
    public void Init() => m_lights = [.. Object.GetAll<SpriteWidget>().OrderBy(static light => light.Object.Name, StringComparer.Ordinal)];

    public void TurnAllLight(bool on) => Array.ForEach(m_lights, light => light.Enabled = on);

    public void StartAnimation(Animation animation)
    {
        // Without lights, Toggle would index an empty array and the modulo in OnFrameStep would
        // divide by zero.
        if (m_lights.Length == 0)
            return;
        TurnAllLight(true);
        m_currentLightIndex = 0;
        SetState(animation switch
        {
            Animation.Animation1 => State.Animation1,
            Animation.Animation2 => State.Animation2,
            _ => State.Animation3,
        });
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Animation1 or State.Animation2 or State.Animation3:
                // Relies on the order of the enum: each delay state's value is one above that of
                // its step.
                SetState(m_state + 1);
                break;
            case State.Animation1Delay when m_timer > ANIMATION_1_DELAY:
                // Turns the dark light on again before the index moves; SetState then darkens the
                // next one.
                Toggle();
                m_currentLightIndex = (m_currentLightIndex + 1) % m_lights.Length;
                SetState(State.Animation1);
                break;
            case State.Animation2Delay when m_timer > ANIMATION_2_DELAY:
                m_currentLightIndex = (m_currentLightIndex + 1) % m_lights.Length;
                SetState(State.Animation2);
                break;
            case State.Animation3Delay when m_timer > ANIMATION_3_DELAY:
                Toggle();
                m_currentLightIndex = Stage.Random.Range(0, m_lights.Length);
                SetState(State.Animation3);
                break;
        }
    }

    /// <summary>
    /// Restarts the timer on each change. For Animation2 the index counts by its parity only: with
    /// four lights, index 0 lights 0 and 2, index 1 lights 1 and 3.
    /// </summary>
    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        if (next is State.Animation1 or State.Animation3)
            Toggle();
        else if (next == State.Animation2)
            for (var i = 0; i < m_lights.Length; i++)
                m_lights[i].Enabled = i % 2 == m_currentLightIndex % 2;
    }

    private void Toggle() => m_lights[m_currentLightIndex].Enabled ^= true;
}
