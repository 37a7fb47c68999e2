using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;

namespace Nuvra.Program;

/// <summary>Gives the player of the previews a home in a city, furnished as a child might do it.</summary>
internal static class PreviewHome
{
    private const float Left = 90;
    private const float Right = 270;

    /// <summary>Where each piece stands or hangs in a room of 6 × 5 m, and the degrees by which it is turned.</summary>
    private static readonly (Vector3 Place, float Turn)[] s_places =
    [
        (new(-1.9f, 0, -1.3f), 12), (new(1.9f, 0, -1.5f), 340), (new(0.5f, 0, -1.7f), 0), (new(-0.6f, 0, -2), 0), (new(0, 0, 0.4f), 0), (new(2.1f, 0, 0.3f), 310),
        (new(-3, 1.8f, -1.6f), Left), (new(3, 1.9f, -1.2f), Right), (new(3, 1.8f, 0.6f), Right), (new(-3, 1.8f, 0.1f), Left),
    ];

    /// <summary>In the order of the places.</summary>
    private static readonly Dictionary<string, string> s_furniture = new()
    {
        ["viz"] = "shell-bed melon-sofa crab-table jelly-lamp fish-rug duck-bath gull-picture porthole surf-shelf octopus-rack",
        ["london"] = "bus-bed cup-chair tea-table tea-lamp puddle-rug fireplace fox-clock rain-window guard-picture",
        ["kruger"] = "lion-bed ear-chair tortoise-table giraffe-lamp pool-rug croc-piano ostrich-window zebra-picture monkey-shelf",
        ["devad"] = "bed chair table lamp rug taxi picture sign clock",
        ["ruvuzizur"] = "bed chair table lamp rug fridge picture window shelf",
        ["hollywood"] = "bed sofa table lamp rug popcorn mirror poster shelf",
    };

    /// <summary>Makes a room the player's own, and puts the city's furniture into it.</summary>
    public static AvatarModel Furnish(ZoneHeaderModel room)
    {
        var own = Player.instance!.avatar!.data!;
        while (own.GetRoom(room.zoneGroup!) is { } other)
            own.RemoveRoom(other.name!);
        own.AddRoom(room.name!);
        own.inventory.room = own.GetFurnitureInInventory();
        var names = s_furniture[room.zoneGroup!].Split(' ');
        for (var i = 0; i < names.Length; i++)
            own.inventory.AddRoomItem(new InventoryRoomItemModel
            {
                guid = $"{room.zoneGroup}-{names[i]}", placed = true, room = room.name,
                transform = new TransformModel { translate = s_places[i].Place.ToVector3Model(), rotatet = new Vector3(0, s_places[i].Turn, 0).ToVector3Model() },
            });
        return own;
    }
}
