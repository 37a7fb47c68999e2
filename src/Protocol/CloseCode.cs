namespace Nuvra.Protocol;

/// <summary>Why a connection was closed, as client and server tell each other.</summary>
public static class CloseCode
{
    /// <summary>The account is banned; the reason is the end of the ban in milliseconds since 1970.</summary>
    public const int Banned = 4000;

    public const int ConnectedElsewhere = 4001;
    public const int Inactive = 4002;
    public const int Kicked = 4003;

    /// <summary>The client is too old; the reason is the address of a newer one.</summary>
    public const int UpdateRequired = 4004;

    public const int ChangeServer = 4005;
    public const int NoAvatar = 4006;
    public const int ConnectTimeout = 4100;
    public const int ClosedByClient = 4101;
}
