namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: the friends, with their faces.</summary>
public class FriendsTab : LuggageTabAbstract
{
    public event Action<UIFriendItem>? FriendItemClicked;

    /// <summary>Is copied for each friend.</summary>
    public Template? FriendItemPrefab { get; set; }

    public override void Init(string? param, CurrentAvatar? avatar) => RegisterChildButtons();

    public override void OnButtonClick()
    {
        if (Stage.Interface.Sender?.Object.Get<UIFriendItem>() is { } item)
            FriendItemClicked?.Invoke(item);
    }
}
