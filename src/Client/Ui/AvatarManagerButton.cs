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

    private Photo? m_shownPhoto;
    private PictureWidget? m_profilePictureTexture;
    private State m_state;

    public State state => m_state;

    private static AvatarModel? Avatar => Player.instance?.avatar?.data;

    /// <summary>There is a new one whenever the player looks different.</summary>
    private static Photo? Portrait => Player.instance?.profilePicture?.photo;

    protected override void OnEnabled()
    {
        if (Avatar != null)
            SetState(State.InitOnShow);
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.InitOnShow when Avatar != null:
            case State.Ready when Portrait != m_shownPhoto:
                SetState(State.LoadingPicture);
                break;
            case State.LoadingPicture when Player.instance?.profilePicture is { ready: true }:
                SetState(State.LoadingPhoto);
                break;
            case State.LoadingPhoto when m_shownPhoto?.pictureState != Photo.LoadState.Loading:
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
            case State.LoadingPhoto:
                m_shownPhoto = Portrait;
                m_shownPhoto?.LoadPicture();
                break;
            case State.Ready:
                // The old face stays until the new one is there.
                if (m_shownPhoto == null || m_shownPhoto.picture != null)
                    m_profilePictureTexture!.Texture = m_shownPhoto?.picture;
                break;
        }
    }
}
