namespace Nuvra.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>The game's log. A line begins with the class it comes from: "[ZoneManager] …".</summary>
public sealed class Log
{
    /// <summary>Hears every line, on the thread that wrote it.</summary>
    public event Action<LogLevel, string>? Written;

    public void Info(string text) => Written?.Invoke(LogLevel.Info, text);

    public void Warning(string text) => Written?.Invoke(LogLevel.Warning, text);

    public void Error(string text) => Written?.Invoke(LogLevel.Error, text);
}
