using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>Something from the market that comes down again.</summary>
public class TurretGameProjectile : Component
{
    /// <summary>What starts beside the middle is drawn to it, for each unit.</summary>
    private const float INITIAL_PUSH_FORCE = 100;

    [Bind(".")] private Body m_rigidBody = null!;
    private TurretGame m_game = null!;
    private TurretConfig.ProjectileTypeData m_data = null!;

    public Action<TurretGameProjectile>? OnProjectileDeath { get; set; }
    public int scorePerClear => m_data.scorePerClear;

    public void Init(TurretGame game, TurretConfig.ProjectileTypeData data, TurretConfig.TurretGameWave wave)
    {
        (m_game, m_data) = (game, data);
        var random = Stage.Random;
        var settings = game.Config.Settings;
        var place = new Vector3(random.Range(data.minSpawnX, data.maxSpawnX), random.Range(settings.minimumSpawnHeight, settings.maximumSpawnHeight), 0);
        var size = random.Range(data.minScale, data.maxScale) * wave.waveProjectileSizeMultiplier;
        Object.SetLocal(place, Quaternion.Identity, new Vector3(size));
        m_rigidBody.Mass = size + data.mass;
        m_rigidBody.Drag = random.Range(data.minDrag, data.maxDrag);
        m_rigidBody.GravityScale = random.Range(data.minGravity, data.maxGravity);
        var push = new Vector2(random.Range(data.LeastPush.X, data.MostPush.X), random.Range(data.LeastPush.Y, data.MostPush.Y)) + wave.Speed;
        Object.Active = true;
        m_rigidBody.Push(new Vector3(push.X - INITIAL_PUSH_FORCE * place.X, push.Y, 0));
        m_rigidBody.Spin = new Vector3(0, 0, random.Range(-50f, 50f));
    }

    public void Freeze() => m_rigidBody.Enabled = false;

    protected override void OnCreated() => Object.Require<Collider>().Hit += OnHit;

    protected override void OnFrameStep()
    {
        if (!m_game.Config.Settings.IsOutside(Object.LocalPosition))
            return;
        if (Object.LocalPosition.Y < 0)
            m_game.ShowEffect("Plop", Object.Position);
        OnProjectileDeath?.Invoke(this);
    }

    private void OnHit(Impact impact)
    {
        if (impact.Other.Object.GetAbove<TurretBullet>() == null)
            return;
        ActivityBase.PlaySound(m_game.Config.AudioIds.ObjectHit, Stage.Random.Range(0.85f, 1.2f));
        m_game.ShowEffect("Puff", impact.Point);
    }
}
