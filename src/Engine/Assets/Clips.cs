namespace Nuvra.Engine;

/// <summary>How a value moves from one key to the next.</summary>
public enum KeyCurve : byte
{
    /// <summary>Gently through all keys, without corners.</summary>
    Smooth,

    Linear,

    /// <summary>Stays, and jumps at the next key.</summary>
    Step,
}

public readonly record struct ClipKey(float Time, float Value);

/// <summary>One moving number.</summary>
/// <param name="Target">Name or path of the object below the clip player; empty for the player's own.</param>
/// <param name="Field">"pos.x", "rot.z", "scale" or "scale.y", "active", or a component's field: "label.color.a".</param>
public sealed record ClipTrack(string Target, string Field, KeyCurve Curve, ClipKey[] Keys);

/// <summary>Calls a public operation of a component beside the player when the clip passes a time.</summary>
public sealed record ClipEvent(float Time, string Operation, string Argument);

/// <summary>A movement, by its name.</summary>
/// <param name="Length">In seconds.</param>
/// <param name="Loop">Begins anew at its end; otherwise it stops there.</param>
public sealed record Clip(string Name, float Length, bool Loop, IReadOnlyList<ClipTrack> Tracks, IReadOnlyList<ClipEvent> Events);

/// <summary>Clips that belong together, such as all movements of a body.</summary>
public sealed class ClipSet : Asset
{
    private readonly Dictionary<string, Clip> m_byName;

    public ClipSet(IReadOnlyList<Clip> clips)
    {
        Clips = clips;
        m_byName = clips.ToDictionary(clip => clip.Name);
    }

    public IReadOnlyList<Clip> Clips { get; }

    public Clip? Find(string name) => m_byName.GetValueOrDefault(name);
}
