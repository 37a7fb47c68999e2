namespace Nuvra.Client.Chat;

/// <summary>
/// Joins and leaves the one room in which the player is, and turns what the others there do into events. How long a
/// join may take is its caller's business.
/// </summary>
public class ChatClient : ManagerBase<ChatClient>
{
    public enum State
    {
        InLobby = 0,
        Joining = 1,
        InRoom = 2,
        Leaving = 3,
    }

    private readonly Dictionary<string, Action<string>> m_handlers;
    private State m_state;

    /// <summary>Where the player wants to be; none in the lobby.</summary>
    private string? m_targetRoomId;

    public ChatClient() => m_handlers = new()
    {
        [ChatMessage.MESSAGE_ROOM_JOINED] = raw => HandleRoomJoined(Read<MessageRoomJoined>(raw)),
        [ChatMessage.MESSAGE_ROOM_LEFT] = raw => HandleRoomLeft(Read<MessageRoomLeft>(raw)),
        [ChatMessage.MESSAGE_USER_JOINED] = raw => HandleUserJoined(Read<MessageUserJoined>(raw)),
        [ChatMessage.MESSAGE_USER_LEFT] = raw => OnUserLeft?.Invoke(Read<MessageUserLeft>(raw)),
        [ChatMessage.MESSAGE_AVATAR_CHAT] = raw => OnAvatarChat?.Invoke(Read<MessageAvatarChat>(raw)),
        [ChatMessage.MESSAGE_AVATAR_EMOTE] = raw => OnAvatarEmote?.Invoke(Read<MessageAvatarEmote>(raw)),
        [ChatMessage.MESSAGE_AVATAR_EMOTICON] = raw => OnAvatarEmoticon?.Invoke(Read<MessageAvatarEmoticon>(raw)),
        [ChatMessage.MESSAGE_AVATAR_EQUIP] = raw => OnAvatarEquip?.Invoke(Read<MessageAvatarEquip>(raw)),
        [ChatMessage.MESSAGE_AVATAR_IDLE_ROTATE] = raw => OnAvatarIdleRotate?.Invoke(Read<MessageAvatarIdleRotate>(raw)),
        [ChatMessage.MESSAGE_AVATAR_MOVE] = raw => OnAvatarMove?.Invoke(Read<MessageAvatarMove>(raw)),
        [ChatMessage.MESSAGE_AVATAR_STOP] = raw => OnAvatarStop?.Invoke(Read<MessageAvatarStop>(raw)),
        [ChatMessage.MESSAGE_AVATAR_SYNCSTATE] = raw => OnAvatarSyncState?.Invoke(Read<MessageAvatarSyncState>(raw)),
        [ChatMessage.MESSAGE_PLAYER_ROOM_MODIFIED] = raw => OnPlayerRoomModified?.Invoke(Read<MessagePlayerRoomModified>(raw)),
        [ChatMessage.MESSAGE_PLAYER_ROOM_UPGRADED] = raw => OnPlayerRoomUpgraded?.Invoke(Read<MessagePlayerRoomUpgraded>(raw)),
        [ChatMessage.MESSAGE_PLAYER_ROOM_LIKED] = raw => OnPlayerRoomLiked?.Invoke(Read<MessageRoomLiked>(raw)),
        [ChatMessage.MESSAGE_AVATAR_BUFF] = raw => OnAvatarBuffed?.Invoke(Read<MessageAvatarBuff>(raw)),
    };

    public static event Action<MessageRoomJoined>? OnRoomJoined;
    public static event Action<MessageRoomLeft>? OnRoomLeft;
    public static event Action<MessageUserJoined>? OnUserJoined;
    public static event Action<MessageUserLeft>? OnUserLeft;
    public static event Action<MessageAvatarChat>? OnAvatarChat;
    public static event Action<MessageAvatarEmote>? OnAvatarEmote;
    public static event Action<MessageAvatarEmoticon>? OnAvatarEmoticon;
    public static event Action<MessageAvatarEquip>? OnAvatarEquip;
    public static event Action<MessageAvatarIdleRotate>? OnAvatarIdleRotate;
    public static event Action<MessageAvatarMove>? OnAvatarMove;
    public static event Action<MessageAvatarStop>? OnAvatarStop;
    public static event Action<MessageAvatarSyncState>? OnAvatarSyncState;
    public static event Action<MessagePlayerRoomModified>? OnPlayerRoomModified;
    public static event Action<MessagePlayerRoomUpgraded>? OnPlayerRoomUpgraded;
    public static event Action<MessageRoomLiked>? OnPlayerRoomLiked;
    public static event Action<MessageAvatarBuff>? OnAvatarBuffed;

    public bool joined => m_state == State.InRoom;

    protected override void OnInit() => SetReady();

    protected override void OnEnabled() => GameClient.OnChat += HandleMessage;

    protected override void OnDisabled() => GameClient.OnChat -= HandleMessage;

    /// <summary>Enters a state and tells the server what it must know of it.</summary>
    public void SetState(State state)
    {
        m_state = state;
        if (state == State.Joining)
            SendMessage(new MessageJoinRoom { roomId = m_targetRoomId });
        else if (state == State.Leaving)
            SendMessage(new MessageLeaveRoom());
    }

    /// <summary>Asks to join a room; only from the lobby.</summary>
    public void JoinRoom(string roomId, string? tempUserId = null)
    {
        if (m_state != State.InLobby)
            return;
        m_targetRoomId = roomId;
        SetState(State.Joining);
    }

    /// <summary>Leaves without waiting for the server's farewell.</summary>
    public void LeaveRoom()
    {
        // The state would not do: between the farewell from a room and its second welcome one is on the way into it.
        if (m_targetRoomId == null)
            return;
        m_targetRoomId = null;
        SetState(State.Leaving);
        SetState(State.InLobby);
    }

    public void SendMessage(ChatMessage message) => GameClient.instance.SendChat(message);

    private void HandleMessage(ChatMessage message)
    {
        if (message.message == null || !m_handlers.TryGetValue(message.message, out var handler))
            return;
        try
        {
            handler(message.raw!);
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[ChatClient] Could not handle chat message ({message.message})- {fault.Message}");
        }
    }

    private void HandleRoomJoined(MessageRoomJoined message)
    {
        App.Log.Info($"[ChatClient] Room joined {message.roomId}");
        if (m_targetRoomId != null)
        {
            // It may answer an earlier wish, and the player has gone on since.
            if (message.roomId is { } room && room != m_targetRoomId)
                return;
            SetState(State.InRoom);
        }
        Player.instance?.avatar?.SyncState();
        OnRoomJoined?.Invoke(message);
    }

    private void HandleRoomLeft(MessageRoomLeft message)
    {
        // While joining, it is the farewell from the room before. If that was the same one, its second welcome follows.
        if (m_state != State.Joining)
            SetState(State.InLobby);
        OnRoomLeft?.Invoke(message);
    }

    private static void HandleUserJoined(MessageUserJoined message)
    {
        Player.instance?.avatar?.SyncState();
        Player.instance?.avatar?.RepeatDeed();
        OnUserJoined?.Invoke(message);
    }

    private static T Read<T>(string raw) where T : ChatMessage => raw.AsModel<T>()!;
}
