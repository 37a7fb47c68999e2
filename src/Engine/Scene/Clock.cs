namespace Nuvra.Engine;

/// <summary>The times of the game. Only <see cref="Stage.Step(FrameInput, float)"/> moves them on.</summary>
public sealed class Clock(TimeProvider realClock)
{
    /// <summary>Seconds of game time between two physics steps.</summary>
    public const float PhysicsStep = 0.02f;

    /// <summary>A slower frame counts as this long for the game, so that nothing jumps after a pause.</summary>
    public const float LongestFrame = 0.05f;

    private float m_frameSeconds;

    /// <summary>The accumulator of the fixed time step.</summary>
    private float m_physicsRest;

    /// <summary>Exact: a frame is too little to be added to a float that counts days.</summary>
    private double m_time;

    /// <summary>Number of the frame, from 1.</summary>
    public int Frame { get; private set; }

    /// <summary>Game seconds since the last frame; inside a physics step <see cref="PhysicsStep"/>.</summary>
    public float Delta { get; private set; }

    /// <summary>Real seconds since the last frame, neither cut nor scaled.</summary>
    public float RealDelta { get; private set; }

    /// <summary>How fast game time runs; 0 stands still.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Game seconds since the start.</summary>
    public float Time { get; private set; }

    /// <summary>Real seconds since the start.</summary>
    public double RealTime { get; private set; }

    /// <summary>The local date and time of day.</summary>
    public DateTime Now => realClock.GetLocalNow().DateTime;

    public DateTime UtcNow => realClock.GetUtcNow().UtcDateTime;

    /// <summary>Game seconds since the last physics step.</summary>
    internal float PhysicsRest => m_physicsRest;

    /// <summary>How much of the last frame the present physics step has come to; below 0 it is still behind it.</summary>
    internal float StepPlace => m_frameSeconds > 0 ? 1 - m_physicsRest / m_frameSeconds : 1;

    internal void BeginFrame(float seconds)
    {
        Frame++;
        RealDelta = seconds;
        RealTime += seconds;
        Delta = m_frameSeconds = Math.Min(seconds, LongestFrame) * Scale;
        Time = (float)(m_time += Delta);
        m_physicsRest += Delta;
    }

    /// <summary>Says whether one more physics step is due and, if so, begins it.</summary>
    internal bool BeginPhysicsStep()
    {
        // A hair of tolerance: 0.05 + 0.03 makes four steps, whatever the float rounding says.
        if (m_physicsRest < PhysicsStep - 1e-6f)
        {
            Delta = m_frameSeconds;
            return false;
        }
        m_physicsRest -= PhysicsStep;
        Delta = PhysicsStep;
        return true;
    }
}
