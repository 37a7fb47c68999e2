using Newtonsoft.Json.Linq;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

/// <summary>What an avatar's record keeps, and whom it tells of changes.</summary>
public sealed class AvatarRecordTests : IDisposable
{
    private readonly List<string> m_heard = [];

    public AvatarRecordTests()
    {
        ClientStage.Make();
        AvatarModel.OnCurrencyChanged += HearCurrency;
        AvatarModel.OnFriendAdded += HearFriend;
        AvatarModel.OnFriendRemoved += HearFriend;
        AvatarModel.OnEmoticonAdded += HearSticker;
    }

    public void Dispose()
    {
        AvatarModel.OnCurrencyChanged -= HearCurrency;
        AvatarModel.OnFriendAdded -= HearFriend;
        AvatarModel.OnFriendRemoved -= HearFriend;
        AvatarModel.OnEmoticonAdded -= HearSticker;
    }

    /// <summary>Each case: the changes, the balance they leave, and what is told of the last one.</summary>
    [Theory]
    [InlineData(new[] { 30, -100 }, 0f, "coins -100 0")]
    [InlineData(new[] { int.MaxValue, int.MaxValue }, 2147483648f, "coins 2147483647 2147483647")]
    [InlineData(new[] { 7 }, 7f, "coins 7 7")]
    public void Balances_stay_within_their_limits(int[] changes, float balance, string told)
    {
        var avatar = new AvatarModel { currencies = [new CurrencyModel { guid = "shells", balance = 1 }] };
        Assert.False(avatar.HasCurrency("coins", 0));
        foreach (var change in changes)
            if (change < 0)
                avatar.SubtractCurrency("coins", -change);
            else
                avatar.AddCurrency("coins", change);
        Assert.Equal(balance, avatar.currencies[1].balance);
        Assert.Equal(told, m_heard[^1]);
        avatar.AddCurrency("coins", -5);
        avatar.SubtractCurrency("coins", -5);
        Assert.Equal(balance, avatar.currencies[1].balance);
    }

    [Fact]
    public void Nobody_is_told_of_what_was_there_already()
    {
        var avatar = new AvatarModel { guid = "me", inventory = new AvatarInventoryModel { emoticons = ["hug"], emoticonbar = ["wave"] } };
        avatar.AddEmoticon("hug");
        avatar.AddEmoticon("star");
        avatar.AddFriend("dana");
        avatar.AddFriend("dana");
        avatar.RemoveFriend("noa");
        avatar.RemoveFriend("dana");
        Assert.Equal(["me star", "me dana", "me dana"], m_heard);
        Assert.Equal(["hug", "star"], avatar.inventory.emoticons);
        Assert.Equal(["wave", "star"], avatar.inventory.emoticonbar);
    }

    [Fact]
    public void Clothes_are_held_once_for_each_designer_and_furniture_as_often_as_one_likes()
    {
        var inventory = new AvatarInventoryModel();
        for (var i = 0; i < 2; i++)
        {
            inventory.AddItem(ItemModel.ItemType.Room, "chair");
            inventory.AddItem(ItemModel.ItemType.Wearable, "hat");
            inventory.AddWearableItem(new InventoryWearableItemModel { guid = "hat", ownerId = "dana" });
        }
        Assert.Equal((2, 2), (inventory.room.Length, inventory.wearable.Length));
        Assert.True(inventory.HasWearableItem("hat", ""));
        Assert.False(inventory.HasWearableItem("hat", "noa"));
    }

    [Fact]
    public void Numbers_are_found_by_name()
    {
        var avatar = new AvatarModel { trackedEvents = [new TrackedEventModel { name = "twice" }, new TrackedEventModel { name = "twice" }] };
        avatar.SetTrackedEvent("twice", 5);
        avatar.SetTrackedMostPlayedStatistics("memory", 4);
        avatar.SetTrackedMultiplayerWinsStatistics("memory", 1);
        avatar.SetExpAtZone("general", 3.75f);
        Assert.Equal([5, 5, 4, 1], avatar.trackedEvents.Select(static entry => entry.value));
        Assert.Equal([new("memory", 4)], avatar.GetTrackedMostPlayedStatistics());
        Assert.Equal((3, 0.75f, 0, 0f), (avatar.GetRank(), avatar.GetExpAtZone("general"), avatar.GetLevelAtZone("viz"), avatar.GetExpAtZone("viz")));
    }

    [Fact]
    public void Some_members_are_only_read()
    {
        var avatar = """{"_id":"me","guid":"other","gender":"female","loginTime":1000,"creationDate":2000,"events":[{"eventId":"fair"}]}""".AsModel<AvatarModel>()!;
        Assert.Equal(("me", 1000, "fair"), (avatar.guid, avatar.loginTimestamp, avatar.events[0].eventId));
        Assert.Equal(DateTime.UnixEpoch.AddSeconds(1), avatar.loginTime);
        var written = JObject.Parse(avatar.AsJSON());
        Assert.Equal(("me", "Female", 2000), ((string?)written["_id"], (string?)written["gender"], (int)written["creationDate"]!));
        Assert.Empty(written.Properties().Select(static member => member.Name).Intersect(["guid", "loginTime", "loginTimestamp", "events", "createTime"]));
    }

    [Theory]
    [InlineData("""{"rooms":null,"friends":null,"currencies":null,"inventory":null,"levels":null,"trackedEvents":null,"missions":null}""")]
    [InlineData("""{"inventory":{"room":null,"wearable":null,"emoticons":null,"emoticonbar":null}}""")]
    public void Lists_that_the_server_leaves_out_are_empty(string json)
    {
        var avatar = json.AsModel<AvatarModel>()!;
        avatar.AddRoom("hut");
        avatar.AddFriend("dana");
        avatar.AddCurrency("coins", 1);
        avatar.AddEmoticon("hug");
        avatar.inventory.AddItem(ItemModel.ItemType.Room, "chair");
        avatar.inventory.AddItem(ItemModel.ItemType.Wearable, "hat");
        avatar.SetExpAtZone("general", 1);
        avatar.SetTrackedEvent("ftue", 1);
        Assert.True(avatar.HasRoom("hut") && avatar.IsFriend("dana") && avatar.HasCurrency("coins", 1) && avatar.GetRank() == 1);
    }

    private void HearCurrency(string id, int change, int balance) => m_heard.Add($"{id} {change} {balance}");

    private void HearFriend(string? avatar, string friend) => m_heard.Add($"{avatar} {friend}");

    private void HearSticker(string? avatar, string sticker) => m_heard.Add($"{avatar} {sticker}");
}
