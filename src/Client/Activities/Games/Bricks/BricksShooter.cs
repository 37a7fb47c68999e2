using System.Numerics;

namespace Nuvra.Activities.Bricks;

/// <summary>Confetti cannons on the drum.</summary>
public class BricksShooter : Component
{
    private const int LASERS = 20;

    [Bind("../../Instatiables/Laser")] private BricksLaser m_laser = null!;
    [Bind("../../Shots")] private SceneObject m_shots = null!;
    private Pool<BricksLaser> m_lasersPool = null!;

    public void Init()
    {
        m_lasersPool = new Pool<BricksLaser>(m_laser, m_shots);
        m_lasersPool.Fill(LASERS);
    }

    /// <param name="force">Units a second, as a push on a body.</param>
    public void Spawn(float force) => m_lasersPool.Take().Init(Object.Position, new Vector3(0, force * Clock.PhysicsStep, 0));

    public void Clear() => m_lasersPool.Clear();
}
