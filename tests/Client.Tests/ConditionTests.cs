using System.Numerics;
using System.Reflection;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>When the conditions of zones hold.</summary>
public sealed class ConditionTests : IDisposable
{
    private readonly LoggedInPlayer m_game = new("""{"currencies":[{"guid":"coins","balance":600}],"levels":[]}""");

    public void Dispose() => m_game.Dispose();

    /// <summary>What happens, and how often each condition then holds in the next three frames.</summary>
    [Theory]
    [InlineData("EventDispatched", "ding", "ding", 1)]
    [InlineData("EventDispatched", "ding", "dong", 0)]
    [InlineData("TextSpoken", "quack", "QUACK", 1)]
    [InlineData("TextSpoken", "quack|true", "QUACK", 0)]
    [InlineData("TextSpoken", "quack", "quack moo", 0)]
    [InlineData("TextSpoken", "", "moo", 1)]
    [InlineData("PlayEmote", "Dance1", "Dance1", 1)]
    [InlineData("PlayEmote", "Dance1", "Joy", 0)]
    [InlineData("PlayEmote", "|true", "Joy", 1)]
    [InlineData("CurrencyCollected", "500", "", 1)]
    [InlineData("CurrencyCollected", "601", "", 0)]
    [InlineData("CurrencyCollected", "601", "+1", 1)]
    public void A_happening_counts_once(string kind, string settings, string happening, int times)
    {
        var condition = Attach(kind, settings);
        var held = 0;
        var avatar = m_game.Player.avatar!;
        foreach (var word in happening.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            if (kind == "EventDispatched")
                EventDispatcher.Dispatch(word);
            else if (kind == "TextSpoken")
                Find<Avatar.PlayerAvatar.AvatarEvent>(typeof(Avatar.PlayerAvatar), nameof(Avatar.PlayerAvatar.OnAvatarChatSpoken))(avatar, word);
            else if (kind == "PlayEmote")
                avatar.Emote(word);
            else
                avatar.data!.AddCurrency("coins", 1);
        for (var i = 0; i < 3; i++)
        {
            held += condition.IsMatched() ? 1 : 0;
            condition.OnLateUpdate();
        }
        Assert.Equal(times, held);
    }

    /// <summary>The player stands at the middle, somebody else two metres beside.</summary>
    [Theory]
    [InlineData("local|0|0,0,0|1|greater", true)]
    [InlineData("local|0|9,0,0|1|equal", true)]
    [InlineData("remote|0|0,0,0|1|greater", false)]
    [InlineData("any|2|1,0,0|1|greaterequal", true)]
    [InlineData("any|2|1,0,0|1|77", true)]
    [InlineData("any|1|1,0,0|1|less", false)]
    public void A_place_knows_who_stands_there(string settings, bool holds)
    {
        m_game.Player.avatar!.Object.Position = Vector3.Zero;
        var other = m_game.Source.Wire.Stage.Create("Other");
        (other.Tag, other.Layer, other.Position) = (Avatar.PlayerAvatar.REMOTE_PLAYER_TAG, Layers.Avatar, new Vector3(2, 0, 0));
        other.Add<SphereCollider>();
        Assert.Equal(holds, Attach("VolumeOccupied", settings).IsMatched());
    }

    /// <summary>However long ago the player logged in: the time would be over before the place can be seen.</summary>
    [Fact]
    public void A_surprise_waits_for_who_stays()
    {
        m_game.Step(600);
        var condition = Attach("SessionTimeReached", "3");
        Assert.False(condition.IsMatched());
        m_game.Step(200);
        Assert.True(condition.IsMatched());
        condition.OnLateUpdate();
        Assert.False(condition.IsMatched());
    }

    [Fact]
    public void What_a_game_brought_is_used_up_by_who_takes_it()
    {
        var games = m_game.Start<ActivityManager>();
        games.CacheLastActivity(ActivityManager.CacheDataType.Score, 70);
        Assert.Equal([false, true, false], new[] { "|80", "|70", "|0" }.Select(settings => Attach("ActivityScore", settings).IsMatched()));
        games.m_eventsManager.ReportEvent("jump", 3, false, false);
        Assert.Equal([false, false], new[] { "jump|3|greaterthan", "jump|3|equals" }.Select(settings => Attach("ActivityEvent", settings).IsMatched()));
        games.m_eventsManager.ReportEvent("jump", 3, false, false);
        Assert.True(Attach("ActivityEvent", "jump|3|7").IsMatched());
    }

    [Fact]
    public void Clothes_and_furniture_are_told_apart()
    {
        ConditionBase[] conditions = [Attach("ItemPurchased", "||false|"), Attach("ItemPurchased", "viz||true|hat"), Attach("FurniturePurchased", "||false|")];
        Buy(new WearableItemModel { name = "cap", typeData = new() { slot = WearableTypeDataModel.Slot.Hat } });
        Assert.Equal([true, true, false], conditions.Select(static condition => condition.IsMatched()));
        Array.ForEach(conditions, static condition => condition.OnLateUpdate());
        Buy(new RoomItemModel { name = "lamp" });
        Assert.Equal([false, false, true], conditions.Select(static condition => condition.IsMatched()));

        static void Buy(ItemModel item) => Find<ClothesCatalogScreen.ItemPurchased>(typeof(ClothesCatalogScreen), nameof(ClothesCatalogScreen.OnItemPurchased))("viz", item);
    }

    [Fact]
    public void A_script_that_says_too_little_is_told()
    {
        Attach("VolumeOccupied", "local");
        Attach("UIScreenShown", "");
        Assert.Single(m_game.Source.Wire.Log, static line => line.Contains("lacks settings", StringComparison.Ordinal));
    }

    /// <summary>Whoever listens to a static event that only its own class can raise.</summary>
    private static T Find<T>(Type owner, string name) where T : Delegate => (T)owner.GetField(name, BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null)!;

    private ConditionBase Attach(string kind, string settings) =>
        ConditionBaseMapping.AttachCondition(m_game.Source.Wire.Stage.Create(kind), new ZoneLayoutCondition { type = kind, data = settings })!;
}
