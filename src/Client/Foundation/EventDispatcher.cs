namespace Nuvra.Client.Foundation;

/// <summary>
/// One channel of named events for the whole client. Every listener hears every name and compares it with its own.
/// </summary>
public static class EventDispatcher
{
    public delegate void Event(string eventName);

    public static event Event? OnEvent;

    public static void Dispatch(string eventName) => OnEvent?.Invoke(eventName);
}
