using BenchmarkDotNet.Running;

// All: dotnet run --project bench
// Some: dotnet run --project bench -- --filter *Landing*
BenchmarkSwitcher.FromAssembly(typeof(Nuvra.Bench.FrameSteps).Assembly).Run(args.Length > 0 ? args : ["--filter", "*"]);
