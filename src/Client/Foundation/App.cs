namespace Nuvra.Client.Foundation;

/// <summary>
/// The running game that every class of the client reaches without being handed it. Whoever starts the client sets it
/// first of all.
/// </summary>
public static class App
{
    public static Stage stage { get; private set; } = null!;

    public static Log Log => stage.Log;

    public static Clock Clock => stage.Clock;

    public static void Start(Stage running) => stage = running;
}
