namespace Nuvra.Client.Account;

/// <summary>Waves beside a form: whoever played here last, or else a new face.</summary>
public class Greeter : Component
{
    private const int SKIN_TONES = 3;

    private OfflineAvatar? m_avatar;
    private bool m_hasWaved;

    protected override void OnEnabled() => Take(StoredSessionManager.instance?.allSessions is [var last, ..]
        ? OfflineAvatar.Create(last)
        : OfflineAvatar.Create((AvatarModel.Gender)Stage.Random.Range(0, 2), Stage.Random.Range(0, SKIN_TONES), ""));

    /// <summary>Lets another one wave.</summary>
    public void Take(OfflineAvatar avatar)
    {
        m_avatar?.Object.Destroy();
        m_avatar = avatar;
        m_avatar.Object.SetParent(Object, Keep.Nothing);
        m_avatar.Object.SetLayer(Object.Layer);
        m_avatar.avatarAnimation.SetMode(AvatarAnimation.AnimationMode.UI);
        m_hasWaved = false;
    }

    protected override void OnDisabled()
    {
        m_avatar!.Object.Destroy();
        m_avatar = null;
    }

    protected override void OnFrameStep()
    {
        var movements = m_avatar!.avatarAnimation;
        if (!movements.ready || movements.isPlaying)
            return;
        if (m_hasWaved)
            movements.PlayUIIdle(true);
        else
            movements.PlayEmote("ArmWave", true);
        m_hasWaved = true;
    }
}
