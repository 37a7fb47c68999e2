using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.FourInRow;

/// <summary>The host tells whose turn it is.</summary>
public sealed class FourInRowTurnMessage : ActivityMessage
{
    public const string KIND = "mpt-fir-turn";

    public FourInRowTurnMessage() => (type, mpt) = (TYPE, KIND);

    public bool hostTurn { get; set; }
}

/// <summary>A player lets a guest fall.</summary>
public sealed class FourInRowActionMessage : ActivityMessage
{
    public const string KIND = "mpt-fir-action";

    public FourInRowActionMessage() => (type, mpt) = (TYPE, KIND);

    /// <summary>The host's guest falls.</summary>
    public bool hostTurn { get; set; }
    public int column { get; set; }
}

/// <summary>The host tells how it has ended.</summary>
public sealed class FourInRowOutroMessage : ActivityMessage
{
    public const string KIND = "mpt-fir-outro";

    public FourInRowOutroMessage() => (type, mpt) = (TYPE, KIND);

    public FourInRowActivity.Winner winner { get; set; }

    /// <summary>Somebody took too long.</summary>
    public bool timeout { get; set; }

    /// <summary>The four in a row, if there are such.</summary>
    public FourInRowActivity.Grid[]? sequence { get; set; }
}
