using BenchmarkDotNet.Running;

// dotnet run --project bench
BenchmarkSwitcher.FromAssembly(typeof(Nuvra.Bench.FrameSteps).Assembly).RunAll();
