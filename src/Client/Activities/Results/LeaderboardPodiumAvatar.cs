namespace Nuvra.Client.Activities;

/// <summary>One of the best players, on a podium.</summary>
public class LeaderboardPodiumAvatar : Component
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Enabled = 2,
    }

    [Bind("NameText")] private Label m_nameText = null!;
    [Bind("AvatarContainer")] private SceneObject m_avatarContainer = null!;
    [Bind("Nameplate")] private SceneObject m_nameplate = null!;
    [Bind("Shadow")] private SceneObject m_shadow = null!;
    private SceneObject? m_glows;
    private State m_state;
    private string m_guid = "";
    private RemotePaperdollAvatar? m_avatar;

    public bool ready => m_state == State.Enabled;

    public void Init()
    {
        // Only the best one shines.
        if (Object.Name.Contains("first", StringComparison.OrdinalIgnoreCase))
            Binding.BindGameObject(this, ref m_glows, "Glows");
        m_state = State.Disabled;
        Hide();
    }

    public void InitAvatarData(string guid)
    {
        m_guid = guid;
        SetState(State.Loading);
    }

    public void SetState(State state)
    {
        m_state = state;
        if (state != State.Loading)
            return;
        OnHide();
        m_nameText.Text = "";
        m_avatar = RemotePaperdollAvatar.Create(m_guid);
        m_avatar.AttachPaperdoll(m_avatarContainer, m_avatarContainer.Layer);
        Hide();
    }

    public void Show() => SetVisible(true);

    public void Hide() => SetVisible(false);

    public void OnHide()
    {
        m_avatarContainer.DestroyChildren();
        m_avatar = null;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Loading || m_avatar is not { ready: true, avatarAnimation.ready: true })
            return;
        m_avatar.PlayIdle();
        m_nameText.Text = HebrewInput.HebrewFix(m_avatar.data!.name ?? "");
        SetState(State.Enabled);
    }

    private void SetVisible(bool isVisible)
    {
        m_avatarContainer.Active = m_shadow.Active = m_nameplate.Active = isVisible;
        if (m_glows != null)
            m_glows.Active = isVisible;
    }
}
