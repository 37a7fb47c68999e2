/*
 * Interpolates between two values along a curve picked by EasingType, for numbers, vectors,
 * rotations, colours and angles. The float Apply does the work: it settles the ends of the time
 * span first and then evaluates one formula per curve, with small helpers for the shared shapes.
 * The vector overload runs it once per axis, so a curve may carry the result past the end value.
 * Rotations, colours and angles go through Fraction instead, which holds the share between 0 and
 * 1. Nothing is kept between calls; the caller supplies the elapsed time.
 */
using System.Numerics;

namespace Nuvra.Client.Foundation;

/// <summary>The curves of <see cref="Easing"/>. Files name them in lower case.</summary>
public enum EasingType
{
    IN_QUADRATIC, OUT_QUADRATIC, IN_OUT_QUADRATIC,
    IN_CUBIC, OUT_CUBIC, IN_OUT_CUBIC,
    IN_SINE, OUT_SINE, IN_OUT_SINE,
    IN_EXPONENTIAL, OUT_EXPONENTIAL, IN_OUT_EXPONENTIAL,
    IN_CIRCULAR, OUT_CIRCULAR, IN_OUT_CIRCULAR,
    IN_ELASTIC, OUT_ELASTIC, IN_OUT_ELASTIC,
    IN_BACK, OUT_BACK, IN_OUT_BACK,
    IN_BOUNCE, OUT_BOUNCE, IN_OUT_BOUNCE,
    LINEAR,
}

/// <summary>
/// Penner's easing curves. <c>param</c> is the strength of the back, elastic and bounce curves; 1 is the usual one.
/// </summary>
public static class Easing
{
    public static float Apply(float start, float end, float currentTime, float totalTime, EasingType type, float param = 1)
    {
        // Comes first so that a span of no length lands on the end even at time 0, and so that the
        // divisions below never divide by zero.
        if (totalTime == 0)
            return end;
        if (currentTime <= 0)
            return start;
        // Beyond this check t lies between 0 and 1, which keeps the square roots of the circular
        // curves real. It also makes the exponential curves finish exactly, since their formulas
        // miss one end by about a thousandth of the change.
        if (currentTime >= totalTime)
            return end;

        var c = end - start;
        var d = totalTime;
        var t = currentTime / d;
        // Runs from 0 to 2, so that below 1 means the first half: at time 3 of 4, t is 0.75 and g
        // is 1.5.
        var g = currentTime / (d / 2);
        switch (type)
        {
            case EasingType.LINEAR:
                return start + c * t;
            case EasingType.IN_QUADRATIC:
                return start + c * t * t;
            case EasingType.OUT_QUADRATIC:
                return start - c * t * (t - 2);
            case EasingType.IN_OUT_QUADRATIC:
                return g < 1 ? start + c / 2 * g * g : start - c / 2 * ((g - 1) * (g - 3) - 1);
            case EasingType.IN_CUBIC:
                return start + c * t * t * t;
            case EasingType.OUT_CUBIC:
                return start + c * (Cube(t - 1) + 1);
            case EasingType.IN_OUT_CUBIC:
                return g < 1 ? start + c / 2 * Cube(g) : start + c / 2 * (Cube(g - 2) + 2);
            case EasingType.IN_SINE:
                return start + c * (1 - MathF.Cos(t * MathF.PI / 2));
            case EasingType.OUT_SINE:
                return start + c * MathF.Sin(t * MathF.PI / 2);
            case EasingType.IN_OUT_SINE:
                return start + c / 2 * (1 - MathF.Cos(MathF.PI * t));
            case EasingType.IN_EXPONENTIAL:
                return start + c * MathF.Pow(2, 10 * (t - 1));
            case EasingType.OUT_EXPONENTIAL:
                return start + c * (1 - MathF.Pow(2, -10 * t));
            case EasingType.IN_OUT_EXPONENTIAL:
                return g < 1
                    ? start + c / 2 * MathF.Pow(2, 10 * (g - 1))
                    : start + c / 2 * (2 - MathF.Pow(2, -10 * (g - 1)));
            case EasingType.IN_CIRCULAR:
                return start + c * (1 - MathF.Sqrt(1 - t * t));
            case EasingType.OUT_CIRCULAR:
                return start + c * MathF.Sqrt(1 - (t - 1) * (t - 1));
            case EasingType.IN_OUT_CIRCULAR:
                return g < 1
                    ? start + c / 2 * (1 - MathF.Sqrt(1 - g * g))
                    : start + c / 2 * (MathF.Sqrt(1 - (g - 2) * (g - 2)) + 1);
            case EasingType.IN_ELASTIC:
                // The period is a share of d, so the number of swings does not depend on the
                // duration. Towards t = 1 Wave nears -1, and the minus sign turns that into the
                // full change.
                return start - c * MathF.Pow(2, 10 * (t - 1)) * Wave((t - 1) * d, 0.3f * d * param);
            case EasingType.OUT_ELASTIC:
                return start + c + c * MathF.Pow(2, -10 * t) * Wave(t * d, 0.3f * d * param);
            case EasingType.IN_OUT_ELASTIC:
                return g < 1
                    ? start - c / 2 * MathF.Pow(2, 10 * (g - 1)) * Wave((g - 1) * d, 0.45f * d * param)
                    : start + c + c / 2 * MathF.Pow(2, -10 * (g - 1)) * Wave((g - 1) * d, 0.45f * d * param);
            case EasingType.IN_BACK:
                return start + c * Overshoot(t, 1.70158f * param);
            case EasingType.OUT_BACK:
                // IN_BACK mirrored in time and value, so it overshoots the end instead of dipping
                // below the start.
                return start + c * (1 - Overshoot(1 - t, 1.70158f * param));
            case EasingType.IN_OUT_BACK:
                var strength = 1.70158f * param * 1.525f;
                return g < 1 ? start + c / 2 * Overshoot(g, strength) : start + c / 2 * (2 - Overshoot(2 - g, strength));
            case EasingType.OUT_BOUNCE:
                return start + c * Bounce(t, 7.5625f * param);
            case EasingType.IN_BOUNCE:
                // Runs OUT_BOUNCE backwards: at time 1 of 4 it takes the bounce at time 3 away
                // from the end value.
                return start + c - Apply(0, c, d - currentTime, d, EasingType.OUT_BOUNCE, param);
            case EasingType.IN_OUT_BOUNCE:
                // Each half is a whole bounce at double speed and half height; at exactly d / 2
                // the second call returns 0, which gives the midpoint.
                return currentTime < d / 2
                    ? start + 0.5f * Apply(0, c, 2 * currentTime, d, EasingType.IN_BOUNCE, param)
                    : start + c / 2 + 0.5f * Apply(0, c, 2 * currentTime - d, d, EasingType.OUT_BOUNCE, param);
            default:
                return 0;
        }
    }

    public static Vector3 Apply(EasingType type, Vector3 start, Vector3 end, float currentTime, float totalTime, float param = 1) => new(
        Apply(start.X, end.X, currentTime, totalTime, type, param),
        Apply(start.Y, end.Y, currentTime, totalTime, type, param),
        Apply(start.Z, end.Z, currentTime, totalTime, type, param));

    /// <summary>
    /// Back and elastic curves lose their overshoot here, because Fraction cuts it off.
    /// </summary>
    public static Quaternion Apply(EasingType type, Quaternion start, Quaternion end, float currentTime, float totalTime, float param = 1) =>
        Quaternion.Slerp(start, end, Fraction(type, currentTime, totalTime, param));

    public static Color Apply(EasingType type, Color start, Color end, float currentTime, float totalTime, float param = 1) =>
        Color.Lerp(start, end, Fraction(type, currentTime, totalTime, param));

    /// <summary>Turns from one angle to another, in degrees, the shorter way round.</summary>
    public static float ApplyAngle(float start, float end, float currentTime, float totalTime, EasingType type, float param = 1)
    {
        // The remainder keeps the sign of the difference and is then brought into the range above
        // -180 up to 180. From 350 to 10 it is -340, which becomes 20; a half turn always goes
        // upwards.
        var way = (end - start) % 360;
        if (way > 180)
            way -= 360;
        else if (way <= -180)
            way += 360;
        // The result is not wrapped: the turn from 350 to 10 ends at 370.
        return start + way * Fraction(type, currentTime, totalTime, param);
    }

    private static float Fraction(EasingType type, float currentTime, float totalTime, float param) =>
        Math.Clamp(Apply(0, 1, currentTime, totalTime, type, param), 0, 1);

    private static float Cube(float x) => x * x * x;

    /// <summary>
    /// The shift by a quarter period makes the sine -1 at time 0, which the elastic curves need to
    /// meet their ends.
    /// </summary>
    private static float Wave(float time, float period) => MathF.Sin((time - period / 4) * MathF.Tau / period);

    /// <summary>
    /// Gives 0 at 0 and 1 at 1 for any strength, and is negative while x is below strength /
    /// (strength + 1), about 0.63 for 1.70158.
    /// </summary>
    private static float Overshoot(float x, float strength) => x * x * ((strength + 1) * x - strength);

    /// <summary>
    /// Four parabolas whose added offsets fit a strength of 7.5625, where neighbouring arcs meet at
    /// 1. For t = 0.5 the second arc gives 0.015625 + 0.75.
    /// </summary>
    private static float Bounce(float t, float strength) => t switch
    {
        < 1 / 2.75f => strength * t * t,
        < 2 / 2.75f => strength * Square(t - 1.5f / 2.75f) + 0.75f,
        < 2.5f / 2.75f => strength * Square(t - 2.25f / 2.75f) + 0.9375f,
        _ => strength * Square(t - 2.625f / 2.75f) + 0.984375f,
    };

    private static float Square(float x) => x * x;
}
