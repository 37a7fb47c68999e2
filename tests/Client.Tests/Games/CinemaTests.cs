using System.Xml.Linq;
using Nuvra.Activities.Cinema;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class CinemaTests
{
    [Theory]
    [InlineData("DrinkSize_2 DrinkType_1", "DrinkSize_2 DrinkType_1 - - -")]
    [InlineData("DrinkType_1", "- - - - -")]
    [InlineData("PopcornTop_1 PopcornSize_3", "- - PopcornSize_3 - -")]
    [InlineData("DrinkSize_2 DrinkType_1 DrinkSize_3", "DrinkSize_3 DrinkType_1 - - -")]
    [InlineData("PopcornSize_1 PopcornTop_1 PopcornTop_2 Extra_Hat Extra_Blanket", "- - PopcornSize_1 PopcornTop_2 Extra_Blanket")]
    public void Each_product_takes_its_own_slot(string pressed, string tray)
    {
        var order = pressed.Split(' ').Aggregate(CinemaOrder.Nothing, static (order, product) => order.With(product));
        Assert.Equal(tray, string.Join(' ', Enumerable.Range(0, 5).Select(slot => order[slot])).Replace(CinemaOrder.EMPTY, "-"));
    }

    [Fact]
    public void Guests_want_one_of_each_kind_that_is_unlocked()
    {
        string[][] products = [["DrinkSize_1", "DrinkSize_2"], ["DrinkType_1"], ["PopcornSize_1"], ["PopcornTop_1"], ["Extra_Hat", "Extra_Blanket"]];
        var random = new RandomSource(3);
        var orders = Enumerable.Range(0, 100).Select(_ => CinemaOrder.Draw(products, [2, 1, 0, 0, 1], random)).ToHashSet();
        Assert.Equal([new("DrinkSize_1", "DrinkType_1", "EMPTY", "EMPTY", "Extra_Hat"), new("DrinkSize_2", "DrinkType_1", "EMPTY", "EMPTY", "Extra_Hat")], orders.OrderBy(static order => order.DrinkSize));
    }

    [Theory]
    [InlineData("drinkSizes='1'", "")]
    [InlineData("", "Level 1: nothing is unlocked")]
    [InlineData("drinkTypes='1'", "Level 1: a drink needs a cup")]
    [InlineData("drinkSizes='3'", "Level 1: 3 are unlocked of 2 DrinkSize")]
    [InlineData("drinkSizes='1' popcornSizes='1'", "Level 1: 'PopcornSize_4' is no PopcornSize", "PopcornSize_4")]
    [InlineData("drinkSizes='1' popcornSizes='1'", "Level 1: 'Popcorn_1' is no PopcornSize", "Popcorn_1")]
    public void Settings_that_would_stop_a_game_are_named(string level, string fault, string box = "PopcornSize_1")
    {
        var config = ActivityConfig.Read<CinemaConfig>(XElement.Parse(
            $"<CinemaConfig><Settings CustomerTypes='1' DrinkSizes='DrinkSize_1,DrinkSize_2' DrinkTypes='DrinkType_1' PopcornSizes='{box}'/><Levels><Level patience='9' {level}/></Levels></CinemaConfig>"));
        Assert.StartsWith(fault, config.FindFaults().FirstOrDefault() ?? "");
        Assert.Equal(fault == "", !config.FindFaults().Any());
    }

    [Fact]
    public void A_first_play_takes_minutes_and_a_practised_one_longer()
    {
        var config = ActivityConfig.Read<CinemaConfig>(CounterPlayer.Load("activity-diner-cinema/diner-cinema-config"));
        Assert.Empty(config.FindFaults());
        CounterPlayer.AssertGrowth(config, level => config.Levels[level].Unlocked.Count(static count => count > 0), static _ => 0, multiplies: false);
    }
}
