using System.Numerics;

namespace Nuvra.Client.Activities;

/// <summary>Tells in which of four directions the player swipes.</summary>
public sealed class SwipeGesture
{
    private Vector2? m_start;

    /// <summary>Shorter ones are taps; in pixels.</summary>
    public float ShortestSwipe { get; init; }

    /// <summary>Ask once a frame.</summary>
    /// <returns>One step to the side, up (y = 1) or down, in the frame in which the finger is lifted; zero otherwise.</returns>
    public Vector2 Read(Input input)
    {
        if (input.PointerWentDown)
            m_start = input.Pointer;
        if (!input.PointerWentUp || m_start is not { } start)
            return default;
        m_start = null;
        return Direction(input.Pointer - start);
    }

    /// <summary>Forgets a swipe that has begun.</summary>
    public void Cancel() => m_start = null;

    internal Vector2 Direction(Vector2 way) =>
        way == default || way.Length() < ShortestSwipe ? default
        : MathF.Abs(way.X) > MathF.Abs(way.Y) ? new Vector2(MathF.Sign(way.X), 0) : new Vector2(0, MathF.Sign(way.Y));
}
