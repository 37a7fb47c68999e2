using BenchmarkDotNet.Running;
using Nuvra.Bench;

// All but the crowd: dotnet run --project bench
// Some: dotnet run --project bench -- --filter *Landing*
// How many players fit into one world: dotnet run --project bench -c Release -- crowd
if (args is ["crowd", .. var count])
    LoadTest.Run(count is [var text] ? int.Parse(text) : 3000);
else
    BenchmarkSwitcher.FromAssembly(typeof(FrameSteps).Assembly).Run(args.Length > 0 ? args : ["--filter", "*"]);
