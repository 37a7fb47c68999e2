namespace Nuvra.Client.Activities;

/// <summary>Name and portrait of one of the two, beside a game. Games put their own counters below.</summary>
public abstract class MultiplayerPlayerPanel : Component
{
    [Bind("PlayerNameLabel")] private Label m_nameLabel = null!;
    [Bind("ProfilePicture")] private PictureWidget m_profilePicture = null!;
    [Bind("Mine")] private SceneObject m_mine = null!;
    private Photo? m_photo;

    /// <summary>Not everybody has a portrait to know it by.</summary>
    public void ShowAsMine() => m_mine.Active = true;

    /// <summary>Asks who it is.</summary>
    protected void FetchPlayer(string guid)
    {
        PhotoAPI.GetProfilePicture(guid, OnPictureReceived);
        AvatarAPI.GetAvatarNames([guid], OnNameReceived);
    }

    /// <summary>Shows the portrait once it has come; true in that frame.</summary>
    protected bool ShowPortrait()
    {
        if (m_photo?.pictureState != Photo.LoadState.Loaded)
            return false;
        m_profilePicture.Texture = m_photo.picture;
        m_photo.UnloadPicture();
        m_photo = null;
        return true;
    }

    protected override void OnDestroyed() => m_photo?.UnloadPicture();

    private void OnNameReceived(bool success, AvatarPartialName[]? names)
    {
        if (success && !Destroyed && names is [var first, ..])
            m_nameLabel.Text = HebrewInput.HebrewFix(first.name ?? "");
    }

    private void OnPictureReceived(bool success, PhotoModel? picture)
    {
        if (!success || Destroyed)
            return;
        m_photo = new Photo(picture!);
        m_photo.LoadPicture();
    }
}
