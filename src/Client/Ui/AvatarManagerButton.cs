namespace Nuvra.Client.Ui;

/// <summary>Shows the player's profile picture on the button that leads to the avatars.</summary>
public class AvatarManagerButton : Component
{
    public enum State
    {
        Disabled = 0,
        InitOnShow = 1,
        LoadingPicture = 2,
        LoadingPhoto = 3,
        Ready = 4,
    }

    private string? m_cachedAvatarName;
    private PictureWidget? m_profilePictureTexture;
    private ProfilePicture? m_profilePicture;
    private State m_state;

    public State state => m_state;

    private static AvatarModel? Avatar => Player.instance?.avatar?.data;

    protected override void OnEnabled()
    {
        if (Avatar != null)
            SetState(State.InitOnShow);
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.InitOnShow when Avatar is { } avatar:
                SetState(string.IsNullOrEmpty(m_cachedAvatarName) || m_cachedAvatarName != avatar.name ? State.LoadingPicture : State.Ready);
                break;
            case State.LoadingPicture when m_profilePicture!.ready:
                SetState(State.LoadingPhoto);
                break;
            case State.LoadingPhoto when m_profilePicture!.photo?.pictureState != Photo.PictureState.Loading:
                SetState(State.Ready);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.InitOnShow when m_profilePictureTexture == null:
                Binding.BindComponent(this, ref m_profilePictureTexture, "AvatarProfilePicture");
                break;
            case State.LoadingPicture:
                m_profilePicture = new ProfilePicture(Avatar?.guid ?? "");
                break;
            case State.LoadingPhoto:
                m_profilePictureTexture!.Texture = null;
                m_profilePicture!.photo?.LoadPicture();
                break;
            case State.Ready:
                if (m_profilePicture?.photo?.picture is { } picture)
                    m_profilePictureTexture!.Texture = picture;
                m_cachedAvatarName = Avatar?.name;
                break;
        }
    }
}
