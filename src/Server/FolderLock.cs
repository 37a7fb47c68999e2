namespace Nuvra.Server;

/// <summary>Of two programs in one folder, each would undo what the other keeps.</summary>
public static class FolderLock
{
    /// <summary>A program that was just closed may need a moment to put its things away.</summary>
    private const int Waits = 40;
    private static readonly TimeSpan s_wait = TimeSpan.FromSeconds(0.1);

    /// <summary>How the system calls a file that another program has.</summary>
    private static readonly int s_inUse = OperatingSystem.IsWindows() ? 32 : OperatingSystem.IsMacOS() ? 35 : 11;

    /// <summary>Whether a folder could not be locked because another program has it, and not because nobody may write there.</summary>
    public static bool IsInUse(Exception fault) => fault is IOException && (fault.HResult & 0xFFFF) == s_inUse;

    /// <summary>Lasts until the result is disposed of; fails with an <see cref="IOException"/> while another program has it.</summary>
    public static IDisposable Acquire(string folder)
    {
        Directory.CreateDirectory(folder);
        // A file of its own, since only one that nobody else may even read is locked on every system.
        var file = Path.Combine(folder, "taken");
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
}
