using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>The portrait of one avatar. That of the player's own is replaced whenever it looks different.</summary>
public class ProfilePicture
{
    public enum State
    {
        Uninitialized = 0,
        FetchingData = 1,
        Ready = 2,
        Uploading = 3,
        Updating = 4,
        NotFound = 5,
    }

    private const float QUALITY = 0.7f;

    private readonly string m_ownerGuid;
    private State m_state;

    public ProfilePicture(string avatar)
    {
        m_ownerGuid = avatar;
        Fetch();
    }

    /// <summary>None until there is one.</summary>
    public Photo? photo { get; private set; }

    /// <summary>It is known whether there is one.</summary>
    public bool ready => m_state >= State.Ready;
    public bool existing => m_state == State.Ready;
    public bool failed => m_state == State.NotFound;
    public bool uploading => m_state is State.Uploading or State.Updating;

    /// <summary>Makes a new portrait the avatar's; one that comes while another travels is dropped.</summary>
    public void UpdatePicture(Picture picture)
    {
        if (m_state is not (State.Ready or State.NotFound))
            return;
        var bytes = ScreenshotController.GetBytes(picture, picture.Width, picture.Height, lossy: true, QUALITY);
        var before = m_state;
        m_state = before == State.Ready ? State.Updating : State.Uploading;
        if (before == State.Ready)
            PhotoAPI.UpdateProfilePhotoBinary(photo!.guid, bytes, OnSent);
        else
            PhotoAPI.UploadPhotoBinary(bytes, null, PhotoModel.PictureType.Profile, "", OnSent);

        void OnSent(bool success)
        {
            if (success)
            {
                Fetch();
                return;
            }
            App.Log.Warning($"[ProfilePicture] Could not {(before == State.Ready ? "update" : "upload")} profile picture for avatar {m_ownerGuid}");
            m_state = before;
        }
    }

    private void Fetch()
    {
        m_state = State.FetchingData;
        // As a list, because to have none yet is no error.
        PhotoAPI.GetProfilePictures([m_ownerGuid], (success, models) =>
        {
            if (!success)
                App.Log.Warning($"[ProfilePicture] Could not load profile picture for user {m_ownerGuid}");
            if (models is [var model, ..])
                photo = new Photo(model);
            m_state = models is [_, ..] ? State.Ready : State.NotFound;
        });
    }
}

/// <summary>Photographs the player's face, from where its rig puts it.</summary>
public class ProfilePictureCamera : Component
{
    /// <summary>It sees nothing else.</summary>
    public const int LAYER = Layers.Extra17;

    private const int PROFILE_PICTURE_W = 256;
    private const int PROFILE_PICTURE_H = 256;

    [Bind] private Camera m_camera = null!;
    [Bind] private SceneObject m_root = null!;

    protected override void OnCreated()
    {
        m_camera.Enabled = false;
        m_root.Active = false;
    }

    public Picture SnapProfilePicture(Vector3 headPosition, Quaternion headRotation)
    {
        m_root.Active = true;
        Object.Position = headPosition;
        Object.Rotation = headRotation;
        var picture = ScreenshotController.TakeScreenshot(m_camera, PROFILE_PICTURE_W, PROFILE_PICTURE_H);
        m_root.Active = false;
        return picture;
    }
}
