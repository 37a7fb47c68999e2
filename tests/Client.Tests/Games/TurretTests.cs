using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.Turret;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class TurretTests
{
    private const string LEMON = """<Projectile projectileId="3" prefab="yellowcircle"/>""";
    private const string WAVE = """<Wave><WaveProjectiles><WaveProjectile projectileType="3" targetmountInWave="1"/></WaveProjectiles></Wave>""";

    /// <summary>Type, weight and count of each entry; then how many come of each.</summary>
    [Theory]
    [InlineData("1 1 3, 2 3 1", "3 1")]
    [InlineData("1 1 0, 2 1 2", "1 2")] // even what nobody wants comes once
    [InlineData("1 1 2, 1 1 2", "2 0")] // the same entry twice is one
    [InlineData("1 1 2, 1 2 2", "2 2")]
    [InlineData("", "")]
    public void A_wave_sends_what_it_has(string entries, string expected)
    {
        var wave = entries.Split(", ", StringSplitOptions.RemoveEmptyEntries).Select(static entry => entry.Split(' ').Select(int.Parse).ToArray())
            .Select(static n => new TurretConfig.WaveProjectile { projectileType = n[0], projectileProbability = n[1], targetmountInWave = n[2] }).ToArray();
        var draws = new TurretDraws<TurretConfig.WaveProjectile>();
        draws.Begin(wave);
        var random = new RandomSource(1);
        var sent = new int[wave.Length];
        for (var i = 0; i < 200; i++)
            if (draws.Take(random) is { } taken)
                sent[Array.IndexOf(wave, taken)]++;
        Assert.True(draws.IsComplete);
        Assert.Equal(expected, string.Join(' ', sent));
    }

    [Theory]
    [InlineData("5,-2.5", 5, -2.5f)]
    [InlineData("5", 0, 0)]
    [InlineData("1,2,3", 0, 0)]
    [InlineData("", 0, 0)]
    public void Pushes_have_two_numbers(string text, float x, float y) => Assert.Equal(new Vector2(x, y), new TurretConfig.TurretGameWave { waveProjectileSpeedMultiplier = text }.Speed);

    [Fact]
    public void Names_are_read_whatever_their_letters()
    {
        var config = Read(LEMON + """<Projectile projectileId="4" prefab="Pear"/>""", WAVE, """<Powerup type="bigshots"/><Powerup type="Sausages"/>""");
        Assert.Equal([TurretConfig.Prefab.YellowCircle, TurretConfig.Prefab.RedPointyCircle], config.Projectiles.Select(static type => type.Template));
        Assert.Equal([TurretConfig.PowerupType.BigShots, default], config.Powerups.Select(static powerup => powerup.Type));
    }

    [Theory]
    [InlineData(LEMON, "")]
    [InlineData(LEMON + LEMON, WAVE)]
    [InlineData("", WAVE)]
    [InlineData("""<Projectile projectileId="3" maxInitialPush="1,high"/>""", WAVE)]
    public void Settings_that_cannot_be_played_are_refused(string projectiles, string waves) => Assert.Throws<FormatException>(() => Read(projectiles, waves, ""));

    private static TurretConfig Read(string projectiles, string waves, string powerups) => TurretConfig.Read(XDocument.Parse(
        $"<TurretConfig><Waves>{waves}</Waves><Projectiles>{projectiles}</Projectiles><Powerups>{powerups}</Powerups></TurretConfig>"));
}
