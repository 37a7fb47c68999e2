using System.Numerics;

namespace Nuvra.Activities.Stacking;

/// <summary>A crane that is one: it brings the storeys. A kitten that is larger than the city looks after each of them.</summary>
public class StackingCrane : Component
{
    /// <summary>Its feet above the middle of what it carries.</summary>
    private const float FEET = 1.55f;

    /// <summary>How much of the way to the next storey is left after a second.</summary>
    private const float LEFT_AFTER_A_SECOND = 1e-5f;

    private const float KITTEN_TURN = 7;

    [Bind] private Onlooker m_bird = null!;
    [Bind("/Place/Kitten")] private SceneObject m_kitten = null!;
    private SceneObject? m_load;
    private Vector3 m_behind;

    public void Carry(SceneObject load)
    {
        m_load = load;
        m_behind = Object.Position - Above(load);
        m_bird.SetMood("Carrying");
    }

    public void Release()
    {
        m_load = null;
        m_bird.SetMood("Looking");
    }

    public void Cheer() => m_bird.React("Cheering");

    public void Worry() => m_bird.SetMood("Worried");

    protected override void OnFrameStep()
    {
        if (!m_load.Exists())
            return;
        m_behind *= MathF.Pow(LEFT_AFTER_A_SECOND, App.Clock.Delta);
        Object.Position = Above(m_load) + m_behind;
        // The city is seen from the other side.
        m_kitten.LocalRotation = Poses.Euler(0, -Object.Position.X * KITTEN_TURN, 0);
    }

    private static Vector3 Above(SceneObject load) => load.Position + new Vector3(0, FEET, 0);
}
