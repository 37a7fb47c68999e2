namespace Nuvra.Activities.Flight;

/// <summary>On what can be collected.</summary>
public class SlingCollectible : Component;

/// <summary>On what the goat should not fly into.</summary>
public class SlingObstacle : Component
{
    /// <summary>It ends the run.</summary>
    [Field] public bool deadly { get; set; }
}

/// <summary>On each piece of the background.</summary>
public class SlingBackground : Component;

public class SlingEffects : FlightEffects;
