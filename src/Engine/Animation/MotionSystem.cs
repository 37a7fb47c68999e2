namespace Nuvra.Engine;

/// <summary>Moves clips, tweens and particles on.</summary>
internal sealed class MotionSystem
{
    internal MotionSystem(Stage stage) => _ = stage;

    internal void Step() { }
}
