namespace Nuvra.Program.Tests;

public class OptionsTests
{
    [Theory]
    [InlineData("--size 1280")]
    [InlineData("--size 1280x")]
    [InlineData("--size 9x720")]
    [InlineData("--port 70000")]
    [InlineData("--server 127.0.0.1:5000")]
    [InlineData("--server file:///etc")]
    [InlineData("--server http://127.0.0.1:5000 --open")]
    [InlineData("--at soon")]
    [InlineData("--preview --out pictures")]
    [InlineData("--sise 1280x720")]
    [InlineData("--data")]
    [InlineData("--data ")]
    [InlineData("SettingsScreen")]
    [InlineData("-demo")]
    [InlineData("-password a secret")]
    [InlineData("--password=secret now")]
    public void What_makes_no_sense_is_refused(string line)
    {
        var fault = Assert.Throws<FormatException>(() => Options.Read(line.Split(' ')));
        Assert.DoesNotContain("secret", fault.Message, StringComparison.Ordinal);
    }

    [Theory]
    [InlineData("-username nora -password --open -nosound --size 640x480")]
    [InlineData("--size 640x480 -username")]
    public void Words_for_the_client_pass(string line)
    {
        var options = Options.Read(line.Split(' '));
        Assert.Equal((640, false, line), (options.Width, options.Open, string.Join(' ', options.Arguments)));
    }

    [Fact]
    public void Options_may_follow_the_names_of_a_preview()
    {
        var options = Options.Read(["--preview", "HUD", "ui_popups", "--server", "http://127.0.0.1:5000/", "--size", "640x480"]);
        Assert.Equal(["HUD", "ui_popups"], options.Preview);
        Assert.Equal((new Uri("http://127.0.0.1:5000"), 640, 480), (options.Server, options.Width, options.Height));
    }
}
