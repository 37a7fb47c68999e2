namespace Nuvra.Program;

/// <summary>
/// The folder of one player on this machine, taken for as long as the game runs. The log goes there and to standard
/// output, a line each: "WARNING [ClassName] text".
/// </summary>
internal sealed class Profile : IDisposable
{
    private readonly Lock m_lock = new();
    private readonly FileStream m_taken;
    private readonly StreamWriter m_log;

    /// <exception cref="IOException">Another game has the profile, or the folder cannot be written.</exception>
    public Profile(string folder)
    {
        Directory.CreateDirectory(folder);
        // Its own file, since only one that nobody else may even read is locked on every system.
        m_taken = new FileStream(Path.Combine(folder, "taken"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        m_log = new StreamWriter(new FileStream(Path.Combine(folder, "client.log"), FileMode.Create, FileAccess.Write, FileShare.ReadWrite)) { AutoFlush = true };
    }

    public void Write(string line)
    {
        lock (m_lock)
        {
            Console.WriteLine(line);
            m_log.WriteLine(line);
        }
    }

    public void Dispose()
    {
        m_log.Dispose();
        m_taken.Dispose();
    }
}
