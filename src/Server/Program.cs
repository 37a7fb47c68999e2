using System.Runtime.InteropServices;
using Nuvra.Server;

var port = 0;
var data = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), "Nuvra", "server");
for (var i = 0; i < args.Length; i += 2)
    switch (args[i])
    {
        case "--port" when i + 1 < args.Length && int.TryParse(args[i + 1], out port) && port is >= 0 and <= 65535:
            break;
        case "--data" when i + 1 < args.Length:
            data = args[i + 1];
            break;
        default:
            Console.Error.WriteLine("usage: --port PORT --data DIR");
            return 1;
    }

try
{
    using var host = WorldHost.Start(data, WorldFolders.World, WorldFolders.Packages, port, Console.WriteLine);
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
