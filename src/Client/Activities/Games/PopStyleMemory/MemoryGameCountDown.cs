using System.Numerics;
using Sounds = Nuvra.Activities.PopStyleMemory.MemoryGameConfig.Sounds;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A large digit for each second in which one may look.</summary>
public class MemoryGameCountDown : StateComponent<MemoryGameCountDown.State>
{
    public enum State
    {
        Disabled = 0,
        Countdown = 1,
        FinishedCount = 2,
        Reset = 3,
    }

    private const float GROWN = 1.5f;

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind(".")] private SpriteWidget m_digit = null!;
    private int m_currentDigit;

    public bool finishedCountdown => m_state == State.FinishedCount;

    public void CountDown(int fromDigit)
    {
        m_currentDigit = fromDigit;
        SetState(State.Countdown);
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Countdown:
                m_activity.Play(Sounds.CountdownHit);
                m_digit.Name = $"numbers_{m_currentDigit}";
                m_digit.SizeToPicture();
                Show(1, 1);
                break;
            case State.FinishedCount:
                m_activity.Play(Sounds.CountdownEnd);
                break;
            case State.Reset:
                Show(1, 0);
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state != State.Countdown)
            return;
        Show(Easing.Apply(1, GROWN, m_timer, 1, EasingType.OUT_CUBIC), Easing.Apply(1, 0, m_timer, 1, EasingType.IN_CUBIC));
        if (m_timer <= 1)
            return;
        if (m_currentDigit <= 0)
            SetState(State.FinishedCount);
        else
            CountDown(m_currentDigit - 1);
    }

    private void Show(float scale, float alpha)
    {
        Object.LocalScale = new Vector3(scale);
        m_digit.Color = m_digit.Color with { A = alpha };
    }
}
