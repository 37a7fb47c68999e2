namespace Nuvra.Engine;

/// <summary>Lays widgets out, gives them the player's input, and draws them.</summary>
public sealed class InterfaceSystem
{
    internal InterfaceSystem(Stage stage) => _ = stage;

    /// <summary>Everything flat that a camera sees, in the order of drawing.</summary>
    public void Draw(Camera camera, DrawList list) { }

    internal void HandleInput() { }

    internal void Layout() { }
}
