using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.Blocker;

namespace Nuvra.Client.Tests;

public class BlockerTests
{
    private const string WAVE = """<Wave EnemyTypes="0, 1" PowerupTypes="0" EnemyCount="3" PowerupCount="1" EnemyChance="0.5"/>""";

    [Theory]
    [InlineData(-5, 0, 0)]
    [InlineData(0, 5, -90)]
    [InlineData(5, 0, -180)]
    [InlineData(0, -5, 90)]
    [InlineData(-3, -3, 45)]
    [InlineData(-0.1f, 0.1f, -45)]
    public void The_umbrella_turns_to_the_pointer(float x, float y, float degrees) => Assert.Equal(degrees, BlockerRules.Turn(new Vector2(x, y)), 0.01f);

    [Fact]
    public void After_the_last_wave_comes_the_first_one_faster()
    {
        var rules = new BlockerRules(Read(WAVE + WAVE + WAVE));
        var seen = new List<(int, float)>();
        for (var enemy = 1; enemy <= 27; enemy++)
            if (rules.CountEnemy())
                seen.Add((rules.WaveNumber, MathF.Round(rules.Speed, 2)));
        Assert.Equal([(2, 2), (3, 2), (4, 2.4f), (5, 2.4f), (6, 2.4f), (7, 4.8f), (8, 4.8f), (9, 4.8f), (10, 7.2f)], seen);
    }

    [Fact]
    public void What_would_be_one_cake_too_many_is_rain()
    {
        var rules = new BlockerRules(Read(WAVE));
        Assert.True(rules.IsEnemy(0.4f));
        Assert.False(rules.IsEnemy(0.5f));
        rules.CountPowerup();
        Assert.True(rules.IsEnemy(1));
        for (var enemy = 0; enemy < 3; enemy++)
            rules.CountEnemy();
        Assert.False(rules.IsEnemy(1));
    }

    [Theory]
    [InlineData("accelerating", BlockerConfig.Enemy.Kind.Accelerating)]
    [InlineData("2", BlockerConfig.Enemy.Kind.VeryFast)]
    [InlineData("Sideways", BlockerConfig.Enemy.Kind.Normal)]
    [InlineData("", BlockerConfig.Enemy.Kind.Normal)]
    public void Kinds_are_read_by_name_or_number(string text, BlockerConfig.Enemy.Kind kind) => Assert.Equal(kind, new BlockerConfig.Enemy { Type = text }.kind);

    [Theory]
    [InlineData("")]
    [InlineData("""<Wave EnemyTypes="" PowerupTypes="0"/>""")]
    [InlineData("""<Wave EnemyTypes="0"/>""")]
    [InlineData("""<Wave EnemyTypes="0, 2" PowerupTypes="0"/>""")]
    [InlineData("""<Wave EnemyTypes="0, x" PowerupTypes="0"/>""")]
    public void Settings_that_cannot_be_played_are_refused(string waves) => Assert.Throws<FormatException>(() => Read(waves));

    private static BlockerConfig Read(string waves) => BlockerConfig.Read(XDocument.Parse(
        $"""<BreakoutConfig><Settings NormalSpeed="2" WaveMultiplier="1.2"/><Waves>{waves}</Waves><Enemies><Drop/><Hail/></Enemies><Powerups><Cake/></Powerups></BreakoutConfig>"""));
}
