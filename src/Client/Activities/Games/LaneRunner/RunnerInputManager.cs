using System.Numerics;

namespace Nuvra.Activities.LaneRunner;

/// <summary>Tells where the player wants to go: by the arrow keys, or by swipes while the finger is still down.</summary>
public class RunnerInputManager : Component
{
    private readonly RunnerSwipe m_swipe = new();

    public event Action<InputAction>? GestureEvent;

    public bool IsEnabled { get; set; }

    protected override void OnFrameStep()
    {
        if (!IsEnabled)
            return;
        var swipe = m_swipe.Read(Stage.Input, App.Clock.RealTime, Stage.Size.X);
        if (Stage.Input.WentDown(Key.Left) || swipe.X < 0)
            GestureEvent?.Invoke(InputAction.LEFT);
        else if (Stage.Input.WentDown(Key.Right) || swipe.X > 0)
            GestureEvent?.Invoke(InputAction.RIGHT);
        else if (Stage.Input.WentDown(Key.Up) || swipe.Y > 0)
            GestureEvent?.Invoke(InputAction.UP);
        else if (Stage.Input.WentDown(Key.Down) || swipe.Y < 0)
            GestureEvent?.Invoke(InputAction.DOWN);
    }
}

/// <summary>
/// Tells a swipe as soon as the finger has gone far enough, and then no other before it was lifted. Only its last half second
/// counts, so that a slow drag may end in a flick.
/// </summary>
public sealed class RunnerSwipe
{
    /// <summary>Of the window's width.</summary>
    private const float MIN_DISTANCE = 0.025f;

    // Seconds of touch.
    private const float MIN_DURATION = 0.05f;
    private const float MAX_DURATION = 1;
    private const float HISTORY_SAMPLE_TIME = 0.5f;

    private readonly Queue<(double Time, Vector2 Place)> m_history = [];
    private double m_touchedAt;
    private bool m_isRecognizing;

    /// <summary>Ask once a frame.</summary>
    /// <param name="input">Of this frame.</param>
    /// <param name="now">Real seconds.</param>
    /// <param name="width">Of the window.</param>
    /// <returns>One step to the side, up (y = 1) or down, once for each swipe; zero otherwise.</returns>
    public Vector2 Read(Input input, double now, float width)
    {
        if (input.PointerWentDown)
        {
            m_history.Clear();
            (m_touchedAt, m_isRecognizing) = (now, true);
        }
        if (!input.PointerIsDown || now - m_touchedAt >= MAX_DURATION)
            m_isRecognizing = false;
        if (!m_isRecognizing)
            return default;
        m_history.Enqueue((now, input.Pointer));
        while (m_history.Peek().Time < now - HISTORY_SAMPLE_TIME)
            m_history.Dequeue();
        var way = input.Pointer - m_history.Peek().Place;
        var (across, up) = (MathF.Abs(way.X), MathF.Abs(way.Y));
        if (now - m_touchedAt < MIN_DURATION || Math.Max(across, up) < MIN_DISTANCE * width)
            return default;
        m_isRecognizing = false;
        return across > up ? new Vector2(MathF.Sign(way.X), 0) : new Vector2(0, MathF.Sign(way.Y));
    }
}
