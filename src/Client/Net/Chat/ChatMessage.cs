using System.Numerics;
using Newtonsoft.Json;

namespace Nuvra.Client.Chat;

/// <summary>A message to or from the others in a room.</summary>
public class ChatMessage
{
    public const string MESSAGE_JOIN_ROOM = "join";
    public const string MESSAGE_LEAVE_ROOM = "leave";
    public const string MESSAGE_ROOM_JOINED = "welcome";
    public const string MESSAGE_ROOM_LEFT = "bye";
    public const string MESSAGE_ERROR = "error";
    public const string MESSAGE_USER_JOINED = "joined";
    public const string MESSAGE_USER_LEFT = "left";
    public const string MESSAGE_AVATAR_MOVE = "move";
    public const string MESSAGE_AVATAR_EMOTE = "emote";
    public const string MESSAGE_AVATAR_CHAT = "chat";
    public const string MESSAGE_AVATAR_EMOTICON = "emoticon";
    public const string MESSAGE_AVATAR_SYNCSTATE = "sync";
    public const string MESSAGE_AVATAR_EQUIP = "equip";
    public const string MESSAGE_AVATAR_STOP = "stop";
    public const string MESSAGE_AVATAR_IDLE_ROTATE = "idlerotate";
    public const string MESSAGE_AVATAR_BUFF = "buff";
    public const string MESSAGE_PLAYER_ROOM_MODIFIED = "roommodified";
    public const string MESSAGE_PLAYER_ROOM_UPGRADED = "roomupgraded";
    public const string MESSAGE_PLAYER_ROOM_LIKED = "roomliked";

    public ChatMessage() { }

    protected ChatMessage(string kind) => message = kind;

    /// <summary>Its kind.</summary>
    public string? message { get; set; }

    /// <summary>The text it came as, from which it is read again as its own kind.</summary>
    [JsonIgnore] public string? raw { get; set; }
}

public sealed class MessageJoinRoom() : ChatMessage(MESSAGE_JOIN_ROOM)
{
    public string? roomId { get; set; }
}

public sealed class MessageLeaveRoom() : ChatMessage(MESSAGE_LEAVE_ROOM);

public sealed class MessageRoomLeft() : ChatMessage(MESSAGE_ROOM_LEFT);

public sealed class MessageRoomJoined() : ChatMessage(MESSAGE_ROOM_JOINED)
{
    public string? roomId { get; set; }

    /// <summary>Avatar guids of those who are there already.</summary>
    public List<string>? existingUsers { get; set; }
}

public sealed class MessageUserJoined() : ChatMessage(MESSAGE_USER_JOINED)
{
    public string? userId { get; set; }
}

public sealed class MessageUserLeft() : ChatMessage(MESSAGE_USER_LEFT)
{
    public string? userId { get; set; }
}

/// <summary>A message that an avatar sends to the others. The server fills in who it was.</summary>
public abstract class AvatarMessage(string kind) : ChatMessage(kind)
{
    public string? avatarId { get; set; }
}

/// <summary>One that says where the avatar is.</summary>
public abstract class PlacedAvatarMessage(string kind) : AvatarMessage(kind)
{
    [JsonConverter(typeof(VectorConverter))] public Vector3 pos { get; set; }
    [JsonConverter(typeof(RotationConverter))] public Quaternion rot { get; set; }
}

/// <summary>It begins to walk.</summary>
public sealed class MessageAvatarMove() : PlacedAvatarMessage(MESSAGE_AVATAR_MOVE)
{
    [JsonConverter(typeof(VectorConverter))] public Vector3 target { get; set; }
}

public sealed class MessageAvatarStop() : PlacedAvatarMessage(MESSAGE_AVATAR_STOP);

public sealed class MessageAvatarIdleRotate() : PlacedAvatarMessage(MESSAGE_AVATAR_IDLE_ROTATE);

public sealed class MessageAvatarEmote() : AvatarMessage(MESSAGE_AVATAR_EMOTE)
{
    public string? emoteId { get; set; }
}

public sealed class MessageAvatarChat() : AvatarMessage(MESSAGE_AVATAR_CHAT)
{
    public string? text { get; set; }
}

/// <summary>It shows a sticker.</summary>
public sealed class MessageAvatarEmoticon() : AvatarMessage(MESSAGE_AVATAR_EMOTICON)
{
    public string? emoticon { get; set; }
}

/// <summary>It puts something on or takes it off.</summary>
public sealed class MessageAvatarEquip() : AvatarMessage(MESSAGE_AVATAR_EQUIP)
{
    public string? guid { get; set; }
    public bool state { get; set; }

    /// <summary>A player designed the item: the one with the guid <see cref="ownerId"/>.</summary>
    public bool custom { get; set; }
    public string? ownerId { get; set; }
}

/// <summary>All that newcomers must know of an avatar.</summary>
public sealed class MessageAvatarSyncState() : PlacedAvatarMessage(MESSAGE_AVATAR_SYNCSTATE)
{
    /// <summary>It plays the special animation <see cref="clip"/>.</summary>
    public bool special { get; set; }
    public string? clip { get; set; }

    /// <summary>The game for two for which it waits.</summary>
    public int session { get; set; }
    public string? effect { get; set; }
    public string? activityId { get; set; }
    public Dictionary<BuffsManager.BuffData.BuffType, bool>? cachedBuffStates { get; set; }
}

public sealed class MessageAvatarBuff() : AvatarMessage(MESSAGE_AVATAR_BUFF)
{
    public BuffsManager.BuffData.BuffType buffType { get; set; }
    public bool isEnabled { get; set; }
}

/// <summary>The owner moved furniture.</summary>
public sealed class MessagePlayerRoomModified() : AvatarMessage(MESSAGE_PLAYER_ROOM_MODIFIED);

public sealed class MessagePlayerRoomUpgraded() : AvatarMessage(MESSAGE_PLAYER_ROOM_UPGRADED);

public sealed class MessageRoomLiked() : ChatMessage(MESSAGE_PLAYER_ROOM_LIKED)
{
    public LikeStatusModel? status { get; set; }
}
