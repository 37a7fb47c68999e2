namespace Nuvra.Client.Goals;

/// <summary>Something about the game that holds or does not.</summary>
public abstract class ConditionBase : RuleBase
{
    /// <summary>Some kinds use up what they found when they are asked.</summary>
    public abstract bool IsMatched();

    /// <summary>How many of the last settings a script may leave out.</summary>
    protected virtual int optionalFields => 0;

    public void SetUp(string settings)
    {
        SetDataString(settings);
        if (settings.Split(SEPARATOR).Length < PackData().Count - optionalFields)
            App.Log.Warning($"[{nodeName}] {Object.Name} lacks settings: '{settings}'");
    }

    /// <summary>Called once a frame after its group looked, whether it was asked or not.</summary>
    public virtual void OnLateUpdate() { }
}

/// <summary>Gives an object of a zone a condition of its script.</summary>
public static class ConditionBaseMapping
{
    private static readonly Dictionary<string, Type> s_kinds = new()
    {
        ["EventDispatched"] = typeof(ConditionEventDispatched),
        ["FriendAdded"] = typeof(ConditionFriendAdded),
        ["FurniturePurchased"] = typeof(ConditionFurniturePurchased),
        ["ItemPurchased"] = typeof(ConditionItemPurchased),
        ["ItemEquipped"] = typeof(ConditionItemEquipped),
        ["MissionClaimed"] = typeof(ConditionMissionClaimed),
        ["PlayEmote"] = typeof(ConditionPlayEmote),
        ["PlayEmoticon"] = typeof(ConditionPlayEmoticon),
        ["RoomPurchased"] = typeof(ConditionRoomPurchased),
        ["SendMail"] = typeof(ConditionSendMail),
        ["TakePicture"] = typeof(ConditionTakePicture),
        ["TextSpoken"] = typeof(ConditionTextSpoken),
        ["UIButtonClicked"] = typeof(ConditionUIButtonClicked),
        ["UIScreenShown"] = typeof(ConditionUIScreenShown),
        ["UIScreenHidden"] = typeof(ConditionUIScreenHidden),
        ["ZoneEntered"] = typeof(ConditionZoneEntered),
        ["CurrencyCollected"] = typeof(ConditionCoinsAmountCollected),
        ["VolumeOccupied"] = typeof(ConditionVolumeOccupied),
        ["DebugKey"] = typeof(ConditionDebugKey),
        ["ConditionInPlayerRoom"] = typeof(ConditionInPlayerRoom),
        ["ConditionInFriendRoom"] = typeof(ConditionInFriendRoom),
        ["ConditionIsDuringFtue"] = typeof(ConditionIsDuringFtue),
        ["ConditionCompareRank"] = typeof(ConditionCompareRank),
        ["ActivityScore"] = typeof(ConditionActivityScore),
        ["ActivityEvent"] = typeof(ConditionActivityEvent),
        ["DidNotAnswerDailyRiddle"] = typeof(ConditionDidNotAnswerDailyRiddle),
        ["FriendsOnlineReached"] = typeof(ConditionFriendsOnlineReached),
        ["SessionTimeReached"] = typeof(ConditionSessionTimeReached),
    };

    public static ConditionBase? AttachCondition(SceneObject target, ZoneLayoutCondition node)
    {
        if (!s_kinds.TryGetValue(node.type, out var kind))
            return null;
        var condition = (ConditionBase)target.Add(kind);
        condition.SetUp(node.data);
        return condition;
    }
}
