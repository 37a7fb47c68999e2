namespace Nuvra.Engine;

/// <summary>
/// A connection to a server over which texts and bytes go both ways. All events come on the game's thread. After
/// <see cref="Closed"/> nothing more is told.
/// </summary>
public interface ISocket
{
    bool IsOpen { get; }

    event Action? Opened;

    /// <summary>Code and reason, whoever closed it. A connection that broke has the code 0.</summary>
    event Action<int, string>? Closed;

    event Action<string>? TextReceived;
    event Action<byte[]>? BytesReceived;

    void Open();
    void Send(string text);
    void Send(byte[] bytes);
    void Close(int code, string reason);
}

/// <summary>Makes connections: real ones, or in a test links to a server in the same process.</summary>
public interface ISocketFactory
{
    /// <param name="address">"ws://host:port/path"; the path goes out exactly as it stands here.</param>
    /// <param name="headers">Further headers of the first request.</param>
    ISocket Create(string address, IReadOnlyDictionary<string, string> headers);
}

/// <summary>Timers that tick on threads of their own.</summary>
public interface ITimers
{
    /// <summary>Calls back after an interval, once or again and again, until it is disposed of.</summary>
    IDisposable Start(TimeSpan interval, bool repeat, Action tick);
}
