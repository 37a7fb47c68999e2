namespace Nuvra.Client.World;

/// <summary>NOT BUILT YET: shows how much a room is liked. It stays hidden.</summary>
public class RoomLikeWidget : Component
{
    public void Init(string roomOwner, string zoneGroup) => Object.Active = false;

    public void IncrementLikeCounter() { }
}
