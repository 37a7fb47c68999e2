using System.Runtime.InteropServices;
using System.Text;
using Nuvra.Server;

if (args is ["--help"])
{
    Console.WriteLine($"Options:\n{WorldOptions.WorldUsage}");
    return 0;
}

var options = new WorldOptions();
try
{
    options.Parse(args);
}
catch (FormatException fault)
{
    Console.Error.WriteLine($"{fault.Message}\nOptions:\n{WorldOptions.WorldUsage}");
    return 2;
}

// Many a Windows terminal neither shows nor takes Hebrew names by itself.
if (OperatingSystem.IsWindows())
{
    Console.OutputEncoding = Encoding.UTF8;
    if (!Console.IsInputRedirected)
        Console.InputEncoding = Encoding.Unicode;
}

using var terminal = new Terminal(Console.Out);
try
{
    // Where the game has its world too. One that began in the profile's folder itself stays there.
    var folder = File.Exists(Path.Combine(options.Data, "world.db")) ? options.Data : Path.Combine(options.Data, "server");
    using var host = WorldHost.Start(folder, WorldFolders.World, WorldFolders.Packages, options.Port, terminal.Write, options.Open);
    terminal.Write($"INFO [WorldHost] The world is at http://{host.Address}");
    using var end = new ManualResetEventSlim();
    void End(PosixSignalContext signal)
    {
        signal.Cancel = true;
        end.Set();
    }
    using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
    using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
    _ = Task.Run(() => Listen(host));
    end.Wait();
    return 0;
}
catch (Exception fault) when (fault is IOException or InvalidDataException)
{
    // The port is taken, or a file of the world is not what it should be.
    Console.Error.WriteLine($"ERROR [WorldHost] {fault.Message}");
    return 1;
}

// Whoever looks after the world types there, or writes into a pipe. That one may end behind each command, and go on with the next.
void Listen(WorldHost host)
{
    // Whoever reads there from the background of a terminal is halted by the system, and the world with it.
    [DllImport("libc", EntryPoint = "getpgrp")]
    static extern int FindGroup();
    [DllImport("libc", EntryPoint = "tcgetpgrp")]
    static extern int FindGroupInFront(int terminal);
    static bool MayRead() => OperatingSystem.IsWindows() || FindGroupInFront(0) is var front && (front < 0 || front == FindGroup());

    while (true)
        try
        {
            while (MayRead() && Console.ReadLine() is { } line)
                if (line.Length > 0)
                    host.Change(world => terminal.Write(new ConsoleCommands(world).Execute(line)));
        }
        catch (IOException)
        {
            // Some pipes say so when nothing is in them yet.
        }
        finally
        {
            Thread.Sleep(500);
        }
}
