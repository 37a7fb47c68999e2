namespace Nuvra.Program;

/// <summary>
/// The folder of one player on this machine, taken for as long as the game runs. The log goes there and to standard
/// output, a line each: "WARNING [ClassName] text".
/// </summary>
internal sealed class Profile : IDisposable
{
    /// <summary>A game that was just closed may need a moment to put its things away.</summary>
    private const int Waits = 40;
    private static readonly TimeSpan s_wait = TimeSpan.FromSeconds(0.1);

    private readonly Lock m_lock = new();
    private readonly FileStream m_taken;
    private readonly StreamWriter m_log;

    /// <exception cref="IOException">Another game has the profile, or the folder cannot be written.</exception>
    public Profile(string folder)
    {
        Directory.CreateDirectory(folder);
        m_taken = Take(Path.Combine(folder, "taken"));
        // Without a buffer: what cannot be written is gone, and does not wait for the next line.
        m_log = new StreamWriter(new FileStream(Path.Combine(folder, "client.log"), FileMode.Create, FileAccess.Write, FileShare.ReadWrite, bufferSize: 0)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        lock (m_lock)
        {
            TryWrite(Console.Out, line);
            TryWrite(m_log, line);
        }
    }

    /// <summary>A full disk costs lines of the log, not the game.</summary>
    private static void TryWrite(TextWriter writer, string line)
    {
        try
        {
            writer.WriteLine(line);
        }
        catch (IOException)
        {
        }
    }

    /// <summary>Takes a file of its own, since only one that nobody else may even read is locked on every system.</summary>
    private static FileStream Take(string file)
    {
        for (var waits = Waits; ; waits--)
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException) when (waits > 0)
            {
                Thread.Sleep(s_wait);
            }
    }

    public void Dispose()
    {
        m_log.Dispose();
        m_taken.Dispose();
    }
}
