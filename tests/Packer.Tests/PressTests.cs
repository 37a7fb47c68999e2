using System.Globalization;
using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

public sealed class PressTests : PackingTests
{
    private const string Body = """
        <svg xmlns="http://www.w3.org/2000/svg"><states low="{2 * lip}"><pressed low="{lip / 2}"/><disabled color="grey"/></states>
        <rect width="{width}" height="{height - low}" fill="{base}"/></svg>
        """;

    public PressTests()
    {
        Write("palette.xml", """<palette ink="#2B2358"><ramp name="green" base="#00FF00"/><ramp name="blue" base="#0000FF"/><ramp name="grey" base="#808080"/><ramp name="white" base="#FFFFFF"/></palette>""");
        Write("recipes/body.svg", Body);
        Write("builtin/hello.txt", "Hello");
        Write("packages/shop/sign.template.xml", """<object name="Sign"><sprite atlas="shop:pieces" name="button-blue"/></object>""");
        Write("packages/shop/pieces.atlas/star.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="3" height="5"><rect width="3" height="5" fill="#F00"/></svg>""");
        Write("packages/shop/pieces.atlas/pieces.xml", """<pieces><piece name="button" recipe="body" colors="green blue" width="20" height="12" lip="2" corner="4" margin="3"/></pieces>""");
    }

    [Fact]
    public void Packs_only_what_changed_and_always_the_same_bytes()
    {
        Assert.Equal(2, Pack());
        // Some systems leave one wherever somebody has looked.
        foreach (var folder in (string[])["packages/shop", "packages/shop/pieces.atlas", "world/items", "world/zones"])
            Write($"{folder}/.DS_Store", "Bud1");
        Assert.Equal(0, Pack());
        var first = Packages();
        // Some languages write numbers with other signs.
        CultureInfo.CurrentCulture = new CultureInfo("") { NumberFormat = new NumberFormatInfo { NegativeSign = "\u200E-", NumberDecimalSeparator = "," } };
        Assert.Equal(2, Pack("elsewhere"));
        Assert.Equal(first, Packages("elsewhere"));

        // A recipe belongs to every package that draws by it.
        Write("recipes/body.svg", Body.Replace("{base}", "{ink}"));
        Assert.Equal(1, Pack());
        Assert.Equal(2, Packages().Count);
        Assert.NotEqual(first, Packages());
    }

    [Fact]
    public void A_package_can_hold_the_same_as_another()
    {
        // What it holds must not lean on itself by name: the original need not be loaded.
        File.Delete(Path.Combine(m_folder, "packages/shop/sign.template.xml"));
        Write("packages/shop_en_us/package.xml", "<package sameAs='shop'/>");
        Assert.Equal(3, Pack());
        var copy = Directory.GetFiles(Path.Combine(m_folder, "out"), "shop_en_us_*").Single();
        Assert.Equal(File.ReadAllBytes(Directory.GetFiles(Path.Combine(m_folder, "out"), "shop_*").Single(file => file != copy)), File.ReadAllBytes(copy));
    }

    [Fact]
    public void A_package_adds_entries_to_the_clients_lists_for_as_long_as_it_is_there()
    {
        Write("packages/data/sounds.xml", "<Sounds><Tags><Tag id='hud'/></Tags><Effects><Effect id='click'/></Effects></Sounds>");
        Pack();
        Write("packages/shop/sounds.part.xml", "<Sounds><Effects><Effect id='bell' file='shop:bell'/></Effects></Sounds>");
        Assert.Equal(1, Pack());
        Assert.Equal(["hud", "click", "bell"], Ids());
        File.Delete(Path.Combine(m_folder, "packages/shop/sounds.part.xml"));
        Assert.Equal(1, Pack());
        Assert.Equal(["hud", "click"], Ids());

        IEnumerable<string?> Ids() =>
            Xml.Parse(((TextAsset)Load("data").Find("sounds")!).Text).Root!.Elements().SelectMany(static holder => holder.Elements()).Select(static entry => entry.Attribute("id")?.Value);
    }

    [Fact]
    public void The_world_server_hears_of_each_game_and_its_place()
    {
        Write("packages/data/activities.xml", "<Activities/>");
        Write("packages/data/strings/general_he_il.xml", "<Strings/>");
        Write("packages/shop/activities.part.xml", "<Activities><Activity id='darts'><RewardTiers><RewardTier score='50'/><RewardTier score='300'/></RewardTiers></Activity></Activities>");
        Write("packages/shop/general_he_il.part.xml", "<Strings><String id='DARTS__PLACE' text='The shop'/><String id='DARTS__RULES' text='Throw'/></Strings>");
        Pack();
        Assert.Equal("""{"games":{"darts":300},"places":["The shop"]}""", File.ReadAllText(Path.Combine(m_folder, "out/catalogue.json")));
    }

    [Fact]
    public void Works_out_the_shadows_in_a_zone_anew_when_something_in_it_moves()
    {
        Write("packages/yard/crate_model.model.xml", "<model><box size='1 1 1' pos='0 0.5 0'/></model>");
        Write("packages/yard/crate.template.xml", "<object name='Crate'><mesh mesh='yard:crate_model'/></object>");
        Write("packages/yard/ground.template.xml", "<object name='Ground'><groundShadow area='8 8' size='64' picture='yard:ground_shadow'/></object>");
        Zone(crateAt: 2);
        Pack();
        Assert.Equal((255, 0), (ShadowAt(2), ShadowAt(-2)));
        Assert.Equal(0, Pack());
        Zone(crateAt: -2);
        Assert.Equal(1, Pack());
        Assert.Equal((0, 255), (ShadowAt(2), ShadowAt(-2)));

        void Zone(int crateAt) => Write("world/zones/yard.xml", $"<zone><layout>{Thing("ground", 0)}{Thing("crate", crateAt)}</layout></zone>");

        static string Thing(string name, int x) =>
            $"<add><id>{name}</id><asset>yard:{name}</asset><transform><translate><x>{x}</x><y>0</y><z>0</z></translate><rotate><x>0</x><y>0</y><z>0</z></rotate><scale><x>1</x><y>1</y><z>1</z></scale></transform></add>";

        int ShadowAt(int x)
        {
            var assets = PackageFile.Read(File.ReadAllBytes(Directory.GetFiles(Path.Combine(m_folder, "out"), "yard_*").Single()));
            return assets.Select(static entry => entry.Value).OfType<ShadowPicture>().Single().Pixels[32 * 64 + 32 + x * 8];
        }
    }

    [Fact]
    public void One_list_with_keys_of_texts_makes_a_package_for_each_language()
    {
        Write("packages/data/strings/general_en_us.xml", "<Strings/>");
        Write("packages/data/strings/general_he_il.xml", "<Strings><String id='HELLO' text='שלום &quot;{0}&quot;'/></Strings>");
        Write("packages/data/games.xml", "<Games/>");
        Write("packages/shop/games.part.xml", "<Games><Game id='a' name='1: {HELLO}' rule='{0}'/></Games>");
        Write("packages/shop/general_en_us.part.xml", "<Strings><String id='HELLO' text='Hello'/></Strings>");
        Pack();
        Assert.Equal(("1: Hello", "{0}"), Game("data_en_us"));
        Assert.Equal(("1: שלום \"{0}\"", "{0}"), Game("data"));

        Write("packages/shop/general_en_us.part.xml", "<Strings><String id='HELLO' text='Hi'/></Strings>");
        Pack();
        Assert.Equal("1: Hi", Game("data_en_us").Name);
        Write("packages/shop/general_en_us.part.xml", "<Strings/>");
        Assert.Equal(["games.part.xml(1,9): There is no text 'HELLO' in en_us"], Faults());
        Write("packages/shop/general_en_us.part.xml", "<Strings><String id='HELLO' text='Hi'/>\n<String id='BYE' text='Bye'/></Strings>");
        Assert.Equal(["general_en_us.part.xml(2,2): There is no text 'BYE' in he_il"], Faults());

        IEnumerable<string> Faults()
        {
            var press = NewPress("out");
            press.Run();
            return press.Faults.Select(static fault => $"{Path.GetFileName(fault.Path)}({fault.Line},{fault.Column}): {fault.Text}");
        }

        (string? Name, string? Rule) Game(string package)
        {
            var game = Xml.Parse(((TextAsset)Load(package).Find("games")!).Text).Root!.Element("Game")!;
            return ((string?)game.Attribute("name"), (string?)game.Attribute("rule"));
        }
    }

    [Fact]
    public void Draws_pieces_in_all_colours_and_states()
    {
        Pack();
        var atlas = (Atlas)Load("shop").Find("pieces")!;
        Assert.Equal(["star", "button-green", "button-green-pressed", "button-green-disabled", "button-blue", "button-blue-pressed", "button-blue-disabled"], atlas.Sprites.Select(static sprite => sprite.Name));

        var blue = atlas.Find("button-blue")!;
        Assert.Equal((26, 18, 7, 7, 3), (blue.Width, blue.Height, blue.BorderLeft, blue.BorderTop, blue.Margin));
        var picture = atlas.Texture.Levels[0];
        uint PixelAt(Sprite sprite, int x, int y) => BitConverter.ToUInt32(picture.Pixels, ((sprite.Y + y) * picture.Width + sprite.X + x) * 4);
        Assert.Equal(0xFFFF0000, PixelAt(blue, 4, 4));
        Assert.Equal(0u, PixelAt(blue, 4, 11 + 1));
        Assert.Equal(0xFFFF0000, PixelAt(atlas.Find("button-blue-pressed")!, 4, 11 + 1));
        // Both look alike, so they share their place.
        Assert.Equal(atlas.Find("button-green-disabled")!.X, atlas.Find("button-blue-disabled")!.X);
    }

    [Fact]
    public void Reports_all_faults_with_file_and_line_in_one_run()
    {
        Write("builtin/broken.template.xml", "<object name='A'>\n  <sprites/>\n  <button speed='3'/>\n</object>");
        Write("packages/shop/pieces.atlas/pieces.xml", "<pieces>\n<piece name='a' recipe='none' width='2' height='2'/>\n<piece name='b' recipe='body' width='2' height='2'/></pieces>");
        var press = NewPress("out");
        press.Run();
        Assert.Equal(
            [
                "broken.template.xml(2,4): There is no component <sprites>", "broken.template.xml(3,4): <button> has no speed",
                "pieces.xml(2,2): There is no recipe 'none'", "pieces.xml(3,2): '{2 * lip}' cannot be worked out",
            ],
            press.Faults.Select(static fault => $"{Path.GetFileName(fault.Path)}({fault.Line},{fault.Column}): {fault.Text}").Order());
    }

    private Press NewPress(string output) => new(m_folder, Path.Combine(m_folder, output), "", []);

    private int Pack(string output = "out")
    {
        var press = NewPress(output);
        var count = press.Run();
        Assert.Empty(press.Faults);
        return count;
    }

    private AssetPackage Load(string package) =>
        new Stage(new StageSettings()).Assets.LoadNow(package, File.ReadAllBytes(Directory.GetFiles(Path.Combine(m_folder, "out"), $"{package}_*").Single(file => Path.GetFileName(file).Length == package.Length + 33)));

    private List<string> Packages(string output = "out") =>
        [.. Directory.GetFiles(Path.Combine(m_folder, output), "*_*").Select(static file => Path.GetFileName(file)).Order()];
}
