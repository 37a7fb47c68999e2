using System.Xml.Linq;
using Newtonsoft.Json.Linq;
using Nuvra.Activities.Estates;
using Nuvra.Activities.Multiplayer.Messages;
using Nuvra.Client.Foundation;
using CellType = Nuvra.Activities.Estates.EstatesCell.CellType;
using Owner = Nuvra.Activities.Estates.EstatesRules.Owner;
using PopupType = Nuvra.Activities.Estates.EstatesPopup.PopupType;

namespace Nuvra.Client.Tests;

public class EstatesTests
{
    private static readonly EstatesConfig.Zone s_zone = new("Viz", 100, [10, 20, 30, 40], [50, 60, 70]);

    /// <summary>The last coin is never spent.</summary>
    [Theory]
    [InlineData(Owner.Nobody, 0, 101, PopupType.BuyZone)]
    [InlineData(Owner.Nobody, 0, 100, PopupType.NoCoins)]
    [InlineData(Owner.Self, 0, 51, PopupType.BuyHouse)]
    [InlineData(Owner.Self, 2, 70, PopupType.NoCoins)]
    [InlineData(Owner.Self, 2, 71, PopupType.BuyHouse)]
    [InlineData(Owner.Self, 3, 1000, PopupType.UpgradesMaxed)]
    [InlineData(Owner.Other, 0, 201, PopupType.BuyOwnedZone)]
    [InlineData(Owner.Other, 2, 420, PopupType.NoCoins)]
    [InlineData(Owner.Other, 2, 421, PopupType.BuyOwnedZone)]
    public void A_zone_is_offered_to_who_can_pay_for_it(Owner owner, int houses, int coins, PopupType expected) =>
        Assert.Equal(expected, EstatesRules.LandOnZone(s_zone, houses, owner, coins));

    [Fact]
    public void Cells_and_cards_about_zones_need_one()
    {
        Assert.Equal(PopupType.NuvrazillaCell, EstatesRules.Land(CellType.Nuvrazilla, ownsZone: true));
        Assert.Equal(PopupType.LoseZoneNoZones, EstatesRules.Land(CellType.Nuvrazilla, ownsZone: false));
        PopupType[] cards = [PopupType.GetZone, PopupType.LoseZone, PopupType.UpgradeZone, PopupType.OtherZone, PopupType.GetCoins];
        PopupType[] without = [PopupType.GetZoneNoZones, PopupType.LoseZoneNoZones, PopupType.UpgradeZoneNoZones, PopupType.OtherZoneNoZones, PopupType.GetCoins];
        for (var i = 0; i < cards.Length; i++)
        {
            Assert.Equal(cards[i], EstatesRules.Draw(cards[i], i == 0, i == 1, i == 2, i == 3));
            Assert.Equal(without[i], EstatesRules.Draw(cards[i], i != 0, i != 1, i != 2, i != 3));
        }
    }

    [Fact]
    public void A_place_costs_what_was_put_into_it() => Assert.Equal([100, 150, 210, 280], Enumerable.Range(0, 4).Select(s_zone.GetCost));

    [Fact]
    public void Messages_have_the_form_that_the_other_client_reads()
    {
        AssertJson("""{"type":"mpa","mpt":"mpt-estates-money","sender":null,"hostMoney":450,"guestMoney":300}""", new EstatesMoneyMessage { hostMoney = 450, guestMoney = 300 });
        AssertJson("""{"type":"mpa","mpt":"mpt-estates-state","sender":null,"state":4}""", new EstatesStateMessage { state = EstatesActivity.State.Rolling });
        AssertJson("""{"type":"mpa","mpt":"mpt-estates-showpopup","sender":null,"popupType":14,"cellName":"Viz"}""", new EstatesShowPopupMessage { popupType = PopupType.BuyZone, cellName = "Viz" });
        AssertJson("""{"type":"mpa","mpt":"mpt-estates-endgame","sender":null,"winner":1}""", new EstatesEndGameMessage { winner = EstatesActivity.Player.Guest });

        static void AssertJson(string expected, ActivityMessage message) => Assert.True(JToken.DeepEquals(JObject.Parse(expected), JObject.Parse(message.AsJSON())), message.AsJSON());
    }

    /// <summary>A faulty list ends the game before it begins, not when somebody lands there.</summary>
    [Theory]
    [InlineData("""<EstatesConfig><Settings StartingMoney="many"/><Zones/></EstatesConfig>""")]
    [InlineData("""<EstatesConfig><Settings/><Zones><Zone Name="a" Payout="1,2,x,4" Upgrade="1,2,3"/></Zones></EstatesConfig>""")]
    public void Numbers_are_numbers(string config) => Assert.Throws<FormatException>(() => EstatesConfig.Setup(XDocument.Parse(config)));
}
