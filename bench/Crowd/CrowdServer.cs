using System.Diagnostics;
using Nuvra.Server;

namespace Nuvra.Bench;

/// <summary>The server's own program in a process and on cores of its own, with a folder that goes when it ends.</summary>
internal sealed class CrowdServer : IDisposable
{
    private readonly string m_folder;
    private readonly Process m_process;

    /// <param name="players">So many have played there before.</param>
    public CrowdServer(int players)
    {
        m_folder = Directory.CreateTempSubdirectory("nuvra-crowd-").FullName;
        if (players > 0)
            Fill(players);
        Cores.Take(Cores.OfServer);
        m_process = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Nuvra.Server.dll"), "--port", "0", "--data", m_folder]) { RedirectStandardOutput = true, RedirectStandardInput = true })!;
        Cores.Take(Cores.OfPlayers);
        // Also when somebody stops the measure.
        AppDomain.CurrentDomain.ProcessExit += End;
        string line;
        do
            line = m_process.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The server did not start");
        while (!line.Contains("http://", StringComparison.Ordinal));
        Address = line.Split('/')[^1];
        _ = m_process.StandardOutput.BaseStream.CopyToAsync(Console.OpenStandardError());
    }

    /// <summary>Host and port.</summary>
    public string Address { get; }

    public TimeSpan ProcessorTime
    {
        get
        {
            m_process.Refresh();
            return m_process.TotalProcessorTime;
        }
    }

    public long Megabytes
    {
        get
        {
            m_process.Refresh();
            return m_process.WorkingSet64 >> 20;
        }
    }

    public void Dispose()
    {
        AppDomain.CurrentDomain.ProcessExit -= End;
        End(null, EventArgs.Empty);
        m_process.Dispose();
    }

    private void End(object? sender, EventArgs e)
    {
        m_process.Kill();
        m_process.WaitForExit();
        Directory.Delete(m_folder, recursive: true);
    }

    /// <summary>All have one password, which is worked on once.</summary>
    private void Fill(int players)
    {
        using var world = new WorldServer(new ServerSettings { DataFolder = m_folder, WorldFolder = WorldFolders.World, PackageFolder = WorldFolders.Packages });
        var password = PasswordHash.Make(CrowdPlayer.FirstPassword, world.Settings.PasswordRounds);
        world.Database.RunInTransaction(() =>
        {
            foreach (var name in Enumerable.Range(0, players).Select(CrowdPlayer.NameOf))
                world.Accounts.Add(name, password, world.Avatars.Create(name, "Male", skinTone: 1, isRegistered: true), device: null);
        });
    }
}

/// <summary>Keeps server and players from taking each other's time, where the system can do that.</summary>
internal static class Cores
{
    private static readonly int s_ofServer = Math.Clamp(Environment.ProcessorCount / 2, 1, 4);

    public static nint OfServer => (1 << s_ofServer) - 1;

    public static nint OfPlayers => OfServer << s_ofServer;

    /// <summary>For whatever this thread starts from now on.</summary>
    public static void Take(nint cores)
    {
        if ((OperatingSystem.IsLinux() || OperatingSystem.IsWindows()) && Environment.ProcessorCount > 1)
            Process.GetCurrentProcess().ProcessorAffinity = cores;
    }
}
