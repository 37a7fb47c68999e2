using System.Numerics;

namespace Nuvra.Activities.Estates;

/// <summary>How many coins have come or gone. It rises and sinks back once.</summary>
public class EstatesOSF : Component
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        Tween = 2,
        Done = 3,
    }

    private const float HEIGHT = 150;

    /// <summary>Seconds for each way.</summary>
    private const float DURATION = 1;

    [Bind("Sprite")] private SpriteWidget m_sprite = null!;
    [Bind("Label")] private Label m_label = null!;
    private State m_state;
    private float m_timer;
    private bool m_forward;
    private Vector3 m_startPosition;

    public void Init()
    {
        m_startPosition = Object.LocalPosition;
        m_state = State.Idle;
        Place(0);
    }

    public void Show(string text)
    {
        m_label.Text = text;
        m_forward = true;
        m_state = State.Tween;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Tween)
            return;
        m_timer += App.Clock.Delta;
        var part = Math.Min(1, m_timer / DURATION);
        Place(m_forward ? part : 1 - part);
        if (m_timer <= DURATION)
            return;
        m_timer = 0;
        if (!m_forward)
        {
            m_state = State.Done;
            Object.Destroy();
        }
        m_forward = false;
    }

    private void Place(float part)
    {
        var eased = Easing.Apply(0, 1, part, 1, EasingType.IN_OUT_SINE);
        Object.LocalPosition = m_startPosition + new Vector3(0, HEIGHT * eased, 0);
        Object.LocalScale = new Vector3(eased);
        m_sprite.Color = m_sprite.Color with { A = part };
        m_label.Color = m_label.Color with { A = part };
    }
}
