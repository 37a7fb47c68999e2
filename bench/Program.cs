using BenchmarkDotNet.Running;

// dotnet run -c Release --project bench
BenchmarkSwitcher.FromAssembly(typeof(Nuvra.Bench.FrameSteps).Assembly).RunAll();
