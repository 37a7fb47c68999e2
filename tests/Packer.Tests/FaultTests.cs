using System.Reflection;
using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

/// <summary>What the packer says of content that is not sound, and what it remembers of the rest.</summary>
public sealed class FaultTests : PackingTests
{
    private const string Picture = """<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"><rect width="2" height="2" fill="#F00"/></svg>""";

    private static readonly string s_fonts = typeof(FaultTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Fonts").Value!;

    public FaultTests()
    {
        Write("builtin/pieces.atlas/red.svg", Picture);
        Write("builtin/plain.font.xml", "<font file='OpenSans-Bold.ttf'/>");
    }

    public static TheoryData<string, string, string> Cases => new()
    {
        { "a.template.xml", "<object name='A'>\n<picture texture='shop:gone'/></object>", "a.template.xml(2,2): There is no texture 'shop:gone'" },
        { "a.template.xml", "<object name='A'>\n<object use='shop:a'/></object>", "a.template.xml(2,2): The template 'shop:a' holds itself" },
        { "a.template.xml", "<object name='A'>\n<picture texture='club:sign'/></object>", "a.template.xml(2,2): There is no texture 'club:sign'" },
        { "a.template.xml", "<object name='A'>\n<sprite atlas='builtin:pieces' name='blue'/></object>", "a.template.xml(2,2): 'builtin:pieces' has no picture 'blue'" },
        { "a.template.xml", "<object name='A'>\n<label font='builtin:plain' text='Hello ★'/></object>", "a.template.xml(2,2): 'builtin:plain' has no letter '★'" },
        { "a.template.xml", "<object name='A'>\n<clips default='Go'/></object>", "a.template.xml(2,2): There is no clip 'Go' to begin with" },
        { "a.template.xml", "<object name='A'>\n</objekt>", "a.template.xml(2,3): " },
        { "a.svg", "<svg>\n<rect</svg>", "a.svg(2,6): " },
        { "deep/SIGN.svg", Picture, "sign.svg(1,1): The package 'shop' has another asset called 'sign', made from deep/SIGN.svg" },
        { "a.material.xml", "<material texture='shop:gone'/>", "a.material.xml(1,1): There is no texture 'shop:gone'" },
        { "a.material.xml", "<material color='red'/>", "a.material.xml(1,2): 'red' is not a colour such as #FFC62B or #FFC62B80" },
        { "a.font.xml", "<font file='None.ttf'/>", "a.font.xml(1,1): There is no font file None.ttf" },
        { "a.doc", "", "a.doc(1,1): Nothing is made of files with this ending" },
        { "menuscreens.xml", "<Screens>\n<Screen name='Shop' package='club' prefab='SIGN'/>\n<Screen name='Map' package='ui_map' prefab='Map'/></Screens>", "menuscreens.xml(3,2): There is no template 'ui_map:Map'" },
        { "popups.xml", "<Popups>\n<Popup name='Ok' prefab='Ok'/></Popups>", "popups.xml(2,2): There is no template 'ui_popups:Ok'" },
        { "../shop_en_us/other.svg", Picture, "shop_en_us(1,1): The package 'shop_en_us' has no 'sign', as the original has" },
        { "moods.part.xml", "<Moods/>", "moods.part.xml(1,1): There is no list 'moods.xml' to add to" },
        { "sounds.part.xml", "<Sounds>\n<Sound id='bell'/></Sounds>", "sounds.part.xml(2,2): 'bell' is there already, in " },
        { "sounds.part.xml", "<Music/>", "sounds.part.xml(1,2): <Sounds> is expected here, as in " },
        { "package.xml", "<package share='true'/>", "package.xml(1,1): This file may only say <package shared=\"true\"/> or <package sameAs=\"…\"/>" },
    };

    [Theory]
    [MemberData(nameof(Cases))]
    public void Says_what_is_wrong_and_where(string file, string text, string fault)
    {
        Write("packages/data/sounds.xml", "<Sounds/>");
        Write("packages/club/sounds.part.xml", "<Sounds><Sound id='bell'/></Sounds>");
        Write("packages/club/sign.svg", Picture);
        Write("packages/shop/sign.svg", Picture);
        Write($"packages/shop/{file}", text);
        Assert.StartsWith(fault, Assert.Single(Pack().Faults), StringComparison.Ordinal);
        // Nothing changed, so it is still wrong.
        Assert.StartsWith(fault, Assert.Single(Pack().Faults), StringComparison.Ordinal);
    }

    [Fact]
    public void A_broken_file_is_reported_once_and_hides_no_other_fault()
    {
        Write("packages/shop/lamp.svg", "<svg");
        Write("packages/shop/a.template.xml", "<object name='A'>\n<picture texture='shop:lamp'/>\n<object name='B'><picture texture='shop:lump'/></object></object>");
        Assert.Equal(["a.template.xml(3,19)", "lamp.svg(1,5)"], Pack().Faults.Select(static fault => fault.Split(':')[0]));

        // What refers to it is looked at again when the file goes for good.
        File.Delete(Path.Combine(m_folder, "packages/shop/lamp.svg"));
        Assert.Equal(2, Pack().Faults.Count);
    }

    [Fact]
    public void Assets_of_a_shared_package_can_be_used_until_they_change()
    {
        Write("packages/wood/package.xml", "<package shared='true'/>");
        Write("packages/wood/_DONT_UNLOAD.txt", "");
        Write("packages/wood/plank.svg", Picture);
        Write("packages/club/a.template.xml", "<object name='A'><picture texture='wood:plank'/></object>");
        Assert.Equal((3, 0), (Pack().Count, Pack().Count));
        Assert.Matches("builtin.*wood.*club", File.ReadAllText(Path.Combine(m_folder, "out", Press.ManifestName)));

        File.Move(Path.Combine(m_folder, "packages/wood/plank.svg"), Path.Combine(m_folder, "packages/wood/board.svg"));
        Assert.Equal(["a.template.xml(1,19): There is no texture 'wood:plank'"], Pack().Faults);
    }

    [Fact]
    public void Templates_use_the_games_classes_and_new_classes_pack_nothing_anew()
    {
        Write("packages/club/a.template.xml", "<object name='A'>\n<Badge level='3'/>\n</object>");
        Assert.Equal(["a.template.xml(2,2): There is no component <Badge>"], Pack().Faults);
        var (count, faults) = Pack(typeof(Badge).Assembly.Location);
        Assert.Equal(0, count);
        Assert.Empty(faults);
    }

    private (int Count, List<string> Faults) Pack(params string[] classFiles)
    {
        var press = new Press(m_folder, Path.Combine(m_folder, "out"), s_fonts, classFiles);
        var count = press.Run();
        return (count, [.. press.Faults.Select(static fault => $"{Path.GetFileName(fault.Path)}({fault.Line},{fault.Column}): {fault.Text}")]);
    }
}

public sealed class Badge : Component
{
    [Field] public int Level { get; set; }
}
