namespace Nuvra.Client.Goals;

/// <summary>Holds for one look of its group after something has happened.</summary>
public abstract class HappeningCondition : ConditionBase
{
    protected bool m_wasMatched;

    public override bool IsMatched() => m_wasMatched;

    public override void OnLateUpdate() => m_wasMatched = false;

    /// <summary>Scripts leave a setting empty where anything will do.</summary>
    protected static bool Fits(string wanted, string? found) => wanted.Length == 0 || wanted == found;

    protected static bool IsOwn(string? avatarGuid) => Player.instance?.avatar?.data is { } own && own.guid == avatarGuid;
}

public class ConditionEventDispatched : HappeningCondition
{
    private string m_eventName = "";

    public override string nodeName => "EventDispatched";

    protected override void OnEnabled() => EventDispatcher.OnEvent += OnEvent;

    protected override void OnDisabled() => EventDispatcher.OnEvent -= OnEvent;

    protected override List<string> PackData() => [m_eventName];

    protected override void UnpackData(string[] fields) => m_eventName = Field(fields, 0);

    private void OnEvent(string eventName) => m_wasMatched |= eventName == m_eventName;
}

public class ConditionFriendAdded : HappeningCondition
{
    public override string nodeName => "FriendAdded";

    protected override void OnEnabled() => AvatarModel.OnFriendAdded += OnFriendAdded;

    protected override void OnDisabled() => AvatarModel.OnFriendAdded -= OnFriendAdded;

    private void OnFriendAdded(string? avatarGuid, string friendGuid) => m_wasMatched |= IsOwn(avatarGuid);
}

public class ConditionFurniturePurchased : HappeningCondition
{
    private string m_catalogName = "";
    private string m_itemName = "";
    private bool m_specificType;
    private RoomTypeDataModel.Placement m_type;

    public override string nodeName => "FurniturePurchased";

    protected override void OnEnabled() => ClothesCatalogScreen.OnItemPurchased += OnItemPurchased;

    protected override void OnDisabled() => ClothesCatalogScreen.OnItemPurchased -= OnItemPurchased;

    protected override List<string> PackData() => [m_catalogName, m_itemName, StringSerializer.PackValue(m_specificType), StringSerializer.PackEnum(m_type)];

    protected override void UnpackData(string[] fields)
    {
        (m_catalogName, m_itemName) = (Field(fields, 0), Field(fields, 1));
        m_specificType = StringSerializer.UnpackBool(Field(fields, 2), false);
        m_type = StringSerializer.UnpackEnum(Field(fields, 3), RoomTypeDataModel.Placement.Floor);
    }

    private void OnItemPurchased(string catalogName, ItemModel item) => m_wasMatched |=
        item is RoomItemModel furniture && Fits(m_catalogName, catalogName) && Fits(m_itemName, item.name) && (!m_specificType || furniture.typeData.placement == m_type);
}

public class ConditionItemPurchased : HappeningCondition
{
    private string m_catalogName = "";
    private string m_itemName = "";
    private bool m_specificSlot;
    private WearableTypeDataModel.Slot m_slot;

    public override string nodeName => "ItemPurchased";

    protected override void OnEnabled() => ClothesCatalogScreen.OnItemPurchased += OnItemPurchased;

    protected override void OnDisabled() => ClothesCatalogScreen.OnItemPurchased -= OnItemPurchased;

    protected override List<string> PackData() => [m_catalogName, m_itemName, StringSerializer.PackValue(m_specificSlot), StringSerializer.PackEnum(m_slot)];

    protected override void UnpackData(string[] fields)
    {
        (m_catalogName, m_itemName) = (Field(fields, 0), Field(fields, 1));
        m_specificSlot = StringSerializer.UnpackBool(Field(fields, 2), false);
        m_slot = StringSerializer.UnpackEnum(Field(fields, 3), WearableTypeDataModel.Slot.Costume);
    }

    private void OnItemPurchased(string catalogName, ItemModel item) => m_wasMatched |=
        item is WearableItemModel wearable && Fits(m_catalogName, catalogName) && Fits(m_itemName, item.name) && (!m_specificSlot || wearable.typeData.slot == m_slot);
}

public class ConditionItemEquipped : HappeningCondition
{
    private string m_itemName = "";

    public override string nodeName => "ItemEquipped";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => PlayerAvatar.OnAvatarItemEquipped += OnItemEquipped;

    protected override void OnDisabled() => PlayerAvatar.OnAvatarItemEquipped -= OnItemEquipped;

    protected override List<string> PackData() => [m_itemName];

    protected override void UnpackData(string[] fields) => m_itemName = Field(fields, 0);

    private void OnItemEquipped(PlayerAvatar avatar, string itemId) => m_wasMatched |= avatar.emitMessages && Fits(m_itemName, itemId);
}

public class ConditionMissionClaimed : HappeningCondition
{
    private string m_missionName = "";

    public override string nodeName => "MissionClaimed";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => MissionManager.OnMissionClaimed += OnMissionClaimed;

    protected override void OnDisabled() => MissionManager.OnMissionClaimed -= OnMissionClaimed;

    protected override List<string> PackData() => [m_missionName];

    protected override void UnpackData(string[] fields) => m_missionName = Field(fields, 0);

    private void OnMissionClaimed(Mission mission, RewardModel[] rewards) => m_wasMatched |= Fits(m_missionName, mission.data.name);
}

/// <summary>Hears everybody in the room.</summary>
public class ConditionPlayEmote : HappeningCondition
{
    private string m_emote = "";
    private bool m_isAny;

    public override string nodeName => "PlayEmote";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => PlayerAvatar.OnAvatarPlayedEmote += OnPlayedEmote;

    protected override void OnDisabled() => PlayerAvatar.OnAvatarPlayedEmote -= OnPlayedEmote;

    protected override List<string> PackData() => [m_emote, StringSerializer.PackValue(m_isAny)];

    protected override void UnpackData(string[] fields) => (m_emote, m_isAny) = (Field(fields, 0), StringSerializer.UnpackBool(Field(fields, 1), false));

    private void OnPlayedEmote(PlayerAvatar avatar, string emote) => m_wasMatched |= m_isAny || emote == m_emote;
}

public class ConditionPlayEmoticon : HappeningCondition
{
    private string m_emoticon = "";

    public override string nodeName => "PlayEmoticon";

    protected override void OnEnabled() => PlayerAvatar.OnAvatarUsedEmoticon += OnUsedEmoticon;

    protected override void OnDisabled() => PlayerAvatar.OnAvatarUsedEmoticon -= OnUsedEmoticon;

    protected override List<string> PackData() => [m_emoticon];

    protected override void UnpackData(string[] fields) => m_emoticon = Field(fields, 0);

    private void OnUsedEmoticon(PlayerAvatar avatar, string emoticon) => m_wasMatched |= Fits(m_emoticon, emoticon) && IsOwn(avatar.guid);
}

public class ConditionRoomPurchased : HappeningCondition
{
    private string m_roomName = "";

    public override string nodeName => "RoomPurchased";

    protected override void OnEnabled() => PlayerRoomStore.OnRoomPurchased += OnRoomPurchased;

    protected override void OnDisabled() => PlayerRoomStore.OnRoomPurchased -= OnRoomPurchased;

    protected override List<string> PackData() => [m_roomName];

    protected override void UnpackData(string[] fields) => m_roomName = Field(fields, 0);

    /// <summary>The last room counts, not any.</summary>
    private void OnRoomPurchased(string roomName) => m_wasMatched = Fits(m_roomName, roomName);
}

public class ConditionSendMail : HappeningCondition
{
    public override string nodeName => "SendMail";

    protected override void OnEnabled() => MailMessageManager.OnMailMessageSent += OnMailSent;

    protected override void OnDisabled() => MailMessageManager.OnMailMessageSent -= OnMailSent;

    private void OnMailSent(string recipient, MailMessageModel message) => m_wasMatched = true;
}

public class ConditionTakePicture : HappeningCondition
{
    /// <summary>The name that players read, which depends on their language.</summary>
    private string m_zone = "";
    private string m_zoneGroup = "";

    public override string nodeName => "TakePicture";

    protected override void OnEnabled() => CameraWidget.OnPictureTaken += OnPictureTaken;

    protected override void OnDisabled() => CameraWidget.OnPictureTaken -= OnPictureTaken;

    protected override List<string> PackData() => [m_zone, m_zoneGroup];

    protected override void UnpackData(string[] fields) => (m_zone, m_zoneGroup) = (Field(fields, 0), Field(fields, 1));

    private void OnPictureTaken(string zoneName, string zoneGroup) => m_wasMatched |= Fits(m_zone, zoneName) && Fits(m_zoneGroup, zoneGroup);
}

/// <summary>Compares the whole line.</summary>
public class ConditionTextSpoken : HappeningCondition
{
    private string m_textToMatch = "";
    private bool m_isCaseSensitive;

    public override string nodeName => "TextSpoken";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => PlayerAvatar.OnAvatarChatSpoken += OnChatSpoken;

    protected override void OnDisabled() => PlayerAvatar.OnAvatarChatSpoken -= OnChatSpoken;

    protected override List<string> PackData() => [m_textToMatch, StringSerializer.PackValue(m_isCaseSensitive)];

    protected override void UnpackData(string[] fields) => (m_textToMatch, m_isCaseSensitive) = (Field(fields, 0), StringSerializer.UnpackBool(Field(fields, 1), false));

    /// <summary>The last line counts, not any. Lines come in the order in which they are drawn, scripts are written in that of reading.</summary>
    private void OnChatSpoken(PlayerAvatar avatar, string text)
    {
        if (IsOwn(avatar.guid))
            m_wasMatched = m_textToMatch.Length == 0
                || HebrewInput.HebrewFix(text).Equals(m_textToMatch, m_isCaseSensitive ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase);
    }
}

public class ConditionUIButtonClicked : HappeningCondition
{
    private string m_screenName = "";
    private string m_buttonName = "";

    public override string nodeName => "UIButtonClicked";

    protected override int optionalFields => 2;

    protected override void OnEnabled() => MenuScreen.OnMenuButtonPressed += OnButtonPressed;

    protected override void OnDisabled() => MenuScreen.OnMenuButtonPressed -= OnButtonPressed;

    protected override List<string> PackData() => [m_screenName, m_buttonName];

    protected override void UnpackData(string[] fields) => (m_screenName, m_buttonName) = (Field(fields, 0), Field(fields, 1));

    private void OnButtonPressed(MenuScreen screen, string button) => m_wasMatched |= Fits(m_screenName, screen.Object.Name) && Fits(m_buttonName, button);
}

public class ConditionUIScreenShown : HappeningCondition
{
    private string m_screenName = "";
    private MenuScreen? m_screen;

    public override string nodeName => "UIScreenShown";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => MenuScreen.OnMenuScreenShown += OnScreen;

    protected override void OnDisabled() => MenuScreen.OnMenuScreenShown -= OnScreen;

    protected override List<string> PackData() => [m_screenName];

    protected override void UnpackData(string[] fields) => m_screenName = Field(fields, 0);

    /// <summary>One that leads on to another at once, as the display does to the gift of the day, does not count.</summary>
    public override bool IsMatched() => m_wasMatched && m_screen is { Destroyed: false, Object.Live: true };

    private void OnScreen(MenuScreen screen)
    {
        if (Fits(m_screenName, screen.Object.Name))
            Stage.Post(() => (m_wasMatched, m_screen) = (true, screen));
    }
}

public class ConditionUIScreenHidden : HappeningCondition
{
    private string m_screenName = "";

    public override string nodeName => "UIScreenHidden";

    protected override int optionalFields => 1;

    protected override void OnEnabled() => MenuScreen.OnMenuScreenHidden += OnScreen;

    protected override void OnDisabled() => MenuScreen.OnMenuScreenHidden -= OnScreen;

    protected override List<string> PackData() => [m_screenName];

    protected override void UnpackData(string[] fields) => m_screenName = Field(fields, 0);

    private void OnScreen(MenuScreen screen) => m_wasMatched |= Fits(m_screenName, screen.Object.Name);
}

/// <summary>Holds as the way there begins, and again on arrival. What is built on the way hears only of the arrival.</summary>
public class ConditionZoneEntered : HappeningCondition
{
    private string m_zoneGroup = "";
    private string m_zoneName = "";

    public override string nodeName => "ZoneEntered";

    protected override int optionalFields => 2;

    protected override void OnEnabled()
    {
        ChatManager.OnEnteringRoom += OnZone;
        ChatManager.OnRoomEntered += OnZone;
    }

    protected override void OnDisabled()
    {
        ChatManager.OnEnteringRoom -= OnZone;
        ChatManager.OnRoomEntered -= OnZone;
    }

    protected override List<string> PackData() => [m_zoneGroup, m_zoneName];

    protected override void UnpackData(string[] fields) => (m_zoneGroup, m_zoneName) = (Field(fields, 0), Field(fields, 1));

    private void OnZone(string zoneName, string zoneGroup) => m_wasMatched = Fits(m_zoneGroup, zoneGroup) && Fits(m_zoneName, zoneName);
}

/// <summary>Holds once if there are enough coins at the start, and then after each change that leaves enough, of whatever currency.</summary>
public class ConditionCoinsAmountCollected : ConditionBase
{
    private int m_coinsAmountToReach;
    private bool m_firstCheck;
    private bool m_isMatched;

    public override string nodeName => "CurrencyCollected";

    protected override void OnEnabled()
    {
        AvatarModel.OnCurrencyChanged += OnCurrencyChanged;
        m_firstCheck = true;
    }

    protected override void OnDisabled() => AvatarModel.OnCurrencyChanged -= OnCurrencyChanged;

    protected override List<string> PackData() => [StringSerializer.PackValue(m_coinsAmountToReach)];

    protected override void UnpackData(string[] fields) => m_coinsAmountToReach = StringSerializer.UnpackInt(Field(fields, 0), 0);

    public override bool IsMatched()
    {
        if (m_firstCheck && Player.instance?.avatar?.data?.currencies is [{ guid: "coins" } coins, ..])
        {
            m_firstCheck = false;
            m_isMatched = coins.balance >= m_coinsAmountToReach;
        }
        return m_isMatched;
    }

    public override void OnLateUpdate() => m_isMatched = false;

    private void OnCurrencyChanged(string currency, int change, int balance) => m_isMatched = balance >= m_coinsAmountToReach;
}
