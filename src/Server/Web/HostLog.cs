using Microsoft.Extensions.Logging;

namespace Nuvra.Server;

/// <summary>Tells in the world's log what the web server can't get over, as when it no longer takes sockets. All else that it would say is what clients do.</summary>
internal sealed class HostLog(Action<string> log) : ILoggerProvider, ILogger
{
    public ILogger CreateLogger(string categoryName) => this;

    public IDisposable? BeginScope<TState>(TState state)
        where TState : notnull => null;

    public bool IsEnabled(LogLevel logLevel) => logLevel == LogLevel.Critical;

    public void Log<TState>(LogLevel logLevel, EventId eventId, TState state, Exception? exception, Func<TState, Exception?, string> formatter)
    {
        if (IsEnabled(logLevel))
            log($"ERROR [WorldHost] {formatter(state, exception)} {exception}");
    }

    public void Dispose()
    {
    }
}
