namespace Nuvra.Engine;

/// <summary>A component that moves things along with game time, after all frame steps.</summary>
internal interface IMoving
{
    void Move(float seconds);
}

/// <summary>Moves clips, tweens and particles on.</summary>
internal sealed class MotionSystem
{
    private readonly Stage m_stage;

    internal MotionSystem(Stage stage) => m_stage = stage;

    internal void Step()
    {
        var moving = m_stage.Lookup.All<IMoving>();
        // By number: what a clip's event changes must not end the round.
        for (var i = 0; i < moving.Count; i++)
        {
            var component = (Component)moving[i];
            if (!component.Running)
                continue;
            try
            {
                moving[i].Move(m_stage.Clock.Delta);
            }
            catch (Exception fault)
            {
                m_stage.Log.Error($"[{component.GetType().Name}] {component.Object.Path}: {fault}");
            }
        }
    }
}
