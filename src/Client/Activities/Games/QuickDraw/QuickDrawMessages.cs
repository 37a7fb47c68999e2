using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.QuickDraw;

/// <summary>A player has shot.</summary>
public sealed class QuickDrawInputMessage : ActivityMessage
{
    public const string KIND = "mpt-qd-input";

    public QuickDrawInputMessage() => (type, mpt) = (TYPE, KIND);

    /// <summary>Seconds after the signal; negative before it.</summary>
    public float time { get; set; }
}

/// <summary>The host tells what comes next.</summary>
public sealed class QuickDrawStateMessage : ActivityMessage
{
    public const string KIND = "mpt-qd-state";

    public QuickDrawStateMessage() => (type, mpt) = (TYPE, KIND);

    public QuickDrawActivity.State state { get; set; }

    /// <summary>Seconds before the signal.</summary>
    public float drawTime { get; set; }

    /// <summary>How the round went for the host (1) and the guest (2).</summary>
    public float p1time { get; set; }
    public float p2time { get; set; }
    public bool p1interact { get; set; }
    public bool p2interact { get; set; }
}
