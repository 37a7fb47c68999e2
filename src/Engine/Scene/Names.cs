namespace Nuvra.Engine;

/// <summary>The layers an object can lie on, 0 to 31: which cameras draw it, which rays hit it.</summary>
public static class Layers
{
    public const int Default = 0;
    public const int Interactive = 8;
    public const int Avatar = 9;
    public const int RoomItem = 10;
    public const int RoomCollision = 11;
    public const int Interface = 5;
    public const int Background3D = 12;

    /// <summary>Names, bubbles and marks in the world: part of the interface, and in no photo.</summary>
    public const int Signs = 13;
    public const int Extra16 = 16;
    public const int Extra17 = 17;
    public const int Selfie = 18;

    /// <summary>What shows before there is an interface.</summary>
    public const int Startup = 19;

    /// <summary>A mask with every layer.</summary>
    public const uint All = uint.MaxValue;

    private static readonly Dictionary<string, int> s_byName = new(StringComparer.OrdinalIgnoreCase)
    {
        ["Default"] = Default, ["Interactive"] = Interactive, ["Avatar"] = Avatar, ["RoomItem"] = RoomItem,
        ["RoomCollision"] = RoomCollision, ["ui"] = Interface, ["3DBackground"] = Background3D, ["Signs"] = Signs,
        ["16"] = Extra16, ["17"] = Extra17, ["Selfie"] = Selfie, ["Startup"] = Startup,
    };

    public static bool TryFind(string name, out int layer) => s_byName.TryGetValue(name, out layer);

    public static uint Mask(params ReadOnlySpan<int> layers)
    {
        var mask = 0u;
        foreach (var layer in layers)
            mask |= 1u << layer;
        return mask;
    }
}

/// <summary>The marks by which rules find objects.</summary>
public static class Tags
{
    public const string LocalPlayer = "LocalPlayer";
    public const string RemotePlayer = "RemotePlayer";
    public const string Floor = "Floor";
    public const string RoomFloor = "RoomFloor";
    public const string RoomWall = "RoomWall";
    public const string GameController = "GameController";
    public const string Player = "Player";
    public const string MainCamera = "MainCamera";
    public const string Hittable = "Hittable";
    public const string HockeyWall = "HockeyWall";
    public const string Enemy = "Enemy";
    public const string Magnet = "Magnet";

    public static readonly IReadOnlySet<string> All = new HashSet<string>
    {
        LocalPlayer, RemotePlayer, Floor, RoomFloor, RoomWall, GameController, Player, MainCamera, Hittable, HockeyWall, Enemy, Magnet,
    };
}
