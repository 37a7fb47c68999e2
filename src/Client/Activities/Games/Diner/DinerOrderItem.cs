namespace Nuvra.Activities.Diner;

/// <summary>A piece of the order, which blinks where the tray was wrong.</summary>
public class DinerOrderItem : StateComponent<DinerOrderItem.State>
{
    public enum State
    {
        Idle = 0,
        Highlight = 1,
    }

    private static readonly Color s_away = new(0, 0, 0, 0);

    [Bind("OrderSprite")] private SpriteWidget m_sprite = null!;
    private float m_duration;

    public void Show(string piece, int place, float highlight)
    {
        m_duration = highlight;
        m_sprite.Name = piece;
        m_sprite.SizeToPicture();
        m_sprite.Depth = place;
        m_sprite.Color = Color.White;
        SetState(State.Idle);
    }

    public void Highlight() => SetState(State.Highlight);

    protected override void OnStep()
    {
        if (m_state == State.Idle)
            return;
        m_sprite.Color = Pulse.Apply(Color.White, s_away, m_timer, m_duration, PulseType.LINEAR, PulseMode.CLAMP);
        if (m_timer >= m_duration)
            SetState(State.Idle);
    }
}
