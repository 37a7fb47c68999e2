using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

public sealed class IconTests : PackingTests
{
    public IconTests()
    {
        Write("builtin/hello.txt", "Hello");
        // Red at -x, which is on the viewer's right; blue opposite; green in front of white.
        Write("packages/toys/blocks_model.model.xml", """
            <model><box pos="-1 0 0" size="0.9 0.9 0.9" color="#FF0000"/><box pos="1 0 0" size="0.9 0.9 0.9" color="#0000FF"/>
            <box pos="0 0 -1" size="0.9 0.9 0.9" color="#FFFFFF"/><box pos="0 0 1" size="0.9 0.9 0.9" color="#00FF00"/></model>
            """);
        Write("packages/toys/blocks.template.xml", "<object name='Blocks'><mesh mesh='toys:blocks_model'/><object name='Hidden' active='false' pos='0 9 0'><mesh mesh='toys:blocks_model'/></object></object>");
        Write("packages/toys/ball_model.model.xml", "<model><ball radius='1' color='#FF0000'/></model>");
        Write("packages/toys/ball.template.xml", "<object name='Ball'><mesh mesh='toys:ball_model'/></object>");
        List("blocks", "ball");
    }

    [Fact]
    public void Every_item_has_a_picture_of_its_model()
    {
        Assert.Empty(Pack());
        var blocks = Icon("blocks")!;
        Assert.Equal((256, 256), (blocks.Width, blocks.Height));
        Assert.Equal([0, 0, 0, 0], Pixel(blocks, 3, 3));
        Assert.Equal(2, Strongest(blocks, 40));
        Assert.Equal(1, Strongest(blocks, 128));
        Assert.Equal(0, Strongest(blocks, 216));
        // As large as fits, whatever the model's size.
        var covered = Enumerable.Range(0, 256).Where(x => Enumerable.Range(0, 256).Any(y => Pixel(blocks, x, y)[3] > 0)).ToList();
        Assert.InRange(covered[0], 8, 20);
        Assert.InRange(covered[^1], 235, 247);
    }

    [Fact]
    public void Pictures_follow_their_models_and_the_lists()
    {
        Pack();
        var (blocks, ball) = (Icon("blocks")!, Icon("ball")!);
        Write("packages/toys/ball_model.model.xml", "<model><ball radius='1' color='#00FF00'/></model>");
        Assert.Empty(Pack());
        Assert.Equal(blocks.Pixels, Icon("blocks")!.Pixels);
        Assert.Equal((0, 1), (Strongest(ball, 128), Strongest(Icon("ball")!, 128)));
        List("blocks");
        Pack();
        Assert.Null(Icon("ball"));
        Assert.Equal(blocks.Pixels, Icon("blocks")!.Pixels);
    }

    [Fact]
    public void An_item_without_a_model_is_a_fault_until_it_has_one()
    {
        List("blocks", "ball", "kite");
        for (var run = 0; run < 2; run++)
            Assert.Equal(["toys.json(4): The item 'kite' has no template 'toys:kite'"], Pack());
        Write("packages/toys/kite.template.xml", "<object name='Kite'><mesh mesh='toys:ball_model'/></object>");
        Assert.Empty(Pack());
        Assert.NotNull(Icon("kite"));
    }

    [Fact]
    public void One_line_shows_a_model_in_another_material()
    {
        Write("packages/toys/ball_model.model.xml", "<model material='plain'><ball radius='1'/></model>");
        Write("packages/toys/ball.template.xml", "<object name='Ball'>\n  <mesh mesh='toys:ball_model'/>\n</object>");
        Write("packages/toys/plain.material.xml", "<material color='#FF0000'/>");
        Write("packages/toys/sea.material.xml", "<material color='#0000FF'/>");
        List("ball", "ball.sea", "ball.mud");
        Assert.Equal(["ball.template.xml(2): There is no material 'toys:mud'"], Pack());
        List("ball", "ball.sea");
        Assert.Empty(Pack());
        Assert.Equal((0, 2), (Strongest(Icon("ball")!, 128), Strongest(Icon("ball.sea")!, 128)));
    }

    /// <summary>0 for red, 1 for green, 2 for blue, halfway down.</summary>
    private static int Strongest(Picture picture, int x) => Pixel(picture, x, 128) is var pixel ? Array.IndexOf(pixel, pixel[..3].Max()) : -1;

    private static byte[] Pixel(Picture picture, int x, int y) => picture.Pixels[((y * picture.Width + x) * 4)..((y * picture.Width + x) * 4 + 4)];

    private Picture? Icon(string item) =>
        PackageFile.Read(File.ReadAllBytes(Directory.GetFiles(Path.Combine(m_folder, "out"), "avatar-icons_*").Single())).Where(asset => asset.Key == $"Icon_{item}").Select(static asset => ((Texture)asset.Value).Levels[0]).SingleOrDefault();

    private IEnumerable<string> Pack()
    {
        var press = new Press(m_folder, Path.Combine(m_folder, "out"), "", []);
        press.Run();
        return press.Faults.Select(static fault => $"{Path.GetFileName(fault.Path)}({fault.Line}): {fault.Text}");
    }

    private void List(params string[] items) =>
        Write("world/items/toys.json", $"[\n{string.Join(",\n", items.Select(static item => $$"""{ "name": "{{item}}", "type": "Room", "asset": "toys:{{item}}" }"""))}\n]");
}
