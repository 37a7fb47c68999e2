using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Activities.Estates;

/// <summary>The host tells whose turn it is.</summary>
public sealed class EstatesTurnMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-turn";

    public EstatesTurnMessage() => (type, mpt) = (TYPE, KIND);

    public bool hostTurn { get; set; }
}

/// <summary>The host has rolled the dice.</summary>
public sealed class EstatesDiceMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-dice";

    public EstatesDiceMessage() => (type, mpt) = (TYPE, KIND);

    public int[] results { get; set; } = [];
}

public sealed class EstatesStateMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-state";

    public EstatesStateMessage() => (type, mpt) = (TYPE, KIND);

    public EstatesActivity.State state { get; set; }
}

/// <summary>The player on turn reads something; the other one reads the other half of it.</summary>
public sealed class EstatesShowPopupMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-showpopup";

    public EstatesShowPopupMessage() => (type, mpt) = (TYPE, KIND);

    public EstatesPopup.PopupType popupType { get; set; }
    public string? cellName { get; set; }
}

public sealed class EstatesHidePopupMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-hidepopup";

    public EstatesHidePopupMessage() => (type, mpt) = (TYPE, KIND);
}

/// <summary>The player on turn goes back to the start.</summary>
public sealed class EstatesResetPlayerMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-resetplayer";

    public EstatesResetPlayerMessage() => (type, mpt) = (TYPE, KIND);
}

public sealed class EstatesExtraTurnsMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-extraturns";

    public EstatesExtraTurnsMessage() => (type, mpt) = (TYPE, KIND);

    public int currentPlayerExtraTurns { get; set; }
    public int otherPlayerExtraTurns { get; set; }
    public bool showDouble { get; set; }
}

public sealed class EstatesMoneyMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-money";

    public EstatesMoneyMessage() => (type, mpt) = (TYPE, KIND);

    public int hostMoney { get; set; }
    public int guestMoney { get; set; }
}

/// <summary>Something happens to a zone.</summary>
public abstract class EstatesZoneMessage : ActivityMessage
{
    protected EstatesZoneMessage(string kind) => (type, mpt) = (TYPE, kind);

    public string? cellName { get; set; }
}

/// <summary>The player on turn gets it.</summary>
public sealed class EstatesBuyZoneMessage() : EstatesZoneMessage(KIND)
{
    public const string KIND = "mpt-estates-buyzone";
}

/// <summary>It gets a house.</summary>
public sealed class EstatesUpgradeZoneMessage() : EstatesZoneMessage(KIND)
{
    public const string KIND = "mpt-estates-upgradezone";
}

/// <summary>Somebody large sat down on it.</summary>
public sealed class EstatesRemoveOwnerMessage() : EstatesZoneMessage(KIND)
{
    public const string KIND = "mpt-estates-removeowner";
}

public sealed class EstatesDiscardCardMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-discardcard";

    public EstatesDiscardCardMessage() => (type, mpt) = (TYPE, KIND);

    public EstatesPopup.PopupType card { get; set; }
}

/// <summary>The host tells that somebody took too long.</summary>
public sealed class EstatesEndGameMessage : ActivityMessage
{
    public const string KIND = "mpt-estates-endgame";

    public EstatesEndGameMessage() => (type, mpt) = (TYPE, KIND);

    public EstatesActivity.Player winner { get; set; }
}
