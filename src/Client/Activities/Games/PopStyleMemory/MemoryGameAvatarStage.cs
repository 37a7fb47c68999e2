using System.Numerics;
using Sounds = Nuvra.Activities.PopStyleMemory.MemoryGameConfig.Sounds;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A curtain, behind which somebody stands.</summary>
public class MemoryGameAvatarStage : StateComponent<MemoryGameAvatarStage.State>
{
    public enum State
    {
        Disabled = 0,
        CurtainUp = 3,
        CurtainGoingUp = 5,
        CurtainGoingDown = 6,
        CurtainDown = 8,
    }

    private const float UP_HEIGHT = 777;
    private const float DOWN_HEIGHT = 0;

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind("Long")] private SceneObject m_curtain = null!;
    [Bind("Spot")] private SpriteWidget m_spotLight = null!;
    [Bind("Lights")] private SceneObject m_lights = null!;

    public bool isVisible => m_state == State.CurtainUp;

    public void Init(Vector3 position, Color spotColor)
    {
        Object.LocalPosition = position;
        m_spotLight.Color = spotColor;
        SetState(State.CurtainDown);
    }

    public void Show() => SetState(State.CurtainGoingUp);

    public void Hide() => SetState(State.CurtainGoingDown);

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.CurtainUp:
                SetHeight(UP_HEIGHT);
                m_lights.Active = true;
                break;
            case State.CurtainDown:
                SetHeight(DOWN_HEIGHT);
                m_lights.Active = false;
                break;
            case State.CurtainGoingUp:
                m_activity.Play(Sounds.CurtainSlide);
                break;
            case State.CurtainGoingDown:
                m_activity.Play(Sounds.CurtainSlide);
                m_lights.Active = false;
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state == State.CurtainGoingUp)
            Move(DOWN_HEIGHT, UP_HEIGHT, m_activity.config.CurtainOpenAnimationLength, State.CurtainUp);
        else if (m_state == State.CurtainGoingDown)
            Move(UP_HEIGHT, DOWN_HEIGHT, m_activity.config.CurtainCloseAnimationLength, State.CurtainDown);
    }

    private void Move(float from, float to, float seconds, State next)
    {
        SetHeight(Easing.Apply(from, to, m_timer, seconds, EasingType.IN_BACK, 0.5f));
        if (m_timer > seconds)
            SetState(next);
    }

    private void SetHeight(float height) => m_curtain.LocalPosition = m_curtain.LocalPosition with { Y = height };
}
