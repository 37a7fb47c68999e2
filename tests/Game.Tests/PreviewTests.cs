using System.Reflection;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;

namespace Nuvra.Program.Tests;

public sealed class PreviewTests : IDisposable
{
    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra");

    public void Dispose() => m_folder.Delete(recursive: true);

    /// <summary>The whole program but its display: the server on a port, the client from its start into the world, and the drawing.</summary>
    [Fact]
    public void The_running_game_shows_its_screens_and_reports_what_it_does_not_have()
    {
        Assert.Equal(0, Draw("HUD", "ExitConfirmationPopup", "builtin:button_green"));
        var pictures = m_folder.GetFiles().ToDictionary(static file => file.Name, static file => PictureFile.Read(File.ReadAllBytes(file.FullName))!);
        Assert.Equal(["ExitConfirmationPopup.png", "HUD.png", "builtin.button_green.png"], pictures.Keys.Order(StringComparer.Ordinal));
        Assert.All(pictures.Values, static picture => Assert.True(CountColors(picture) > 50));
        Assert.Equal(1, Draw("NoSuchScreen"));
    }

    private int Draw(params string[] names)
    {
        var content = typeof(PreviewTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!;
        try
        {
            return Preview.Run(new PackedContent(content), Options.Read(["--preview", .. names, "--out", m_folder.FullName, "--size", "640x360", "--at", "0.5"]));
        }
        catch (NoDisplayException fault)
        {
            Assert.Skip($"Drawing needs Debian's libegl1, libgl1 and libgl1-mesa-dri. {fault.Message}");
            throw;
        }
    }

    private static int CountColors(Picture picture) => Enumerable.Range(0, picture.Width * picture.Height).Select(i => BitConverter.ToInt32(picture.Pixels, i * 4)).Distinct().Count();
}
