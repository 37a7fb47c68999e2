/*
 * Runs the light shows of the stage by fading the alpha of stage, corner and back lights.
 * PlayAnimation enters a start state that sets the blink target and count; OnStep then swings
 * between a fade-out and a fade-in state, and Repeat counts the blinks until it ends in Idle.
 * ShutDown instead fades all lights once from where they are. The fades read m_timer as the time
 * since their state was entered. Callers start a show and poll idle.
 */
namespace Nuvra.Activities.PopStyleMemory;

/// <summary>The bulbs round the stage, and the rays behind it.</summary>
public class MemoryGameLightsController : StateComponent<MemoryGameLightsController.State>
{
    public enum Animation
    {
        BlinkStageLightsThreeTimes = 0,
        AlternateStageLightsTwice = 1,
        BlinkBackLightsThreeTimes = 2,
        ShutDown = 3,
    }

    public enum State
    {
        Disabled = 0,
        StartState = 1,
        BlinkOrangeThreeTimes = 2,
        BlinkOrangeFadeIn = 3,
        BlinkOrangeFadeOut = 4,
        BlinkPurpleOrangeTwice = 5,
        Idle = 6,
        AlternatingColorFadeOut = 7,
        AlternatingColorFadeIn = 8,
        BlinkBackStageOut = 9,
        BlinkBackStageIn = 10,
        ShutDown = 11,
        BlinkBackStage = 12,
    }

    private const string COLOR_PINK = "pink";
    private const string COLOR_YELLOW = "yellow";
    private const float CORNER_ALPHA = 0.5f;

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind("StageFront")] private SpriteWidget m_stageLightsFront = null!;
    [Bind("StageBack")] private SpriteWidget m_stageLightsBack = null!;
    [Bind("BackLights")] private PictureWidget m_backLights = null!;
    [Bind("CornerLeft")] private SpriteWidget m_cornerLightLeft = null!;
    [Bind("CornerRight")] private SpriteWidget m_cornerLightRight = null!;
    /// <summary>
    /// Remembered so that the alternating show knows which colour comes next.
    /// </summary>
    private string m_color = "";
    private int m_blinkTarget;
    private int m_blinkCount;
    /// <summary>
    /// Alphas at the moment ShutDown begins, where its fades start.
    /// </summary>
    private float m_savedStageLightsAlpha, m_savedCornerLightsAlpha, m_savedBackLightsAlpha;

    /// <summary>
    /// StartState doesn't count as idle, so waiting for this without having started a show would
    /// not end.
    /// </summary>
    public bool idle => m_state == State.Idle;

    public void PlayAnimation(Animation animation) => SetState(animation switch
    {
        Animation.BlinkStageLightsThreeTimes => State.BlinkOrangeThreeTimes,
        Animation.AlternateStageLightsTwice => State.BlinkPurpleOrangeTwice,
        Animation.BlinkBackLightsThreeTimes => State.BlinkBackStage,
        _ => State.ShutDown,
    });

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.StartState:
                SetBackAlpha(0);
                SetCornerAlpha(CORNER_ALPHA);
                SetStageAlpha(1);
                SetStageLight(COLOR_PINK);
                break;
            case State.BlinkOrangeThreeTimes:
                Begin(m_activity.config.TimesToBlinkStageLights);
                break;
            // The stage starts pink and changes at each fade-in, so a target of 2 goes pink,
            // yellow, pink.
            case State.BlinkPurpleOrangeTwice:
                Begin(m_activity.config.TimesToAlternateStageLights);
                break;
            case State.AlternatingColorFadeIn:
                // Changed on entry to the fade-in, while the lights are faded out, so the swap of
                // sprites doesn't show.
                SetStageLight(m_color == COLOR_PINK ? COLOR_YELLOW : COLOR_PINK);
                break;
            // Starts dark and fades in first, the reverse of the stage lights, so this show ends
            // dark while theirs end lit.
            case State.BlinkBackStage:
                SetBackAlpha(0);
                (m_blinkTarget, m_blinkCount) = (m_activity.config.TimesToBlinkBackLights, 0);
                break;
            // Taken once on entry; reading them during the fade would start each step from an
            // already lowered value.
            case State.ShutDown:
                (m_savedStageLightsAlpha, m_savedCornerLightsAlpha, m_savedBackLightsAlpha) = (m_stageLightsBack.Color.A, m_cornerLightLeft.Color.A, m_backLights.Color.A);
                break;
        }
    }

    protected override void OnStep()
    {
        var stageSeconds = m_activity.config.StageLightsFadeSpeed;
        var backSeconds = m_activity.config.BackLightsFadeSpeed;
        switch (m_state)
        {
            // The start states last one step. Repeat goes back to the fades and not to them, as
            // entering them again would set the count to 0.
            case State.BlinkOrangeThreeTimes:
                SetState(State.BlinkOrangeFadeOut);
                break;
            case State.BlinkPurpleOrangeTwice:
                SetState(State.AlternatingColorFadeOut);
                break;
            case State.BlinkBackStage:
                SetState(State.BlinkBackStageIn);
                break;
            case State.BlinkOrangeFadeOut or State.AlternatingColorFadeOut:
                SetStageAlpha(Fade(1, 0, stageSeconds));
                if (m_timer > stageSeconds)
                    SetState(m_state == State.BlinkOrangeFadeOut ? State.BlinkOrangeFadeIn : State.AlternatingColorFadeIn);
                break;
            case State.BlinkOrangeFadeIn or State.AlternatingColorFadeIn:
                SetStageAlpha(Fade(0, 1, stageSeconds));
                if (m_timer > stageSeconds)
                    Repeat(m_state == State.BlinkOrangeFadeIn ? State.BlinkOrangeFadeOut : State.AlternatingColorFadeOut);
                break;
            case State.BlinkBackStageIn:
                SetBackAlpha(Fade(0, 1, backSeconds));
                if (m_timer > backSeconds)
                    SetState(State.BlinkBackStageOut);
                break;
            case State.BlinkBackStageOut:
                SetBackAlpha(Fade(1, 0, backSeconds));
                if (m_timer > backSeconds)
                    Repeat(State.BlinkBackStageIn);
                break;
            case State.ShutDown:
                var seconds = m_activity.config.LightShutdownAnimationLength;
                SetBackAlpha(Fade(m_savedBackLightsAlpha, 0, seconds));
                SetStageAlpha(Fade(m_savedStageLightsAlpha, 0, seconds));
                SetCornerAlpha(Fade(m_savedCornerLightsAlpha, 0, seconds));
                // Afterwards the lights stay out. Begin brings back the stage lights, but the
                // corners are lit again only by StartState.
                if (m_timer > seconds)
                    SetState(State.Idle);
                break;
        }
    }

    private void Begin(int times)
    {
        (m_blinkTarget, m_blinkCount) = (times, 0);
        SetStageAlpha(1);
        SetStageLight(COLOR_PINK);
    }

    /// <summary>
    /// Counts the blink just finished: with a target of 3 the third call gives 3 &gt;= 3 and ends
    /// in Idle. A target of 0 still shows one blink, because the check comes after it.
    /// </summary>
    private void Repeat(State next) => SetState(++m_blinkCount >= m_blinkTarget ? State.Idle : next);

    private float Fade(float from, float to, float seconds) => Easing.Apply(from, to, m_timer, seconds, EasingType.LINEAR);

    private void SetStageLight(string color)
    {
        m_color = color;
        m_stageLightsFront.Name = $"stage_front_light_{color}_front";
        m_stageLightsBack.Name = $"stage_front_light_{color}_back";
    }

    /// <summary>
    /// The back light's colour is the model for both, so the front takes over its red, green and
    /// blue as well as the alpha.
    /// </summary>
    private void SetStageAlpha(float alpha) => m_stageLightsFront.Color = m_stageLightsBack.Color = m_stageLightsBack.Color with { A = alpha };

    /// <summary>
    /// Here the left light is the model for both, which is why ShutDown saves just the left alpha.
    /// </summary>
    private void SetCornerAlpha(float alpha) => m_cornerLightLeft.Color = m_cornerLightRight.Color = m_cornerLightLeft.Color with { A = alpha };

    private void SetBackAlpha(float alpha) => m_backLights.Color = m_backLights.Color with { A = alpha };
}
