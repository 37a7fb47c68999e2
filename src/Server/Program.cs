using System.Runtime.InteropServices;
using Nuvra.Server;

if (args is ["--help"])
{
    Console.WriteLine($"Options:\n{WorldOptions.WorldUsage}");
    return 0;
}

var options = new WorldOptions();
try
{
    options.Take(args);
}
catch (FormatException fault)
{
    Console.Error.WriteLine($"{fault.Message}\nOptions:\n{WorldOptions.WorldUsage}");
    return 2;
}

try
{
    // Where the game has its world too. One that began in the profile's folder itself stays there.
    var folder = File.Exists(Path.Combine(options.Data, "world.db")) ? options.Data : Path.Combine(options.Data, "server");
    using var host = WorldHost.Start(folder, WorldFolders.World, WorldFolders.Packages, options.Port, Console.WriteLine, options.Open);
    Console.WriteLine($"INFO [WorldHost] The world is at http://{host.Address}");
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

// Whoever looks after the world types what everybody is to know.
static void Listen(WorldHost host)
{
    const string command = "notice ";
    while (Console.ReadLine() is { } line)
        if (line.StartsWith(command, StringComparison.Ordinal) && line.IndexOf('|') is > 0 and var bar)
            host.Announce(line[command.Length..bar].Trim(), line[(bar + 1)..].Trim());
        else if (line.Length > 0)
            Console.WriteLine("To tell everybody something: notice Title|Text");
}
