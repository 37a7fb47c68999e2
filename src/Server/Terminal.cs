using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>
/// Shows lines on the terminal, and lets nobody wait for it. On Windows it stands still while text is marked there, such as the
/// address that others have to type: the game and the world would stand still with it.
/// </summary>
public sealed class Terminal : IDisposable
{
    /// <summary>When nobody has looked for so long, the rest is lost.</summary>
    private const int MostLines = 10_000;

    /// <summary>At the end, for the last lines.</summary>
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(1);

    private readonly Channel<string> m_lines = Channel.CreateBounded<string>(MostLines);
    private readonly Task m_showing;

    /// <param name="output">What leads there.</param>
    public Terminal(TextWriter output) => m_showing = Task.Run(() => Show(output));

    public void Write(string line) => m_lines.Writer.TryWrite(line);

    public void Dispose()
    {
        m_lines.Writer.TryComplete();
        m_showing.Wait(s_timeout);
    }

    private async Task Show(TextWriter output)
    {
        await foreach (var line in m_lines.Reader.ReadAllAsync())
            try
            {
                output.WriteLine(line);
            }
            catch (IOException)
            {
                // A full disk costs lines of the log, not the world.
            }
    }
}
