using System.Reflection;
using Nuvra.Server;

var port = 0;
var data = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "nuvra", "server");
for (var i = 0; i + 1 < args.Length; i += 2)
    switch (args[i])
    {
        case "--port" when int.TryParse(args[i + 1], out port):
            break;
        case "--data":
            data = args[i + 1];
            break;
        default:
            Console.Error.WriteLine("usage: --port PORT --data DIR");
            return 1;
    }

using var host = WorldHost.Start(data, WorldFolders.World, WorldFolders.Packages, port, Console.WriteLine);
Console.WriteLine($"INFO [WorldHost] The world is at http://{host.Address}");
var end = new ManualResetEventSlim();
Console.CancelKeyPress += (_, key) =>
{
    key.Cancel = true;
    end.Set();
};
using var terminated = System.Runtime.InteropServices.PosixSignalRegistration.Create(System.Runtime.InteropServices.PosixSignal.SIGTERM, signal =>
{
    signal.Cancel = true;
    end.Set();
});
end.Wait();
return 0;

/// <summary>Where the build left what the server needs; a published server has both beside it.</summary>
public static class WorldFolders
{
    public static string World => Find("WorldFolder", "world");

    public static string Packages => Find("PackedContent", "content");

    private static string Find(string key, string published)
    {
        var beside = Path.Combine(AppContext.BaseDirectory, published);
        return Directory.Exists(beside)
            ? beside
            : typeof(WorldFolders).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(entry => entry.Key == key).Value!;
    }
}
