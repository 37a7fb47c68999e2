using System.IO.Pipes;

namespace Nuvra.Server.Tests;

public sealed class TerminalTests
{
    [Fact(Timeout = 30_000)]
    public async Task NobodyWaitsWhileItStandsStill()
    {
        var ending = TestContext.Current.CancellationToken;
        await using var end = new AnonymousPipeServerStream(PipeDirection.In);
        await using var output = new StreamWriter(new AnonymousPipeClientStream(PipeDirection.Out, end.ClientSafePipeHandle)) { AutoFlush = true };
        using var terminal = new Terminal(output);
        var longest = new string('x', 1 << 20);
        // Far more than fits into what nobody reads yet.
        await Task.Run(() => terminal.Write(longest), ending);
        terminal.Write("last");
        using var reader = new StreamReader(end);
        Assert.Equal(longest, await reader.ReadLineAsync(ending));
        Assert.Equal("last", await reader.ReadLineAsync(ending));
    }
}
