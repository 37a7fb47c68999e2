namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: a picture that is fetched when it is needed. It never comes.</summary>
public class Photo
{
    public enum PictureState
    {
        Unloaded = 0,
        Loading = 1,
        Loaded = 2,
        Failed = 3,
    }

    public string guid { get; init; } = "";
    public PictureState pictureState { get; private set; }
    public Texture? picture => null;

    public void LoadPicture() => pictureState = PictureState.Failed;

    public void UnloadPicture() => pictureState = PictureState.Unloaded;
}

/// <summary>NOT BUILT YET: an avatar's profile picture. Its photo never comes.</summary>
public class ProfilePicture(string guid)
{
    public string guid { get; } = guid;
    public bool ready => true;
    public Photo? photo { get; } = new();

    public void UpdatePicture(Texture texture) { }
}

/// <summary>NOT BUILT YET: photographs the player's face from where its rig puts it. It takes no picture.</summary>
public class ProfilePictureCamera : Component
{
    public Texture? SnapProfilePicture(System.Numerics.Vector3 headPosition, System.Numerics.Quaternion headRotation) => null;
}
