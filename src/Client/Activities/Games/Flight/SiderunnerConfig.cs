namespace Nuvra.Activities.Flight;

/// <summary>Settings of the moth's flight.</summary>
public sealed class SiderunnerConfig : FlightConfig
{
    public SiderunnerConfig()
    {
        backgroundInterval = 80;
        collisionFX = "Collision";
        bounceFX = "Bounce";
    }

    public float accelerationY { get; set; } = 19.62f;

    /// <summary>Units a second, upwards and downwards.</summary>
    public float floatCap { get; set; } = 7;
    public float fallCap { get; set; } = 7;

    /// <summary>Pushes to the right: in each physics step, and once at the start.</summary>
    public float accelerationX { get; set; } = 0.2f;
    public float startingSpeed { get; set; } = 350;

    public int scorePerBigCoin { get; set; } = 10;

    /// <summary>The number of the last background of the first pair.</summary>
    public int lastbg1 { get; set; } = 10;
    public string bg1name { get; set; } = "chunk-01";
    public string bg2name { get; set; } = "chunk-03";
    public string bg3name { get; set; } = "chunk-02";
    public string bg4name { get; set; } = "chunk-04";

    /// <summary>How many chunks of one kind follow each other.</summary>
    public int minObstacles { get; set; } = 2;
    public int maxObstacles { get; set; } = 5;
    public int minCollectibles { get; set; } = 1;
    public int maxCollectibles { get; set; } = 2;

    /// <summary>Units between two chunks, and by how much that grows with each.</summary>
    public float obstacleInterval { get; set; } = 15;
    public float obstacleIntervalAcceleration { get; set; } = 0.5f;

    public float magnetTime { get; set; } = 10;
    public float magnetRange { get; set; } = 20;
    public float magnetForce { get; set; } = 0.8f;
    public float doubleCoinsTime { get; set; } = 10;
    public float specialChance { get; set; } = 0.1f;

    public string collect1FX { get; set; } = "Collect1";
    public string collect2FX { get; set; } = "Collect2";
    public string collectBigFX { get; set; } = "CollectBig";
    public string musicPowerupTrack { get; set; } = "";
    public string soundRise { get; set; } = "";
    public string soundCar { get; set; } = "";
    public string soundOctopus { get; set; } = "";
    public string soundUfo { get; set; } = "";
    public string soundOrb { get; set; } = "";
    public string soundDeath { get; set; } = "";
    public string soundHit { get; set; } = "";
    public string soundPowerup { get; set; } = "";
}
