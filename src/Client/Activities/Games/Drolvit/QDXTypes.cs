namespace DrolvitGame.Types;

public sealed class Level
{
    /// <summary>It ends with so many points.</summary>
    [Field] public int scoreToNextLevel { get; set; } = 200;

    /// <summary>Enemies come until there have been so many since the beginning.</summary>
    [Field] public int enemyLimit { get; set; } = 1;
}

/// <summary>Something that appears in the arena, with its weight.</summary>
public sealed class Spawn
{
    [Field] public SceneObject spawnObject { get; set; } = null!;
    [Field] public int spawnChance { get; set; } = 1;
}

/// <summary>What a pick-up or an enemy does to whoever touches it, or to the game.</summary>
public sealed class TouchFunction : ArcadeTouch
{
    [Field] public override string functionName { get; set; } = "ChangeScore";
    [Field] public override string targetTag { get; set; } = Tags.GameController;

    /// <summary>Whatever the tag says.</summary>
    protected override SceneObject? FindTarget(SceneObject own) => own.Stage.Lookup.ByTag(Tags.GameController);
}

/// <summary>A message at its beginning, and one at its end.</summary>
public sealed class Powerup : ArcadePowerup
{
    [Field] public string startFunction { get; set; } = "SetScoreMultiplier";
    [Field] public string startParamater { get; set; } = "2";
    [Field] public string endFunction { get; set; } = "SetScoreMultiplier";
    [Field] public string endParamater { get; set; } = "1";

    internal override void Begin(SceneObject controller) => Send(controller, startFunction, startParamater);

    internal override void End(SceneObject controller) => Send(controller, endFunction, endParamater);
}
