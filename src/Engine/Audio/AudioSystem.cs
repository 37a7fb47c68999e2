namespace Nuvra.Engine;

/// <summary>All sounds that play, as plain state; the window's side makes them heard.</summary>
public sealed class AudioSystem
{
    internal AudioSystem(Stage stage) => _ = stage;

    internal void Step() { }
}
