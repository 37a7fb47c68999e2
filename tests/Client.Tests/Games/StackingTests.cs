using System.Xml.Linq;
using Nuvra.Activities.Stacking;

namespace Nuvra.Client.Tests;

public class StackingTests
{
    private const string Blocks = """
        <Stacking><blocks>
          <block prefabName="bath" probability="2"/>
          <block prefabName="cow" probability="6"/>
          <block prefabName="owl" probability="10" firstGain="5" probabilityGain="2" gainEvery="3"/>
        </blocks></Stacking>
        """;

    private readonly StackingConfig m_config = new(XElement.Parse(Blocks));

    /// <summary>The lowest number still goes to the tenant before, so the first one comes a little too often.</summary>
    [Theory]
    [InlineData(0, 0, 8, "bath")]
    [InlineData(0, 2, 8, "bath")]
    [InlineData(0, 3, 8, "cow")]
    [InlineData(4, 7, 8, "cow")]
    [InlineData(5, 8, 18, "cow")]
    [InlineData(5, 9, 18, "owl")]
    [InlineData(11, 21, 22, "owl")]
    public void Tenants_move_in_by_weight_and_height(int floor, int drawn, int sum, string expected)
    {
        var rules = new StackingRules(m_config);
        for (var i = 0; i < floor; i++)
            rules.Land(null, 0);
        Assert.Equal(expected, rules.Draw(all =>
        {
            Assert.Equal(sum, all);
            return drawn;
        }).PrefabName);
    }

    /// <param name="drops">When each storey lands, and how far aside.</param>
    /// <param name="points">What each of them brings.</param>
    [Theory]
    [InlineData("0 -, 2 0.5, 4 0.31", "1 1 1")]
    [InlineData("0 -, 2 0.3, 6 0.1", "1 2 3")]
    [InlineData("0 -, 2 0, 4 1, 7.9 0", "1 2 2 3")]
    [InlineData("0 -, 2 0, 9 0", "1 2 2")]
    public void Perfect_drops_count_more_for_a_while(string drops, string points)
    {
        var rules = new StackingRules(m_config);
        Assert.Equal(points, string.Join(' ', drops.Split(", ").Select(drop =>
        {
            var (now, aside) = (float.Parse(drop.Split(' ')[0]), drop.Split(' ')[1]);
            rules.Step(now);
            rules.Land(aside == "-" ? null : float.Parse(aside), now);
            return rules.Multiplier;
        })));
    }

    [Fact]
    public void A_tower_without_storeys_is_a_fault() => Assert.Throws<FormatException>(static () => new StackingConfig(new XElement("Stacking")));
}
