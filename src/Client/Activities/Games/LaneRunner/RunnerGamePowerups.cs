namespace Nuvra.Activities.LaneRunner;

/// <summary>The one power-up that is at work, and what it changes.</summary>
public sealed class RunnerGamePowerups(RunnerParameters parameters, RunnerProgression progression)
{
    /// <summary>Seconds that most of them last.</summary>
    private const float DURATION = 10;

    private readonly Powerup[] m_lots =
    [
        .. Enumerable.Repeat(Powerup.Magnet, parameters.ProbabilityMagnet), .. Enumerable.Repeat(Powerup.Superman, parameters.ProbabilitySuperman),
        .. Enumerable.Repeat(Powerup.Shield, parameters.ProbabilityShield), .. Enumerable.Repeat(Powerup.ScoreBonus, parameters.ProbabilityX2),
        .. Enumerable.Repeat(Powerup.PremiumBanana, parameters.ProbabilityBananaPremium),
    ];
    private Powerup m_state;
    private float m_timer;
    private float m_superManStartDistance;

    /// <summary>A new one takes the place of the last.</summary>
    public Powerup State
    {
        get => m_state;
        set => (m_state, m_timer, m_superManStartDistance) = (value, 0, progression.Distance);
    }

    public float speedMultiplier => isSuperSpeed ? parameters.SupermanSpeedMultiplier : 1;
    public float scoreMultiplier => m_state == Powerup.ScoreBonus ? parameters.ScoreBonusMultiplier : 1;
    public float lifeRestoreMultiplier => m_state == Powerup.PremiumBanana ? parameters.BananaPremiumMultiplier : 1;
    public bool isInvulnerable => m_state is Powerup.Shield or Powerup.Superman;
    public bool isSuperSpeed => m_state == Powerup.Superman;

    /// <summary>What is left of it: 1 when it was just taken, 0 at its end.</summary>
    public float PowerupCountdown => m_state switch
    {
        Powerup.Normal => 0,
        Powerup.Superman => 1 - (progression.Distance - m_superManStartDistance) / parameters.PowerupSupermanDistance,
        _ => 1 - m_timer / DURATION,
    };

    /// <summary>A kind by chance, as often as designers want it; <see cref="Powerup.Normal"/> when they want none.</summary>
    public Powerup GetRandomPowerupType(RandomSource random) => m_lots.Length == 0 ? Powerup.Normal : m_lots[random.Range(0, m_lots.Length)];

    public void OnUpdate(float seconds)
    {
        m_timer += seconds;
        if (m_state != Powerup.Normal && PowerupCountdown <= 0)
            State = Powerup.Normal;
    }
}
