namespace Nuvra.Client.Social;

/// <summary>A friend as the avatar's record keeps it.</summary>
public sealed class AvatarFriendModel
{
    public string? guid { get; set; }
}
