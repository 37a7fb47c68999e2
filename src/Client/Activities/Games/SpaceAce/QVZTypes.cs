using System.Numerics;

namespace QVZ.Types;

/// <summary>What comes in one go, and how it is spread over time.</summary>
public sealed class Wave
{
    [Field] public string waveMessage { get; set; } = "WAVE 1";
    [Field] public List<Spawn> spawns { get; set; } = [];

    /// <summary>Seconds over which they are spread, unless they come in sequence.</summary>
    [Field] public float spawnTime { get; set; } = 20;

    /// <summary>One group after another, each at its own rate.</summary>
    [Field] public bool spawnInSequence { get; set; }

    /// <summary>Seconds that are left.</summary>
    public float spawnTimeTemp { get; set; }

    /// <summary>Deals out the seconds. In repetitions groups have grown, and stay so.</summary>
    public void Begin(EndlessMode endless)
    {
        spawnTimeTemp = spawnInSequence ? 0 : spawnTime;
        foreach (var spawn in spawns)
        {
            if (spawnInSequence)
            {
                spawn.spawnDelay = spawnTimeTemp;
                spawnTimeTemp += spawn.spawnRate * spawn.count;
            }
            if (endless.repeatCount >= 1)
                spawn.count += endless.spawnIncrease * endless.repeatCount;
            if (!spawnInSequence)
                spawn.spawnRate = spawnTime / spawn.count;
            spawn.countTemp = spawn.count;
        }
    }

    public Wave Copy() => new()
    {
        waveMessage = waveMessage, spawnTime = spawnTime, spawnTimeTemp = spawnTimeTemp, spawnInSequence = spawnInSequence, spawns = spawns.ConvertAll(static spawn => spawn.Copy()),
    };
}

/// <summary>Some enemies of one kind.</summary>
public sealed class Spawn
{
    [Field] public SceneObject spawnObject { get; set; } = null!;
    [Field] public int count { get; set; } = 1;

    /// <summary>Seconds between two of them.</summary>
    [Field] public float spawnRate { get; set; }
    [Field] public float spawnDelay { get; set; }

    /// <summary>They appear where the player flies, not outside the picture.</summary>
    [Field] public bool spawnInside { get; set; }

    /// <summary>How many are still to come.</summary>
    public int countTemp { get; set; }
    public float spawnRateCount { get; set; }

    /// <returns>One is due.</returns>
    public bool Step(float seconds)
    {
        if (spawnDelay > 0)
        {
            spawnDelay -= seconds;
            return false;
        }
        spawnRateCount += seconds;
        if (countTemp < 1 || spawnRateCount < spawnRate)
            return false;
        spawnRateCount = 0;
        countTemp--;
        return true;
    }

    public Spawn Copy() => (Spawn)MemberwiseClone();
}

/// <summary>What happens after the last wave.</summary>
public sealed class EndlessMode
{
    [Field] public bool repeatAfterEnd { get; set; }
    [Field] public int repeatLimit { get; set; } = 999;

    /// <summary>The wave, from 0, with which each repetition begins.</summary>
    [Field] public int repeatFromWave { get; set; } = 2;
    [Field] public int spawnIncrease { get; set; } = 3;
    [Field] public string waveMessagePrefix { get; set; } = "WAVE ";

    /// <summary>Repetitions that have begun.</summary>
    public int repeatCount { get; set; }
}

/// <summary>Where shots leave a weapon, and which.</summary>
public sealed class WeaponSlot
{
    [Field] public SceneObject muzzle { get; set; } = null!;
    [Field] public SceneObject shotObject { get; set; } = null!;
}

/// <summary>A message that a pick-up sends some time after it was taken.</summary>
public sealed class ItemFunction
{
    [Field] public string functionName { get; set; } = "AddScore";

    /// <summary>A number, as a text: it becomes whatever the operation takes.</summary>
    [Field] public string functionParameter { get; set; } = "100";
    [Field] public string functionTargetTag { get; set; } = Tags.GameController;
    [Field] public float functionDelay { get; set; }
}

/// <summary>A pick-up that an enemy may leave, with its weight among all.</summary>
public sealed class ItemDrop
{
    [Field] public SceneObject item { get; set; } = null!;
    [Field] public int dropRate { get; set; } = 1;
}

/// <summary>One of the volumes between which a button switches.</summary>
public sealed class SoundState
{
    /// <summary>Part of the volume that the player has chosen for all music.</summary>
    [Field] public float soundVolume { get; set; } = 1;
    [Field] public string soundSprite { get; set; } = "";
}

/// <summary>A place for a pick-up; its child "Base" shows which one it holds.</summary>
public sealed class InventorySlot
{
    [Field] public SceneObject slotObject { get; set; } = null!;
    [Field] public SceneObject? currentItem { get; set; }
}

/// <summary>What fits a window of one shape.</summary>
public sealed class CustomAspects
{
    /// <summary>Width and height, such as 16 and 9.</summary>
    [Field] public Vector2 aspect { get; set; } = new(16, 9);
    [Field] public float cameraSize { get; set; } = 5;
    [Field] public Vector2 backgroundScale { get; set; } = new(3.5f, 2);
    [Field] public float topUIOffsetY { get; set; }
    [Field] public float bottomUIOffsetY { get; set; }
}
