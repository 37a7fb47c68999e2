using BuffType = Nuvra.Client.Economy.BuffsManager.BuffData.BuffType;

namespace Nuvra.Client.Avatar;

// What the player's own avatar tells the others, and what other avatars are told.
public partial class PlayerAvatar
{
    private readonly Dictionary<BuffType, bool> m_cachedBuffStates = [];
    private MessageAvatarSyncState? m_cachedSyncMessage;

    /// <summary>The last thing that another player's avatar did while it was still being built here.</summary>
    private AvatarMessage? m_heldDeed;

    private bool m_synced;

    public IReadOnlyDictionary<BuffType, bool> cachedBuffStates => m_cachedBuffStates;

    public bool ShouldEmitMessage() => emitMessages && ChatClient.instance is { joined: true };

    private static void Send(ChatMessage message) => ChatClient.instance!.SendMessage(message);

    /// <summary>Tells the others all that they must know.</summary>
    public void SyncState()
    {
        if (!ShouldEmitMessage())
            return;
        // Whoever is still building this avatar hears only of those boosts that stand in here.
        CheckBuffs();
        Send(new MessageAvatarSyncState
        {
            pos = Object.Position, rot = Object.Rotation, special = m_state == State.SpecialAnimation, clip = specialAnimationClip, session = matchmakingSessionId,
            effect = m_effect.effect, activityId = activityId, cachedBuffStates = new(m_cachedBuffStates),
        });
        m_synced = true;
    }

    /// <summary>Tells a newcomer, who knows only where this avatar stands, that it walks or dances.</summary>
    public void RepeatDeed()
    {
        if (!ShouldEmitMessage())
            return;
        if (m_state == State.Moving)
            Send(new MessageAvatarMove { pos = Object.Position, rot = Object.Rotation, target = m_walk.target });
        else if (m_state == State.Emoting)
            Send(new MessageAvatarEmote { emoteId = m_currentEmote });
    }

    /// <summary>Lets another player's avatar walk, stop or express itself as it does there.</summary>
    public void Do(AvatarMessage deed)
    {
        if (m_state <= State.Initializing)
        {
            m_heldDeed = deed;
            return;
        }
        switch (deed)
        {
            case MessageAvatarMove move:
                MoveTo(move.pos, move.rot, move.target);
                break;
            case MessageAvatarStop stop:
                Stop(stop.pos, stop.rot);
                break;
            // It is told again for newcomers.
            case MessageAvatarEmote emote when m_state != State.Emoting || emote.emoteId != m_currentEmote:
                Emote(emote.emoteId ?? "");
                break;
        }
    }

    /// <summary>Takes what another player's client tells of its avatar.</summary>
    public void SyncState(MessageAvatarSyncState message)
    {
        if (m_state <= State.Initializing)
        {
            m_cachedSyncMessage = message;
            m_heldDeed = null;
            return;
        }
        if (message.special && (m_state != State.SpecialAnimation || specialAnimationClip != message.clip))
            switch (message.clip)
            {
                case "Browsing" or "Wings":
                    StartSpecialAnimation(message.clip);
                    break;
                case "Multiplayer":
                    // Who comes later has not seen for which game it waited.
                    m_matchmaking.ShowIcon(message.activityId ?? "");
                    StartPlayingMultiplayer();
                    break;
                case "Matchmaking":
                    StartMatchmakingMultiplayer(message.session, message.activityId ?? "");
                    break;
            }
        else if (!message.special && m_state == State.SpecialAnimation)
            StopSpecialAnimation();
        Place(message.pos, message.rot);
        specialAnimationClip = message.clip ?? "";
        foreach (var (type, isActive) in message.cachedBuffStates ?? [])
            SetBuffInidicator(type, m_cachedBuffStates[type] = isActive);
        m_effect.SetEffect(message.effect);
        m_synced = true;
        UpdateVisibility();
    }

    public void SetBuffInidicator(BuffType buffType, bool isEnabled)
    {
        // What waits until it is built would undo this.
        if (m_cachedSyncMessage is { } held)
            (held.cachedBuffStates ??= [])[buffType] = isEnabled;
        if (m_visual.buffIndicators.GetValueOrDefault(buffType) is { } indicator)
            indicator.Active = isEnabled;
    }

    private void CheckBuffs()
    {
        if (BuffsManager.instance?.activeBuffsByType is not { } buffs)
            return;
        foreach (var (type, buff) in buffs)
        {
            var isActive = buff != null;
            if (isActive != m_cachedBuffStates.GetValueOrDefault(type))
                Send(new MessageAvatarBuff { avatarId = data?.guid, buffType = type, isEnabled = isActive });
            SetBuffInidicator(type, isActive);
            m_cachedBuffStates[type] = isActive;
        }
    }
}
