using System.Numerics;
using System.IO.Compression;
using System.Security.Cryptography;

namespace Nuvra.Engine.Tests;

public class PackageTests
{
    private readonly Stage m_stage = new();

    [Fact]
    public void Every_kind_of_asset_comes_back_as_it_was_written()
    {
        var file = PackageFile.Write(Assets());
        Assert.Equal(file, PackageFile.Write(Assets().Reverse()));
        m_stage.Assets.LoadNow("things", file);

        Assert.Equal("words", m_stage.Assets.Get<TextAsset>("Things:any/folder/STORY")!.Text);
        Assert.Null(m_stage.Assets.Get<Texture>("things:story"));
        var material = m_stage.Assets.Get<Material>("things:paint")!;
        Assert.Equal((Surface.Glow, 0.5f, false), (material.Surface, material.Shine, material.Wrap));
        Assert.Equal([1, 2, 3, 4], material.Texture!.Levels[0].Pixels);
        Assert.Equal(new Sprite("dot", 0, 0, 1, 1, 1, 2, 3, 4, 5), m_stage.Assets.Get<Atlas>("things:atlas")!.Find("dot"));
        var mesh = m_stage.Assets.Get<Mesh>("things:mesh")!;
        Assert.Equal(new Vector3(1, 0, 0), mesh.Vertices[1].Position);
        Assert.Same(material, mesh.PartMaterials[0]);
        Assert.Equal("Arm", Assert.Single(mesh.Bones).Name);
        Assert.Equal(("Arm", 1), (Assert.Single(mesh.Coarse!.Bones).Name, mesh.Coarse.Vertices.Length));
        var clip = m_stage.Assets.Get<ClipSet>("things:moves")!.Find("Wave")!;
        Assert.Equal(new ClipKey(0.5f, 30), clip.Tracks[0].Keys[1]);
        Assert.Equal([5, -5], m_stage.Assets.Get<Sound>("things:click")!.GetSamples());
        Assert.Equal([7, 255], m_stage.Assets.Get<ShadowPicture>("things:shade")!.Pixels);
    }

    /// <summary>Whole cities are meshes, and so are small things that are shown 70 times as large.</summary>
    [Theory]
    [InlineData(0.01f)]
    [InlineData(3)]
    [InlineData(2000)]
    public void A_mesh_comes_back_so_that_nobody_can_see_a_difference(float size)
    {
        var random = new Random(1);
        var corners = Enumerable.Range(0, 200).Select(_ => new MeshVertex
        {
            Position = Any(size), Normal = Vector3.Normalize(Any(1)), Color = (uint)random.NextInt64(1L << 32), Uv = new Vector2(Any(8).X, Any(1).Y), Bones = (uint)random.Next(), Weights = 0xFF000000,
        }).ToArray();
        var indices = Enumerable.Range(0, 600).Select(_ => random.Next(corners.Length)).ToArray();
        var mesh = m_stage.Assets.LoadNow("things", PackageFile.Write([KeyValuePair.Create<string, Asset>("mesh", new Mesh([.. corners, .. corners], indices, []))])).Find("mesh") as Mesh;
        Assert.Equal(indices, mesh!.Indices);
        Assert.Equal(mesh.Vertices[..200], mesh.Vertices[200..]);
        foreach (var (was, now) in corners.Zip(mesh.Vertices))
        {
            Assert.InRange(Vector3.Distance(was.Position, now.Position), 0, size / 500_000);
            Assert.InRange(Vector3.Distance(was.Normal, now.Normal), 0, 0.001f);
            Assert.InRange(Vector2.Distance(was.Uv, now.Uv), 0, 0.00002f);
            Assert.Equal((was.Color, was.Bones, was.Weights), (now.Color, now.Bones, now.Weights));
        }

        Vector3 Any(float most) => new Vector3(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 2 * most;
    }

    [Fact]
    public void A_damaged_package_gives_one_error_and_the_game_goes_on()
    {
        var file = PackageFile.Write(Assets());
        var errors = new List<string>();
        m_stage.Log.Written += (_, text) => errors.Add(text);
        var random = new Random(1);
        for (var i = 0; i < 300; i++)
        {
            var damaged = (byte[])file.Clone();
            damaged[random.Next(damaged.Length)] ^= (byte)(1 + random.Next(255));
            var load = m_stage.Assets.Load("things", i % 2 == 0 ? damaged : file[..random.Next(file.Length)]);
            Assert.Equal((true, null), (load.Done, load.Package));
            Assert.Contains(load.Error!, Assert.Single(errors), StringComparison.Ordinal);
            errors.Clear();
        }
        Assert.NotNull(m_stage.Assets.Load("things", file).Package);
    }

    [Fact]
    public void A_package_with_nonsense_in_it_is_refused_without_a_crash()
    {
        // Such a file was written by somebody, so its check is right and only its assets are not.
        var sound = Assets().Select(static entry => PackageFile.Pack(entry.Key, entry.Value)).ToList();
        foreach (var asset in sound)
            foreach (var kind in Enum.GetValues<AssetKind>().Append((AssetKind)99))
                foreach (var length in (int[])[0, 3, asset.Length / 2, asset.Length])
                {
                    var load = m_stage.Assets.Load("things", PackageFile.Join([asset with { Kind = kind, Length = length }]));
                    Assert.True(load.Done);
                    Assert.True(load.Package != null ^ load.Error != null);
                }
    }

    [Fact]
    public void Only_what_comes_with_the_program_brings_fonts()
    {
        var file = PackageFile.Write(Assets());
        Assert.Null(m_stage.Assets.Load("things", file).Package!.Find("letters"));
        Assert.NotNull(m_stage.Assets.LoadNow("things", file).Find("letters"));
    }

    [Fact]
    public void A_package_read_beside_the_game_arrives_with_the_next_frame()
    {
        Stage stage = null!;
        stage = new Stage(new StageSettings { RunAside = work => stage.Post(work()) });
        var load = stage.Assets.Load("things", PackageFile.Write(Assets()));
        Assert.Equal((false, 1), (load.Done, load.Progress));
        Assert.Null(stage.Assets.Get<TextAsset>("things:story"));
        stage.Step(0.1f);
        Assert.True(load.Done);
        Assert.Same(load.Package!.Find("story"), stage.Assets.Get<TextAsset>("things:story"));
    }

    [Fact]
    public void A_picture_is_opened_beside_the_game_when_it_is_first_asked_for()
    {
        Stage stage = null!;
        stage = new Stage(new StageSettings { RunAside = work => stage.Post(work()) });
        var pixels = new byte[2 * 1000 * 4];
        new Random(1).NextBytes(pixels);
        var sound = PackageFile.Pack("sound", new Texture(new Picture(2, 1000, pixels)));
        var package = stage.Assets.LoadNow("things", PackageFile.Join([sound, sound with { Name = "cut", Bytes = sound.Bytes[..^8] }]));
        var opened = new List<string>();
        foreach (var picture in package.Assets.Cast<Texture>())
        {
            Assert.Equal((false, 2, 1000), (picture.IsOpen, picture.Width, picture.Height));
            stage.Assets.Open(picture, () => opened.Add($"{picture.Name} {picture.Levels[0].Pixels.Sum(static part => part)}"));
        }
        Assert.Empty(opened);
        stage.Step(0.1f);
        Assert.Equal(["things:cut 0", $"things:sound {pixels.Sum(static part => part)}"], opened);
    }

    [Fact]
    public void What_was_taken_outlives_its_package()
    {
        var package = m_stage.Assets.LoadNow(AssetLibrary.BuiltInPackage, PackageFile.Write(Assets()));
        var story = m_stage.Assets.BuiltIn<TextAsset>("any/story");
        m_stage.Assets.Unload(package);
        Assert.Equal("words", story!.Text);
        Assert.Null(m_stage.Assets.BuiltIn<TextAsset>("any/story"));
    }

    [Theory]
    [InlineData("shop")]
    [InlineData("shop_en_us")]
    public void A_template_that_somebody_holds_still_finds_its_neighbours(string name)
    {
        var package = m_stage.Assets.LoadNow(name, PackageFile.Write(new Dictionary<string, Asset>
        {
            ["colours"] = new Texture(new Picture(1, 1)), ["sign"] = new Template("<object name='Sign'><picture texture='shop:colours'/></object>"),
        }));
        var sign = m_stage.Assets.Get<Template>($"{name}:sign")!;
        m_stage.Assets.Unload(package);
        Assert.NotNull(sign.Make(m_stage).Require<PictureWidget>().Texture);
    }

    /// <summary>On a slow line the large shared ones come last.</summary>
    [Fact]
    public void Packages_that_use_each_other_may_arrive_in_any_order()
    {
        var errors = new List<string>();
        m_stage.Log.Written += (_, text) => errors.Add(text);
        m_stage.Assets.LoadNow("shop", PackageFile.Write(new Dictionary<string, Asset>
        {
            ["shelf"] = new Mesh([default], [0, 0, 0], [new MeshPart(0, 3, "wood:oak"), new MeshPart(0, 3, "wood:none")]),
        }));
        Assert.Empty(errors);
        m_stage.Assets.LoadNow("wood", PackageFile.Write(new Dictionary<string, Asset> { ["oak"] = new Material() }));
        Assert.Equal([m_stage.Assets.Get<Material>("wood:oak"), null], m_stage.Assets.Get<Mesh>("shop:shelf")!.PartMaterials);
        Assert.Contains("'wood:none', which is not there", Assert.Single(errors));
    }

    /// <summary>Whoever finds this red wrote assets in another way: raise the version, and put the new sum here.</summary>
    [Fact]
    public void Assets_are_written_in_another_way_only_under_another_version()
    {
        var plain = new MemoryStream();
        foreach (var asset in Assets().Select(static entry => PackageFile.Pack(entry.Key, entry.Value)))
        {
            // Compressed bytes may differ from one computer to the next.
            using var bytes = new BrotliStream(new MemoryStream(asset.Bytes.ToArray()), CompressionMode.Decompress);
            bytes.CopyTo(plain);
        }
        Assert.Equal("7 70F56494", $"{PackageFile.Version} {Convert.ToHexString(SHA256.HashData(plain.ToArray()))[..8]}");
    }

    private static IEnumerable<KeyValuePair<string, Asset>> Assets() => new Dictionary<string, Asset>
    {
        ["any/story"] = new TextAsset("words"),
        ["colours"] = new Texture(new Picture(1, 1, [1, 2, 3, 4])),
        ["paint"] = new Material { Surface = Surface.Glow, Shine = 0.5f, Wrap = false, TextureName = "things:colours" },
        ["atlas"] = new Atlas(new Texture(new Picture(1, 1)), [new Sprite("dot", 0, 0, 1, 1, 1, 2, 3, 4, 5)]),
        ["mesh"] = new Mesh(
            [default, new MeshVertex { Position = Vector3.UnitX }, default], [0, 1, 2], [new MeshPart(0, 3, "things:paint")], [new Bone("Arm", -1, Vector3.One, Quaternion.Identity)])
        {
            Coarse = new Mesh([default], [0, 0, 0], [new MeshPart(0, 3, "things:paint")]),
        },
        ["moves"] = new ClipSet([new Clip("Wave", 1, true, [new ClipTrack("Arm", "rot.z", KeyCurve.Smooth, [new ClipKey(0, 0), new ClipKey(0.5f, 30)])], [])]),
        ["click"] = new Sound([5, -5], 1, 44100),
        ["letters"] = new Font([1, 2]),
        ["light"] = new Shader([3]),
        ["shade"] = new ShadowPicture(2, 1, [7, 255]),
        ["thing"] = new Template("<object name='Thing'/>"),
    };
}
