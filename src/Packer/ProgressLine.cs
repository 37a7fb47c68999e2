using System.Text;

namespace Nuvra.Packer;

/// <summary>
/// One line that says how far it is. It goes to the terminal itself: a build shows what its programs print when they are
/// done, and "dotnet run" hides even that.
/// </summary>
internal sealed class ProgressLine : IDisposable
{
    /// <summary>The line stands where the cursor is and leaves it there, so that whoever else writes does so over it.</summary>
    private const string KeepPlace = "\e7";
    private const string GoBack = "\e8";
    private const string ClearLine = "\e[K";

    private readonly FileStream? m_terminal = Open();
    private int m_percent = -1;

    /// <param name="share">What is done, 0 to 1. Several threads may say so at once.</param>
    public void Show(double share)
    {
        lock (this)
            if ((int)(share * 100) > m_percent)
            {
                m_percent = (int)(share * 100);
                Write($"{KeepPlace}  Making all pictures, models and music, once: {m_percent} %{ClearLine}{GoBack}");
            }
    }

    public void Dispose()
    {
        if (m_percent >= 0)
            Write(ClearLine);
        m_terminal?.Dispose();
    }

    private void Write(string text) => m_terminal?.Write(Encoding.UTF8.GetBytes(text));

    private static FileStream? Open()
    {
        try
        {
            return new FileStream("/dev/tty", FileMode.Open, FileAccess.Write, FileShare.ReadWrite, bufferSize: 0);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            // Nobody looks on, or it is Windows, where a build's programs have a console of their own that nobody sees.
            return null;
        }
    }
}
