using System.Diagnostics;
using Nuvra.Packer;

// Called by the build: see Packer.csproj.
var options = new Dictionary<string, string>();
for (var i = 0; i + 1 < args.Length; i += 2)
    options[args[i]] = args[i + 1];
if (!options.TryGetValue("--content", out var content) || !options.TryGetValue("--out", out var output))
{
    Console.Error.WriteLine("usage: --content DIR --out DIR [--icon DIR] [--fonts DIR] [--classes FILE;FILE]");
    return 2;
}

// An editor and a terminal may build at the same time: the second one waits, and finds all done.
using var turn = new Mutex(false, "nuvra-packer-" + ContentFiles.Hash(Path.GetFullPath(output)));
try
{
    turn.WaitOne();
}
catch (AbandonedMutexException)
{
    // Somebody ended the other one; it is our turn all the same.
}

var watch = Stopwatch.StartNew();
var press = new Press(content, output, options.GetValueOrDefault("--fonts", ""), options.GetValueOrDefault("--classes", "").Split(';', StringSplitOptions.RemoveEmptyEntries));
int packed;
using (var line = new ProgressLine())
    packed = press.Run(line.Show);
if (options.TryGetValue("--icon", out var icon))
    ProgramIcon.Write(Path.Combine(content, "icon.svg"), icon);
foreach (var fault in press.Faults)
    Console.WriteLine(fault);
if (packed > 0)
    Console.WriteLine($"Packed {packed} packages in {watch.Elapsed.TotalSeconds:0.0} s");
return press.Faults.Count > 0 ? 1 : 0;
