namespace Nuvra.Client.Avatar;

// How it expresses itself: movements, words, stickers, and what it does while the player looks at something else.
public partial class PlayerAvatar
{
    public static event AvatarEvent? OnAvatarPlayedEmote;
    public static event AvatarEvent? OnAvatarUsedEmoticon;
    public static event AvatarEvent? OnAvatarChatSpoken;

    private string m_currentEmote = "";

    public string specialAnimationClip { get; private set; } = "";
    public int matchmakingSessionId { get; private set; }
    public string activityId { get; private set; } = "";

    public void Emote(string emote)
    {
        if (m_visual.hidden)
            return;
        if (ShouldEmitMessage())
            InputIndicator.instance?.Hide();
        if (m_visual.isAnimatedItemClip(emote))
        {
            PlayAnimatedItem();
            return;
        }
        m_currentEmote = emote;
        OnAvatarPlayedEmote?.Invoke(this, emote);
        SetState(State.Emoting);
    }

    public void PlayAnimatedItem()
    {
        if (m_visual.animatedItem is not { } item || m_animation.isInCar)
            return;
        m_visual.PlayAnimatedItem();
        m_currentEmote = item.avatarClip ?? "";
        SetState(State.Emoting);
    }

    public void Speak(string text)
    {
        if (m_state <= State.Initializing)
            return;
        ShowBubble(text);
        if (!ShouldEmitMessage())
            return;
        Send(new MessageAvatarChat { text = text });
        AnalyticsManager.Instance?.ReportEvent("chat_text_sent", []);
        OnAvatarChatSpoken?.Invoke(this, text);
    }

    public void PlayEmoticon(string emoticonName)
    {
        if (m_state <= State.Initializing || m_visual.hidden)
            return;
        EmoticonManager.instance?.ShowEmoticon(Object, emoticonName);
        if (!ShouldEmitMessage())
            return;
        OnAvatarUsedEmoticon?.Invoke(this, emoticonName);
        Send(new MessageAvatarEmoticon { emoticon = emoticonName });
        AnalyticsManager.Instance?.ReportEvent("chat_emoticon_sent", new()
        {
            ["emoticon"] = emoticonName, ["emoticonRarity"] = EmoticonManager.instance?.GetEmoticon(emoticonName)?.rarity.ToString() ?? "",
        });
    }

    public void StartBrowsingCatalog() => StartSpecialAnimation("Browsing");

    public void StartMatchmakingMultiplayer(int sessionId, string activity)
    {
        (matchmakingSessionId, activityId) = (sessionId, activity);
        m_matchmaking.ShowIcon(activity);
        StartSpecialAnimation("Matchmaking");
        if (!ShouldEmitMessage())
            m_matchmaking.LetJoin(sessionId);
    }

    public void StartPlayingMultiplayer() => StartSpecialAnimation("Multiplayer");

    public void StartPlayingWingsAnimation() => StartSpecialAnimation("Wings");

    private void StartSpecialAnimation(string clip)
    {
        m_matchmaking.ClearMatchmakingTarget();
        specialAnimationClip = clip;
        SetState(State.SpecialAnimation);
        SyncState();
    }

    public void StopSpecialAnimation()
    {
        m_matchmaking.HideIcon();
        m_matchmaking.ClearMatchmakingTarget();
        SetState(State.Idle);
        SyncState();
    }
}
