namespace Nuvra.Activities.Flight;

/// <summary>Settings of the goat in the tram.</summary>
public sealed class SlingConfig : FlightConfig
{
    public SlingConfig()
    {
        backgroundInterval = 8.95f;
        collisionFX = "Death";
        bounceFX = "Hit";
    }

    /// <summary>Push for each unit that the goat was pulled away from its strap.</summary>
    public float releaseForceMultiplier { get; set; } = 1000;

    /// <summary>Units a second at which it gets off its own strap.</summary>
    public float breakVelocity { get; set; } = 11;

    /// <summary>Units below the highest point that end the run.</summary>
    public float deathDistance { get; set; } = 5;

    /// <summary>Pixels, in a window 720 high, that the pointer goes over the edge for each unit of the camera.</summary>
    public float pullFactor { get; set; } = 50;

    public float obstacleStartingPoint { get; set; } = 1.3f;
    public float obstacleInterval { get; set; } = 10;

    /// <summary>Seconds for which a strap flickers before it lets go, and for which it is gone then.</summary>
    public float timeOfBlinking { get; set; } = 3;
    public float timeToRestore { get; set; } = 1;
    public float blinkSpeed { get; set; } = 0.3f;

    /// <summary>Seconds before it flickers, and how many fewer for each unit of height.</summary>
    public float startingTimeToBlink { get; set; } = 3;
    public float timeToBlinkInterval { get; set; } = 0.01f;

    public string soundBounce { get; set; } = "";
    public string soundCoin { get; set; } = "";
    public string soundGameStart { get; set; } = "";
    public string soundGameOver { get; set; } = "";
    public string soundRelease { get; set; } = "";
}
