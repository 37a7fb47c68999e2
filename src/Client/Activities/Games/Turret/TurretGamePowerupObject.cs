using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>A present that floats down. Whoever hits it has it.</summary>
public class TurretGamePowerupObject : Component
{
    private const float PULL = 10;

    [Bind(".")] private Body m_rigidBody = null!;
    private TurretGame m_game = null!;

    [Field] public TurretConfig.PowerupType powerupType { get; set; }

    public Action<TurretGamePowerupObject>? OnPowerupObjectShot { get; set; }
    public Action<TurretGamePowerupObject>? OnPowerupDeath { get; set; }

    public void Init(TurretGame game)
    {
        m_game = game;
        var settings = game.Config.Settings;
        Object.LocalPosition = new Vector3(
            Stage.Random.Range(settings.minimumPowerupSpawnXPos, settings.maximumPowerupSpawnXPos), Stage.Random.Range(settings.minimumPowerupSpawnHeight, settings.maximumPowerupSpawnHeight), 0);
        Object.Active = true;
        m_rigidBody.Push(new Vector3(-PULL * Object.LocalPosition.X, 0, 0));
    }

    public void Freeze() => m_rigidBody.Enabled = false;

    protected override void OnCreated() => Object.Require<Collider>().Hit += OnHit;

    protected override void OnFrameStep()
    {
        if (m_game.Config.Settings.IsOutside(Object.LocalPosition))
            OnPowerupDeath?.Invoke(this);
    }

    private void OnHit(Impact impact)
    {
        if (!Object.Destroyed && impact.Other.Object.Name.Contains("bullet", StringComparison.OrdinalIgnoreCase))
            OnPowerupObjectShot?.Invoke(this);
    }
}
