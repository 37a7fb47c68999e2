using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.LeafLeap;

/// <summary>The host tells from what all leaves grow.</summary>
public sealed class LeafLeapSeedMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-seed";

    public LeafLeapSeedMessage() => (type, mpt) = (TYPE, KIND);

    public int seed { get; set; }
}

/// <summary>The guest has it.</summary>
public sealed class LeafLeapHasSeedMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-hasseed";

    public LeafLeapHasSeedMessage() => (type, mpt) = (TYPE, KIND);
}

/// <summary>Both have it, and can begin.</summary>
public sealed class LeafLeapStartMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-start";

    public LeafLeapStartMessage() => (type, mpt) = (TYPE, KIND);
}

/// <summary>A player jumps or falls.</summary>
public sealed class LeafLeapActionMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-action";

    public LeafLeapActionMessage() => (type, mpt) = (TYPE, KIND);

    /// <summary>Level and place before the move.</summary>
    public int fh { get; set; }
    public float fx { get; set; }

    /// <summary>Level and side after it.</summary>
    public int th { get; set; }
    public LeafLeapActivity.Side ts { get; set; }
}

/// <summary>The guest's time is over.</summary>
public sealed class LeafLeapTimeupMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-timeup";

    public LeafLeapTimeupMessage() => (type, mpt) = (TYPE, KIND);

    public int level { get; set; }
    public float x { get; set; }
}

/// <summary>The host tells where everybody got.</summary>
public sealed class LeafLeapCompleteMessage : ActivityMessage
{
    public const string KIND = "mpt-ll-complete";

    public LeafLeapCompleteMessage() => (type, mpt) = (TYPE, KIND);

    public int[]? level { get; set; }
    public float[]? x { get; set; }
}
