using System.Reflection;
using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

public sealed class PictureTests : PackingTests
{
    private const string Svg = "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='20'>";

    private static readonly string s_fonts = typeof(PictureTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Fonts").Value!;

    /// <summary>All of these the drawing library would leave out, or paint black, without a word.</summary>
    public static TheoryData<string, string> Broken => new()
    {
        { "<path d='M0 0 L40 0 xx 9 Z'/>", "d=\"M0 0 L40 0 xx 9 Z\" is not understood" },
        { "<rect width='4O' height='20'/>", "width=\"4O\" is not understood" },
        { "<rect width='9' height='9' fill='rouge'/>", "fill=\"rouge\" is not understood" },
        { "<rect width='9' height='9' fill='url(#sky)'/>", "fill=\"url(#sky)\" is not understood" },
        { "<use href='#star'/>", "href=\"#star\" is not understood" },
        { "<rectangle width='9' height='9'/>", "<rectangle> cannot be drawn" },
        { "<text y='18'>Hi</text>", "Text needs a font-family that is a font's file, such as OpenSans-Bold.ttf" },
        { "<text y='18' font-family='Arial'>Hi</text>", "Text needs a font-family that is a font's file, such as OpenSans-Bold.ttf" },
        { "<piece recipe='none'/>", "There is no recipe 'none'" },
        { "<icon name='none'/>", "There is no icon 'none'" },
        { "<text y='18' font-family='OpenSans-Bold.ttf'>Hi ★</text>", "OpenSans-Bold.ttf has no letter '★'" },
    };

    [Theory]
    [MemberData(nameof(Broken))]
    public void What_would_go_missing_is_a_fault_with_its_line(string shape, string fault)
    {
        var press = Pack($"{Svg}\n{shape}</svg>");
        Assert.Equal($"a.svg(2,2): {fault}", Assert.Single(press.Faults.Select(static entry => $"{Path.GetFileName(entry.Path)}({entry.Line},{entry.Column}): {entry.Text}")));
    }

    [Fact]
    public void Draws_one_pixel_for_each_unit_with_alpha_multiplied_in_and_averages_the_smaller_levels()
    {
        var texture = Load<Texture>($"{Svg}<rect width='20' height='20' fill='#FF0000' opacity='0.5'/></svg>");
        Assert.Equal([(40, 20), (20, 10), (10, 5), (5, 2), (2, 1), (1, 1)], texture.Levels.Select(static level => (level.Width, level.Height)));
        Assert.Equal([128, 0, 0, 128], texture.Levels[0].Pixels[..4]);
        // The middle one of five lies half on the red part.
        Assert.Equal([64, 0, 0, 64], texture.Levels[3].Pixels[8..12]);
    }

    [Fact]
    public void Writes_text_in_the_font_that_is_named()
    {
        var texture = Load<Texture>($"{Svg}<g font-family='OpenSans-Bold.ttf' font-size='20'><text y='18'>HI</text></g></svg>");
        Assert.InRange(texture.Levels[0].Pixels.Count(static part => part == 255), 80, 400);
    }

    [Fact]
    public void Any_picture_can_hold_pieces_icons_and_stickers()
    {
        Write("palette.xml", "<palette><ramp name='green' base='#00FF00'/><ramp name='blue' base='#0000FF'/></palette>");
        // Both have a colour of the same id.
        Write("recipes/block.svg", "<svg xmlns='http://www.w3.org/2000/svg'><linearGradient id='c'><stop stop-color='{base}'/></linearGradient><rect width='{width}' height='20' fill='url(#c)'/></svg>");
        Write("builtin/icons.atlas/spot.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8' viewBox='-2 -2 4 4' fill='#FF0000'><rect x='-2' y='-2' width='4' height='4'/></svg>");
        var picture = Load<Texture>($"""
            {Svg}<piece recipe='block' color='green' width='4'/><piece recipe='block' color='blue' x='4' width='4'/>
            <sticker><icon name='spot' x='22' y='8' size='4'/></sticker></svg>
            """).Levels[0];
        uint PixelAt(int x, int y) => BitConverter.ToUInt32(picture.Pixels, (y * picture.Width + x) * 4);
        Assert.Equal([0xFF00FF00, 0xFFFF0000, 0u, 0xFFFFFFFF, 0xFF0000FF, 0xFFFFFFFF, 0u], [PixelAt(2, 9), PixelAt(6, 9), PixelAt(10, 9), PixelAt(17, 9), PixelAt(23, 9), PixelAt(30, 9), PixelAt(38, 9)]);
    }

    [Fact]
    public void The_edge_of_a_picture_goes_on_round_it_in_an_atlas()
    {
        foreach (var (name, color) in new[] { ("a", "#FF0000"), ("b", "#00FF00"), ("c", "#0000FF") })
            Write($"builtin/all.atlas/{name}.svg", $"{Svg}<rect width='40' height='20' fill='{color}'/></svg>");
        var atlas = Load<Atlas>($"{Svg}</svg>");
        Assert.Equal(["a", "b", "c"], atlas.Sprites.Select(static sprite => sprite.Name));
        var sheet = atlas.Texture.Levels[0];
        foreach (var sprite in atlas.Sprites)
            for (var y = sprite.Y - 2; y < sprite.Y + 22; y++)
                for (var x = sprite.X - 2; x < sprite.X + 42; x++)
                    Assert.Equal(255, sheet.Pixels[(y * sheet.Width + x) * 4 + atlas.Sprites.ToList().IndexOf(sprite)]);
    }

    [Fact]
    public void A_drawing_that_moves_gives_a_picture_for_each_moment()
    {
        Write("builtin/all.atlas/wave.svg", $"{Svg.Replace("<svg", "<svg frames='4'")}<rect width='{{0|40|0}}' height='20' fill='{{#FF0000|#00FF00}}'/></svg>");
        var atlas = Load<Atlas>($"{Svg}</svg>");
        var sheet = atlas.Texture.Levels[0];
        Assert.Equal(["wave_01 0 0", "wave_02 20 0", "wave_03 0 40", "wave_04 0 20"], atlas.Sprites.Select(sprite => $"{sprite.Name} {Count(sprite, 0)} {Count(sprite, 1)}"));

        int Count(Sprite sprite, int color) => Enumerable.Range(sprite.X, 40).Count(x => sheet.Pixels[((sprite.Y + 9) * sheet.Width + x) * 4 + color] == 255);
    }

    private T Load<T>(string picture) where T : Asset
    {
        Assert.Empty(Pack(picture).Faults);
        var file = Directory.GetFiles(Path.Combine(m_folder, "out"), "builtin_*").Single();
        return new Stage(new StageSettings()).Assets.LoadNow("builtin", File.ReadAllBytes(file)).Assets.OfType<T>().Single();
    }

    private Press Pack(string picture)
    {
        Write("builtin/a.svg", picture);
        var press = new Press(m_folder, Path.Combine(m_folder, "out"), s_fonts, []);
        press.Run();
        return press;
    }
}
