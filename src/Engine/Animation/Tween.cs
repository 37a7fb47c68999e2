using System.Numerics;

namespace Nuvra.Engine;

/// <summary>How a tween goes from its beginning to its end.</summary>
public enum TweenCurve
{
    Linear,
    EaseIn,
    EaseOut,
    EaseInOut,

    /// <summary>Goes a little too far and comes back.</summary>
    Overshoot,
}

public enum TweenStyle
{
    Once,
    Loop,
    BackAndForth,
}

/// <summary>Moves one thing from a beginning to an end, and back. It is enabled while it runs.</summary>
public abstract class Tween : Component, IMoving
{
    private float m_waited;
    private float m_progress;
    private int m_direction = 1;

    /// <summary>Seconds; 0 stands still.</summary>
    [Field] public float Duration { get; set; } = 1;

    /// <summary>Seconds before it first begins, for which it shows its beginning.</summary>
    [Field] public float Delay { get; set; }

    [Field] public TweenCurve Curve { get; set; } = TweenCurve.EaseInOut;
    [Field] public TweenStyle Style { get; set; }

    /// <summary>Called when it has come to its end, or back to its beginning; it may be started again there. Loops never end.</summary>
    public Action? Finished { get; set; }

    /// <summary>Runs towards the end, from where it is.</summary>
    public void PlayForward() => Play(1);

    /// <summary>Runs towards the beginning.</summary>
    public void PlayReverse() => Play(-1);

    /// <summary>Runs to the end anew, whatever it did until now.</summary>
    public void Replay()
    {
        ToStart();
        PlayForward();
    }

    /// <summary>How far it is from its beginning (0) to its end (1); if it runs, it goes on from what is set.</summary>
    public float Progress
    {
        get => m_progress;
        set
        {
            m_progress = Math.Clamp(value, 0, 1);
            m_waited = 0;
            Show(Bend(m_progress));
        }
    }

    /// <summary>Jumps to the beginning.</summary>
    public void ToStart() => Progress = 0;

    /// <summary>Shows a moment between beginning (0) and end (1); some curves pass both.</summary>
    protected abstract void Show(float progress);

    void IMoving.Move(float seconds)
    {
        if (Duration <= 0)
            return;
        if (m_waited < Delay)
        {
            m_waited += seconds;
            seconds = Math.Max(0, m_waited - Delay);
        }
        m_progress += seconds / Duration * m_direction;
        var ended = false;
        if (m_direction > 0 ? m_progress >= 1 : m_progress <= 0)
            switch (Style)
            {
                case TweenStyle.Loop:
                    m_progress -= MathF.Floor(m_progress);
                    break;
                case TweenStyle.BackAndForth:
                    m_progress = Math.Clamp(m_direction > 0 ? 2 - m_progress : -m_progress, 0, 1);
                    m_direction = -m_direction;
                    break;
                default:
                    m_progress = Math.Clamp(m_progress, 0, 1);
                    Enabled = false;
                    ended = true;
                    break;
            }
        Show(Bend(m_progress));
        if (ended)
            Finished?.Invoke();
    }

    private void Play(int direction)
    {
        m_direction = direction;
        Enabled = true;
    }

    private float Bend(float t) => Curve switch
    {
        TweenCurve.EaseIn => t * t,
        TweenCurve.EaseOut => t * (2 - t),
        TweenCurve.EaseInOut => t * t * (3 - 2 * t),
        TweenCurve.Overshoot => 1 + (t - 1) * (t - 1) * (2.7f * (t - 1) + 1.7f),
        _ => t,
    };
}

[Element("tweenPosition")]
public sealed class TweenPosition : Tween
{
    [Field] public Vector3 From { get; set; }
    [Field] public Vector3 To { get; set; }

    protected override void Show(float progress) => Object.LocalPosition = From + (To - From) * progress;
}

[Element("tweenScale")]
public sealed class TweenScale : Tween
{
    [Field] public Vector3 From { get; set; } = Vector3.One;
    [Field] public Vector3 To { get; set; } = Vector3.One;

    protected override void Show(float progress) => Object.LocalScale = From + (To - From) * progress;
}

/// <summary>Turns by Euler degrees, also by more than one round.</summary>
[Element("tweenRotation")]
public sealed class TweenRotation : Tween
{
    [Field] public Vector3 From { get; set; }
    [Field] public Vector3 To { get; set; }

    protected override void Show(float progress) => Object.LocalEuler = From + (To - From) * progress;
}

/// <summary>Changes the colour of the widget beside it.</summary>
[Element("tweenColor")]
public sealed class TweenColor : Tween
{
    private Widget? m_widget;

    [Field] public Color From { get; set; } = Color.White;
    [Field] public Color To { get; set; } = Color.White;

    protected override void Show(float progress)
    {
        m_widget ??= Object.Get<Widget>();
        if (m_widget != null)
            m_widget.Color = Color.Lerp(From, To, progress);
    }
}

/// <summary>Dims the panel beside it, or else the widget.</summary>
[Element("tweenAlpha")]
public sealed class TweenAlpha : Tween
{
    private Panel? m_panel;
    private Widget? m_widget;

    [Field] public float From { get; set; } = 1;
    [Field] public float To { get; set; } = 1;

    protected override void Show(float progress)
    {
        m_panel ??= Object.Get<Panel>();
        m_widget ??= Object.Get<Widget>();
        var alpha = Math.Clamp(From + (To - From) * progress, 0, 1);
        if (m_panel != null)
            m_panel.Alpha = alpha;
        else if (m_widget != null)
            m_widget.Color = m_widget.Color.WithAlpha(alpha);
    }
}
