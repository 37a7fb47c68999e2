using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Bouncer;

public sealed class BouncerNumbers
{
    public Vector3 Gravity { get; set; } = new(0, -9.86f, 0);

    // Units a second that a kick adds.
    public float FirstKickForce { get; set; } = 5;
    public Vector2 RandomXKickForceMinMax { get; set; }
    public Vector2 RandomYKickForceMinMax { get; set; } = new(5, 6);

    /// <summary>Sideways, for each unit between the ball's middle and the finger.</summary>
    public float DistanceFromBallCenterToForce { get; set; } = 2;
    public float WallBounceForce { get; set; } = 0.03f;
    public Vector2 RandomTorqueMinMax { get; set; } = new(0, 3);

    // Points for a bounce while a power-up lasts.
    public int FlipperHitScore { get; set; } = 1;
    public int PowerupBallKickScore { get; set; } = 1;

    public float BiggerBallScale { get; set; } = 1.5f;
    public float FlippersHeight { get; set; } = -0.4f;

    /// <summary>How far outside its wall each flipper is fixed.</summary>
    public float FlippersHorizontalOffset { get; set; } = 0.6f;

    // Seconds of a flap, and of the way back.
    public float FlippersUpSpeed { get; set; } = 0.1f;
    public float FlippersDownSpeed { get; set; } = 0.5f;

    /// <summary>Units of the field for each pixel of the picture.</summary>
    public float PowerupInGameIconScale { get; set; } = 0.0015f;

    /// <summary>In each frame, once one is due.</summary>
    public float GeneralPowerupProbability { get; set; } = 0.1f;
    public int PointsIntervalToRandomizePowerup { get; set; } = 4;
}

public sealed class BouncerSounds
{
    public string Start { get; set; } = "viz-bouncer-whistle-start";
    public string Kick { get; set; } = "viz-bouncer-kick";
    public string Fall { get; set; } = "viz-bouncer-ball-fall";
    public string Failure { get; set; } = "viz-bouncer-feedback-fail";
    public string Music { get; set; } = "viz-bouncer-music";
    public string Ten { get; set; } = "viz-bouncer-ten";
    public string Record { get; set; } = "viz-bouncer-record";
    public string Powerup { get; set; } = "viz-bouncer-powerup";
}

/// <summary>Seconds for which a power-up is offered, and for which it lasts.</summary>
public sealed class BouncerPowerupTime
{
    public BouncerPowerup.PowerupType Name { get; set; } = BouncerPowerup.PowerupType.BigBall;
    public float IconTime { get; set; } = 4;
    public float TimeToLive { get; set; } = 10;

    /// <summary>Not used: all kinds come equally often.</summary>
    public float Probability { get; set; } = 0.1f;
}

public sealed class BouncerSettings
{
    public BouncerSettings(XElement root)
    {
        Numbers = ActivityConfig.Read<BouncerNumbers>(root.Element("Settings"));
        Sounds = ActivityConfig.Read<BouncerSounds>(root.Element("Sounds"));
        PowerupTimes = (root.Element("PowerupTimes")?.Elements("PowerupTime") ?? []).Select(ActivityConfig.Read<BouncerPowerupTime>).ToDictionary(static time => time.Name);
        foreach (var type in Enum.GetValues<BouncerPowerup.PowerupType>())
            if (!PowerupTimes.ContainsKey(type))
                throw new FormatException($"<PowerupTimes> has no {type}");
    }

    public BouncerNumbers Numbers { get; }
    public BouncerSounds Sounds { get; }
    public IReadOnlyDictionary<BouncerPowerup.PowerupType, BouncerPowerupTime> PowerupTimes { get; }
}
