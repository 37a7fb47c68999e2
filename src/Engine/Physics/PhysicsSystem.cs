namespace Nuvra.Engine;

/// <summary>Tells who touches whom, and answers rays.</summary>
public sealed class PhysicsSystem
{
    internal PhysicsSystem(Stage stage) => _ = stage;

    internal void Step() { }
}
