using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Toolchains.InProcess.Emit;

namespace Nuvra.Bench;

/// <summary>
/// Measures in the program that runs already. The library's own way builds everything once more in another form, and with
/// another packer all content is packed anew.
/// </summary>
internal sealed class Here : ManualConfig
{
    public Here() => AddJob(Job.ShortRun.WithToolchain(InProcessEmitToolchain.Instance));
}
