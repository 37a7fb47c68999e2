namespace Nuvra.Activities.Flight;

/// <summary>On what can be collected.</summary>
public class SiderunnerCollectible : Component
{
    public enum Type
    {
        Coin = 0,
        BigCoin = 1,
        DoubleCoins = 2,
        Magnet = 3,
    }

    [Field] public Type type { get; set; }

    public void Kill() => Object.Destroy();
}

/// <summary>On what ends the flight.</summary>
public class SiderunnerObstacle : Component;

/// <summary>On each piece of the background.</summary>
public class SiderunnerBackground : Component;

public class SiderunnerEffects : FlightEffects;
