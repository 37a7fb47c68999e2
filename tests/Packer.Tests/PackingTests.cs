namespace Nuvra.Packer.Tests;

/// <summary>Tests that pack content of their own.</summary>
public abstract class PackingTests : IDisposable
{
    protected readonly string m_folder = Directory.CreateTempSubdirectory("packer").FullName;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    protected void Write(string path, string text)
    {
        var file = Path.Combine(m_folder, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, text);
    }
}
