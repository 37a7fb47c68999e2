using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>Which wave it is, how fast it comes, and where the umbrella turns.</summary>
public sealed class BlockerRules(BlockerConfig config)
{
    /// <summary>The wave's place in the list, and how often the list has been played through.</summary>
    public int Level { get; private set; }
    public int Loop { get; private set; }

    public int EnemySpawned { get; private set; }
    public int PowerupSpawned { get; private set; }

    public BlockerConfig.Wave Wave => config.Waves[Level];

    /// <summary>Counted from 1, through all passes.</summary>
    public int WaveNumber => Level + config.Waves.Length * Loop + 1;

    public float Speed => config.Settings.NormalSpeed * (Loop == 0 ? 1 : config.Settings.WaveMultiplier * Loop);

    public void Reset() => (Level, Loop, EnemySpawned, PowerupSpawned) = (0, 0, 0, 0);

    /// <summary>Whether the next one is an enemy.</summary>
    /// <param name="draw">From 0 to 1.</param>
    public bool IsEnemy(float draw) => draw < Wave.EnemyChance || PowerupSpawned >= Wave.PowerupCount;

    public void CountPowerup() => PowerupSpawned++;

    /// <returns>It ends the wave, and belongs to the next one.</returns>
    public bool CountEnemy()
    {
        if (++EnemySpawned < Wave.EnemyCount)
            return false;
        (EnemySpawned, PowerupSpawned) = (0, 0);
        if (++Level == config.Waves.Length)
            (Level, Loop) = (0, Loop + 1);
        return true;
    }

    /// <summary>Degrees about the viewing axis that turn the left side to a point of the field.</summary>
    public static float Turn(Vector2 point)
    {
        var angle = MathF.Atan2(MathF.Abs(point.Y), -point.X) / Poses.DegreesToRadians;
        return point.Y >= 0 ? -angle : angle;
    }
}
