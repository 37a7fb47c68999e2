namespace Nuvra.Client.Avatar;

// The figure that one sees: shown or hidden, and lent to screens and games.
public partial class PlayerAvatar
{
    private bool m_visible;
    private ChatBubble? m_chatBubble;

    /// <summary>It shows only once it is known where it stands.</summary>
    public bool hideUntilSynced { get; private set; }

    private void CreateVisual()
    {
        var look = Stage.Create("Visual", AvatarManager.instance!.visualContainer);
        m_visual = look.Add<AvatarVisual>();
        m_animation = look.Add<AvatarAnimation>();
    }

    public void Show()
    {
        m_visible = true;
        if (hideUntilSynced && !m_synced)
            return;
        m_visual.Show();
        m_matchmaking.SetVisible(true);
        SetChatBubbleVisible(true);
        m_matchmaking.FetchRenderers();
    }

    public void Hide()
    {
        m_visible = false;
        m_visual.Hide();
        m_matchmaking.SetVisible(false);
        SetChatBubbleVisible(false);
    }

    public void UpdateVisibility()
    {
        if (hideUntilSynced && m_synced && m_visible)
            Show();
    }

    public void SetChatBubbleVisible(bool isVisible)
    {
        if (isVisible)
            m_chatBubble?.Show();
        else
            m_chatBubble?.Hide();
    }

    public void ShowNameTag() => ShowBubble(null);

    private void ShowBubble(string? text)
    {
        m_chatBubble ??= ChatBubbleManager.instance?.GetBubble();
        m_chatBubble?.Show(this, text);
    }

    // ---- Lending it to screens and games

    public void PlayEffect(string effectName, float durationSeconds) => m_effect.PlayEffect(effectName, durationSeconds);

    /// <summary>No screen or game has borrowed the figure, to hide it or show it in another size.</summary>
    public bool isFigureInPlace => m_visual.Exists() && m_visual.Object.Parent == Object && m_visual.Object.Live;

    public PlayerAvatarOverride GetAvatarOverride()
    {
        m_visual.Object.SetLayer(Object.Layer);
        m_visual.ShowBuffs(false);
        m_animation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
        return new PlayerAvatarOverride(m_visual.Object, m_visual.avatarAnimation, m_visual);
    }

    public void ReleaseAvatarOverride() => TakeBack();

    public void AttachPaperdoll(SceneObject node, int layer)
    {
        m_visual.Object.SetParent(node, Keep.Nothing);
        m_visual.Object.SetLayer(layer);
        m_visual.ShowBuffs(false);
        m_animation.SetMode(AvatarAnimation.AnimationMode.UI);
        m_animation.PlayUIIdle(false);
    }

    public void ReleasePaperdoll() => TakeBack();

    private void TakeBack()
    {
        if (!m_visual.Exists())
        {
            App.Log.Warning($"[Avatar] Whoever had the body of `{data?.name}` was destroyed with it; it gets a new one");
            CreateVisual();
            m_animation.Init();
            if (data != null)
                m_visual.InitializeVisual(data);
            else if (visualData != null)
                m_visual.InitializePartialVisual(visualData);
        }
        m_visual.Object.SetParent(Object, Keep.Nothing);
        m_visual.Object.SetLayer(Object.Layer);
        m_visual.ShowBuffs(true);
        m_animation.SetMode(AvatarAnimation.AnimationMode.Game);
        if (m_state == State.SpecialAnimation)
            m_animation.PlayEmote(specialAnimationClip, false);
        else if (m_state == State.Moving)
            m_animation.PlayMove();
        else
            m_animation.PlayIdle(false);
    }
}
