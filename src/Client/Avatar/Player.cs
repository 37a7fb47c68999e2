namespace Nuvra.Client.Avatar;

/// <summary>NOT BUILT YET: the player's own avatar and its saving. The avatar is a bare record, ready at once and saved nowhere.</summary>
public class Player : ManagerBase
{
    public static Player? instance { get; private set; }

    public PlayerAvatar? avatar { get; private set; }

    public bool ready => avatar is { ready: true };

    public bool shouldShowSilencedPopup => false;

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void SetPlayerAvatar(string guid)
    {
        if (avatar?.data?.guid != guid)
            avatar = new PlayerAvatar { data = new AvatarModel { guid = guid } };
    }

    public void RemovePlayerAvatar() => avatar = null;

    public void Save() { }

    public void ShowSilencePopup() { }
}
