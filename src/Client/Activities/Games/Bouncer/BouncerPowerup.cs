using System.Numerics;

namespace Nuvra.Activities.Bouncer;

/// <summary>A power-up: first a picture that waits for a tap, then the time for which it lasts.</summary>
public class BouncerPowerup : StateComponent<BouncerPowerup.State>
{
    public enum PowerupType
    {
        MultiBall = 0,
        BigBall = 1,
        Flippers = 2,
    }

    public enum State
    {
        Loading = 0,
        Showing = 1,
        Disappearing = 2,
        Active = 3,
        Finished = 4,
    }

    public static readonly IReadOnlyDictionary<PowerupType, string> SPRITE_NAME_BY_TYPE = new Dictionary<PowerupType, string>
    {
        [PowerupType.MultiBall] = "2balls_icon", [PowerupType.BigBall] = "big_ball_icon", [PowerupType.Flippers] = "flippers_icon",
    };

    [Bind("PowerupSprite")] private SpriteWidget m_sprite = null!;
    [Bind("PowerupSprite")] private TouchArea m_touchArea = null!;
    [Bind("GlowSprite")] private SpriteWidget m_glowSprite = null!;
    private BouncerPowerupTime m_time = new();

    public event Action<BouncerPowerup>? OnPowerupClicked;

    public PowerupType m_powerupType => m_time.Name;
    public float timeLeft => m_state == State.Active ? m_time.TimeToLive - m_timer : 0;

    protected override void OnCreated() => m_touchArea.Pressed += () =>
    {
        if (m_state != State.Showing || OnPowerupClicked == null)
            return;
        SetState(State.Active);
        OnPowerupClicked(this);
    };

    public void Init(BouncerPowerupTime time, Vector3 position, float scale)
    {
        m_time = time;
        m_sprite.Name = SPRITE_NAME_BY_TYPE[time.Name];
        Object.LocalPosition = position;
        Object.LocalScale = new Vector3(scale);
        SetState(State.Showing);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Active)
            m_sprite.Object.Active = m_glowSprite.Object.Active = false;
    }

    protected override void OnStep()
    {
        if (m_state == State.Showing && m_timer >= m_time.IconTime)
            SetState(State.Disappearing);
        else if (m_state == State.Active && m_timer >= m_time.TimeToLive)
            SetState(State.Finished);
    }
}
