using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>The shape of one beat, from min to max and back.</summary>
public enum PulseType
{
    LINEAR = 0,
    QUADRATIC = 1,
    CUBIC = 2,
    SINE = 3,

    /// <summary>The peak comes early, or late.</summary>
    BLIP_EARLY = 4,
    BLIP_LATE = 5,
}

public enum PulseMode
{
    CLAMP = 0,
    LOOP = 1,
    PING_PONG = 2,
}

/// <summary>Curves for sizes and colours that beat.</summary>
public static class Pulse
{
    public static float Apply(float min, float max, float currentTime, float cycleTime, PulseType type, PulseMode mode)
    {
        if (cycleTime == 0)
            return min;
        var phase = currentTime / cycleTime;
        phase = mode switch
        {
            PulseMode.CLAMP => Math.Clamp(phase, 0, 1),
            PulseMode.LOOP => phase % 1,
            _ => phase % 2 > 1 ? 2 - phase % 2 : phase % 2,
        };
        return type switch
        {
            PulseType.LINEAR => Halves(min, max, phase, EasingType.LINEAR),
            PulseType.QUADRATIC => Halves(min, max, phase, EasingType.IN_OUT_QUADRATIC),
            PulseType.CUBIC => Halves(min, max, phase, EasingType.IN_OUT_CUBIC),
            PulseType.SINE => Bump(min, max, phase),
            PulseType.BLIP_EARLY => Bump(min, max, Easing.Apply(0, 1, phase, 1, EasingType.OUT_QUADRATIC)),
            PulseType.BLIP_LATE => Bump(min, max, Easing.Apply(0, 1, phase, 1, EasingType.IN_QUADRATIC)),
            _ => 0,
        };
    }

    public static Vector3 Apply(Vector3 min, Vector3 max, float currentTime, float cycleTime, PulseType type, PulseMode mode) => new(
        Apply(min.X, max.X, currentTime, cycleTime, type, mode),
        Apply(min.Y, max.Y, currentTime, cycleTime, type, mode),
        Apply(min.Z, max.Z, currentTime, cycleTime, type, mode));

    public static Quaternion Apply(Quaternion min, Quaternion max, float currentTime, float cycleTime, PulseType type, PulseMode mode) =>
        Quaternion.Slerp(min, max, Apply(0, 1, currentTime, cycleTime, type, mode));

    public static Color Apply(Color min, Color max, float currentTime, float cycleTime, PulseType type, PulseMode mode) =>
        Color.Lerp(min, max, Math.Clamp(Apply(0, 1, currentTime, cycleTime, type, mode), 0, 1));

    public static float ApplyAngle(float min, float max, float currentTime, float cycleTime, PulseType type, PulseMode mode) =>
        Easing.ApplyAngle(min, max, Apply(0, 1, currentTime, cycleTime, type, mode), 1, EasingType.LINEAR);

    private static float Halves(float min, float max, float phase, EasingType easing) =>
        phase < 0.5f ? Easing.Apply(min, max, phase * 2, 1, easing) : Easing.Apply(max, min, phase * 2 - 1, 1, easing);

    private static float Bump(float min, float max, float phase) =>
        min + (max - min) * (0.5f + 0.5f * MathF.Cos(MathF.Tau * phase - MathF.PI));
}
