namespace Nuvra.Activities.Gacha;

/// <summary>How the machine moves, and what it asks for. Speeds are per frame, in the space in which the picture is 2 high.</summary>
public sealed class GachaConfig
{
    /// <summary>From one prize to the next, in the reel's units.</summary>
    public int ItemVisualWidth { get; set; } = 500;

    /// <summary>Coins for a spin.</summary>
    public int GachaCost { get; set; } = 100;

    /// <summary>Each spin draws its full speed between these two.</summary>
    public float MaximumScrollSpeed { get; set; } = 0.2f;
    public float MinimumScrollSpeed { get; set; } = 0.09f;

    public float AccellerationDuration { get; set; } = 0.5f;
    public float FullSpeedScrollDuration { get; set; } = 4;
    public float DeccellerationDuration { get; set; } = 3;
    public float SpeedWhenCenteringOnItem { get; set; } = 0.01f;
    public float MinimumTimeBetweenRoboFaceUpdates { get; set; } = 0.5f;
    public float MaximumTimeBetweenRoboFaceUpdates { get; set; } = 3;

    /// <summary>Of 100 throws, so many leave the mouth as it is: a larger number makes changes rarer.</summary>
    public float PercentChanceOfMouthChange { get; set; } = 50;

    /// <summary>The same for the eyes.</summary>
    public float PercentChanceOfEyesChange { get; set; } = 50;

    /// <summary>Degrees in each frame in which the reel moves.</summary>
    public float DialRotationSpeed { get; set; } = -2;
}

public sealed class GachaSounds
{
    public string GachaButton { get; set; } = "gacha-button";

    /// <summary>When one leaves.</summary>
    public string ClaimButton { get; set; } = "gacha-claim";

    /// <summary>Ends with the reel.</summary>
    public string GachaSequence { get; set; } = "gacha-seq";
}
