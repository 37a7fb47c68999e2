namespace Nuvra.Engine;

/// <summary>Values between the keys of a track.</summary>
public static class KeySampling
{
    /// <summary>The track's value at a time within the clip.</summary>
    public static float At(this ClipTrack track, float time, Clip clip)
    {
        var keys = track.Keys;
        if (keys.Length == 1 || time <= keys[0].Time)
            return keys[0].Value;
        if (time >= keys[^1].Time)
            return keys[^1].Value;
        var i = 0;
        while (keys[i + 1].Time <= time)
            i++;
        var (a, b) = (keys[i], keys[i + 1]);
        if (track.Curve == KeyCurve.Step)
            return a.Value;
        var length = b.Time - a.Time;
        var t = (time - a.Time) / length;
        if (track.Curve == KeyCurve.Linear)
            return a.Value + (b.Value - a.Value) * t;
        var (t2, t3) = (t * t, t * t * t);
        return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * length * Slope(keys, i, clip)
            + (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * length * Slope(keys, i + 1, clip);
    }

    /// <summary>How steep the curve is at a key: as from the key before to the key after. A loop goes on past its ends.</summary>
    private static float Slope(ClipKey[] keys, int i, Clip clip)
    {
        if (i > 0 && i < keys.Length - 1)
            return (keys[i + 1].Value - keys[i - 1].Value) / (keys[i + 1].Time - keys[i - 1].Time);
        var isRound = clip.Loop && keys.Length > 2 && keys[0].Time == 0 && MathF.Abs(keys[^1].Time - clip.Length) < 0.001f;
        return isRound ? (keys[1].Value - keys[^2].Value) / (keys[1].Time + clip.Length - keys[^2].Time) : 0;
    }
}
