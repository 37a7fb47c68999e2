using System.Text.RegularExpressions;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>
/// The folder of one player on this machine, taken for as long as the game runs. The log goes there and to standard
/// output, a line each: "WARNING [ClassName] text".
/// </summary>
internal sealed partial class Profile : IDisposable
{
    private readonly Lock m_lock = new();
    private readonly IDisposable m_folderLock;
    private readonly StreamWriter m_log;
    private readonly Terminal m_terminal = new(Console.Out);

    /// <exception cref="IOException">Another game has the profile, or the folder cannot be written.</exception>
    public Profile(string folder)
    {
        m_folderLock = FolderLock.Acquire(folder);
        // Without a buffer: what cannot be written is gone, and does not wait for the next line.
        m_log = new StreamWriter(new FileStream(Path.Combine(folder, "client.log"), FileMode.Create, FileAccess.Write, FileShare.ReadWrite, bufferSize: 0)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        m_terminal.Write(Sanitize(line));
        Note(line);
    }

    /// <summary>For the folder only.</summary>
    public void Note(string line)
    {
        lock (m_lock)
            try
            {
                m_log.WriteLine(Sanitize(line));
            }
            catch (IOException)
            {
                // A full disk costs lines of the log, not the game.
            }
    }

    public void Dispose()
    {
        m_terminal.Dispose();
        m_log.Dispose();
        m_folderLock.Dispose();
    }

    /// <summary>Some words in a line come from other players and worlds: they steer no terminal, and begin no line.</summary>
    private static string Sanitize(string line) => Steering().Replace(line.ReplaceLineEndings("\n"), "?").Replace("\n", $"{Environment.NewLine}  ");

    [GeneratedRegex(@"[\p{Cc}\p{Cf}-[\n\t]]")]
    private static partial Regex Steering();
}
