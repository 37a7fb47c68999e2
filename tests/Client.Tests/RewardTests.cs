using System.Xml.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Rewards and the items they give.</summary>
public class RewardTests
{
    private readonly Wire m_wire = new();

    /// <summary>With a boost of one and a half for coins.</summary>
    [Theory]
    [InlineData("Currency", 15, false, 22)]
    [InlineData("Currency", 15, true, 15)]
    [InlineData("XP", 15, false, 15)]
    [InlineData("Furniture", 15, false, 15)]
    public void Boosts_change_the_amount_of_their_kind(string kind, int stored, bool ignores, int amount)
    {
        var reward = new { rewardType = kind, count = stored, isIgnoreBuffs = ignores }.AsJSON().AsModel<RewardModel>()!;
        Assert.Equal(stored, reward.count);
        var boosts = m_wire.Stage.Create("Boosts").Add<CoinBoost>();
        boosts.Init();
        Assert.Equal(amount, reward.count);
        boosts.End();
        Assert.Equal(stored, reward.count);
    }

    [Theory]
    [InlineData("""<Reward type="CURRENCY" guid="coins" count="50"/>""", RewardModel.RewardType.Currency, RewardModel.State.Ready)]
    [InlineData("""<any guid="hat"/>""", RewardModel.RewardType.Item, RewardModel.State.Loading)]
    [InlineData("<any/>", RewardModel.RewardType.Item, RewardModel.State.Error)]
    public void Only_items_have_to_be_loaded(string xml, RewardModel.RewardType kind, RewardModel.State state)
    {
        m_wire.Stage.Create("Items").Add<ItemManager>().Init();
        var reward = new RewardModel();
        reward.FromXML(XElement.Parse(xml));
        Assert.Equal((kind, state), (reward.rewardType, reward.state));
    }

    [Theory]
    [InlineData("Currency", "coins", "general_coin_icon", "25")]
    [InlineData("Currency", "shells", "", "")]
    [InlineData("XP", "devad", "devad_stars", "25")]
    [InlineData("XP", "general", "xp_icon", "25")]
    [InlineData("XP", "mars", "xp_icon", "25")]
    [InlineData("Buff", "unknown", "", "")]
    [InlineData("Item", "hat", "", "Top hat")]
    [InlineData("Furniture", "hat", "", "Top hat")]
    public void A_tile_shows_each_kind_of_reward(string kind, string guid, string sprite, string text)
    {
        using var packages = new PackageSource("en_US");
        packages.Offer("icons", PackageSource.Hash('1'), new Dictionary<string, Asset> { ["hat"] = new Texture(new Picture(1, 1)) });
        packages.Start();
        var tile = new Template("""
            <object name="Tile">
              <LevelUpReward/>
              <object name="ItemGlow"/><object name="ItemIcon"><picture/></object><object name="ItemName"><label/></object>
              <object name="EmoticonSprite"><sprite/></object><object name="Coin"><sprite/></object>
            </object>
            """).Make(App.stage).Require<LevelUpReward>();
        tile.Init(new RewardModel
        {
            rewardType = Enum.Parse<RewardModel.RewardType>(kind), guid = guid, count = 25,
            itemData = guid == "hat" ? new ItemModel { displayName = "Top hat", icon = "icons:hat" } : null,
        });
        packages.Step(20);
        Assert.Equal((sprite, text), (tile.CoinSprite.Object.Active ? tile.CoinSprite.Name : "", tile.ItemNameLabel.Text));
        Assert.Equal(guid == "hat", tile.ItemIcon.Texture != null);
    }

    /// <summary>The item manager asks four times for each of the reward's four requests.</summary>
    [Fact]
    public void An_item_that_never_comes_is_given_up()
    {
        var server = m_wire.ConnectGame();
        m_wire.Stage.Create("Items").Add<ItemManager>().Init();
        var reward = new RewardModel { rewardType = RewardModel.RewardType.Item, guid = "hat" };
        reward.Init();
        for (var request = 1; request <= 16; request++)
        {
            Assert.Equal(RewardModel.State.Loading, reward.state);
            m_wire.Run(0.25f);
            server.Receive($$"""{"reqId":{{request}},"type":"eventResponse","data":[]}""");
        }
        Assert.Equal(RewardModel.State.Error, reward.state);
        Assert.Equal(4, m_wire.Log.Count(static line => line.StartsWith("Warning [RewardModel] Could not load", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData("""{"type":"WEARABLE","typeData":{"slot":"hat","side":"both"}}""", "Wearable Hat Both")]
    [InlineData("""{"type":"Room"}""", "Room Floor")]
    [InlineData("""{"type":"pet"}""", null)]
    [InlineData("""{"name":"hat"}""", null)]
    public void Items_are_known_by_their_type(string json, string? read)
    {
        string? text = null;
        var fault = Record.Exception(() => text = json.AsModel<ItemModel>(new ItemModelConverter()) switch
        {
            WearableItemModel item => $"{item.type} {item.typeData.slot} {item.typeData.side}",
            RoomItemModel item => $"{item.type} {item.typeData.placement}",
            _ => "something else",
        });
        Assert.Equal(read, text);
        Assert.Equal(read == null, fault is Newtonsoft.Json.JsonException);
    }

    public class CoinBoost : BuffsManager
    {
        protected override void OnInit() =>
            activeBuffsByType = new Dictionary<BuffData.BuffType, BuffData?> { [BuffData.BuffType.CoinBoost] = new() { value = 1.5f } };

        public void End() => activeBuffsByType = null;
    }
}
