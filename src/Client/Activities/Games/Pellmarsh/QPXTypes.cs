namespace Pellmarsh.Types;

/// <summary>One kind of lane.</summary>
public sealed class Lane
{
    [Field] public SceneObject laneObject { get; set; } = null!;

    /// <summary>Its weight among all.</summary>
    [Field] public int laneChance { get; set; } = 1;

    /// <summary>The next lane begins so much further on.</summary>
    [Field] public float laneWidth { get; set; } = 1;

    /// <summary>How likely something lies on it, from 0 to 1.</summary>
    [Field] public float itemChance { get; set; } = 1;
}

/// <summary>Something that lies on a lane, with its weight.</summary>
public sealed class ObjectDrop
{
    [Field] public SceneObject droppedObject { get; set; } = null!;
    [Field] public int dropChance { get; set; } = 1;
}

/// <summary>Two messages at its beginning, two at its end.</summary>
public sealed class Powerup : ArcadePowerup
{
    [Field] public string startFunctionA { get; set; } = "SetScoreMultiplier";
    [Field] public string startParamaterA { get; set; } = "2";
    [Field] public string startFunctionB { get; set; } = "SetScoreMultiplier";
    [Field] public string startParamaterB { get; set; } = "2";
    [Field] public string endFunctionA { get; set; } = "SetScoreMultiplier";
    [Field] public string endParamaterA { get; set; } = "1";
    [Field] public string endFunctionB { get; set; } = "SetScoreMultiplier";
    [Field] public string endParamaterB { get; set; } = "1";

    internal override void Begin(SceneObject controller)
    {
        Send(controller, startFunctionA, startParamaterA);
        Send(controller, startFunctionB, startParamaterB);
    }

    internal override void End(SceneObject controller)
    {
        Send(controller, endFunctionA, endParamaterA);
        Send(controller, endFunctionB, endParamaterB);
    }
}

/// <summary>One thing that a <see cref="QPXBlock"/> does to whoever touches it.</summary>
public sealed class TouchFunction : ArcadeTouch
{
    [Field] public override string functionName { get; set; } = "CancelMove";
    [Field] public override string targetTag { get; set; } = Tags.Player;
}
