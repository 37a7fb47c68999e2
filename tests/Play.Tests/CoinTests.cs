using Nuvra.Client.Avatar;
using Nuvra.Client.Economy;

namespace Nuvra.Play.Tests;

/// <summary>The counter of coins beside one's own face.</summary>
[Collection("One game at a time")]
public class CoinTests
{
    [Fact]
    public void Coins_are_counted_up_after_a_good_gain_and_shown_at_once_otherwise()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var counter = game.Stage.Lookup.First<HUDCurrency>()!;
        var record = Player.instance!.avatar!.data!;
        Assert.Equal("500", Text());
        foreach (var (change, atOnce) in new[] { (10, true), (-20, true), (2000, false) })
        {
            var before = Text();
            record.AddCurrency("coins", change);
            record.SubtractCurrency("coins", -change);
            counter.UpdateCurrency();
            Assert.Equal(atOnce, Text() != before);
            Assert.Equal(atOnce ? HUDCurrency.State.Idle : HUDCurrency.State.CountUp, counter.state);
        }
        game.Run(1.5f);
        Assert.InRange(int.Parse(Text().Replace(",", "")), 491, 2489);
        game.Run(0.6f);
        Assert.Equal("2,490", Text());

        string Text() => game.TextOf("HUD/NotChat/Currency/CoinAmountLabel");
    }
}
