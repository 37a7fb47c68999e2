using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Follows a goal like something with weight on a critically damped spring: it gathers speed, keeps it when the goal moves,
/// and comes to rest without swinging past. The same at any frame rate.
/// </summary>
public static class Smoothing
{
    /// <param name="now">Where it is.</param>
    /// <param name="goal">Where it shall go.</param>
    /// <param name="velocity">Kept by the caller from step to step.</param>
    /// <param name="time">About the seconds that it lags behind; 0 is there at once.</param>
    /// <param name="seconds">Length of this step.</param>
    public static float Towards(float now, float goal, ref float velocity, float time, float seconds)
    {
        if (seconds <= 0)
            return now;
        var way = now - goal;
        var stiffness = 2 / Math.Max(time, 1e-5f);
        var push = velocity + stiffness * way;
        var kept = MathF.Exp(-stiffness * seconds);
        var next = (way + push * seconds) * kept;
        if (way * next < 0)
        {
            velocity = 0;
            return goal;
        }
        velocity = (velocity - stiffness * push * seconds) * kept;
        return goal + next;
    }

    public static Vector3 Towards(Vector3 now, Vector3 goal, ref Vector3 velocity, float time, float seconds) => new(
        Towards(now.X, goal.X, ref velocity.X, time, seconds),
        Towards(now.Y, goal.Y, ref velocity.Y, time, seconds),
        Towards(now.Z, goal.Z, ref velocity.Z, time, seconds));
}
