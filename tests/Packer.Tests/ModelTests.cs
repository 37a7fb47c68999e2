using System.Numerics;
using System.Text;
using Nuvra.Engine;

namespace Nuvra.Packer.Tests;

public class ModelTests
{
    private const string Skeleton = """
        <skeleton>
          <bone name="Body" at="0 0 0">
            <bone name="Arm_L" at="-1 1 0"><bone name="Hand_L" at="-2 1 0" soft="0.1"/></bone>
            <bone name="Arm_R" at="1 1 0"><bone name="Hand_R" at="2 1 0" soft="0.1"/></bone>
          </bone>
        </skeleton>
        """;

    [Theory]
    [InlineData("""<ball radius="1"/>""", 4.19f)]
    [InlineData("""<ball radius="1" scale="2 1 -0.5" rot="10 20 30"/>""", 4.19f)]
    [InlineData("""<box size="1 2 3" round="0.05"/>""", 6)]
    [InlineData("""<cylinder radius="1" height="2"/>""", 6.28f)]
    [InlineData("""<torus radius="2" thickness="0.5"/>""", 9.87f)]
    [InlineData("""<tube points="0 0 0, 0 4 0" radii="0.5" ends="0.01"/>""", 3.14f)]
    [InlineData("""<lathe corners="sharp" profile="0 2, 1 2, 1 0, 0 0"/>""", 6.28f)]
    [InlineData("""<extrude path="M0 0 H100 V50 H50 V100 H0Z" depth="1" detail="3"/>""", 0.75f)]
    [InlineData("""<mirror><ball pos="-3 0 0" radius="1"/></mirror>""", 8.38f)]
    [InlineData("""<repeat count="3" step="3 0 0" grow="0.5"><ball radius="1"/></repeat>""", 4.77f)]
    [InlineData("""<box size="1 2 1" taper="0.5"/>""", 1.17f)]
    public void ShapesEncloseTheirVolumeWithTheOutsideOut(string shape, float volume)
    {
        var mesh = Read($"<model detail=\"2\">{shape}</model>");

        var enclosed = 0f;
        for (var i = 0; i < mesh.Indices.Length; i += 3)
        {
            var (a, b, c) = (mesh.Vertices[mesh.Indices[i]], mesh.Vertices[mesh.Indices[i + 1]], mesh.Vertices[mesh.Indices[i + 2]]);
            // Positive only where the corners run clockwise for who looks from outside.
            enclosed += Vector3.Dot(a.Position, Vector3.Cross(b.Position, c.Position)) / 6;
        }
        Assert.InRange(enclosed, volume * 0.93f, volume * 1.02f);
    }

    [Fact]
    public void NormalsStandUprightOnAStretchedSurface()
    {
        var radius = new Vector3(3, 1, 0.5f);
        var mesh = Read("""<model><group scale="3 1 0.5"><ball radius="1"/></group></model>""");

        Assert.All(mesh.Vertices, vertex =>
            Assert.InRange(Vector3.Dot(vertex.Normal, Vector3.Normalize(vertex.Position / radius / radius)), 0.999f, 1.001f));
    }

    [Fact]
    public void PaintedLightComesFromAboveForWhoeverLooks()
    {
        var mesh = Read("""<model light="1"><ball radius="1" color="#FFFFFF" bottom="#FFFFFF"/></model>""");

        Assert.Equal(At(Vector3.UnitZ), At(-Vector3.UnitZ));
        Assert.True(At(Vector3.UnitY) > At(Vector3.UnitX) && At(Vector3.UnitX) > At(-Vector3.UnitY));

        uint At(Vector3 normal) => mesh.Vertices.MaxBy(vertex => Vector3.Dot(vertex.Normal, normal)).Color & 0xFF;
    }

    [Fact]
    public void TheSurfaceFollowsOneBoneAfterTheOther()
    {
        var mesh = Read("""<model skeleton="s"><mirror><tube bones="Arm_L Hand_L" points="-1 1 0, -3 1 0" radii="0.1" detail="4"/></mirror></model>""");

        var mixed = 0;
        foreach (var vertex in mesh.Vertices)
        {
            var shares = new Dictionary<string, int>();
            for (var i = 0; i < 4; i++)
                if ((vertex.Weights >> i * 8 & 255) is > 0 and var weight)
                    shares.Add(mesh.Bones[(int)(vertex.Bones >> i * 8 & 255)].Name, (int)weight);
            Assert.Equal(255, shares.Values.Sum());
            var side = vertex.Position.X < 0 ? "_L" : "_R";
            var along = MathF.Abs(vertex.Position.X);
            if (along < 1.9f)
                Assert.Equal(["Arm" + side], shares.Keys);
            else if (along > 2.1f)
                Assert.Equal(["Hand" + side], shares.Keys);
            else
                mixed += shares.Count - 1;
        }
        Assert.NotEqual(0, mixed);
    }

    [Theory]
    [InlineData("<pall/>", "<pall> is unknown")]
    [InlineData("""<ball/>""", "<ball> needs radius")]
    [InlineData("""<ball radius="1 2"/>""", "one number or three")]
    [InlineData("""<ball radius="-1"/>""", "more than 0")]
    [InlineData("""<ball radius="big"/>""", "'big' is no number")]
    [InlineData("""<ball radius="1" colour="#FF0000"/>""", "<ball> has no colour")]
    [InlineData("""<ball radius="1" color="red"/>""", "'red' is no colour")]
    [InlineData("""<ball radius="1" bones="Arm_L"/>""", "Bones need a model with a skeleton")]
    [InlineData("""<tube points="0 0 0" radii="1"/>""", "at least 2 points")]
    [InlineData("""<extrude path="circle" depth="1"/>""", "needs path")]
    [InlineData("""<use model="nobody"/>""", "nobody.model.xml")]
    [InlineData("""<use model="test"/>""", "cannot use itself")]
    [InlineData("""<ball radius="1">""", "does not match")]
    public void FaultsAreReportedWithTheirLine(string shape, string text)
    {
        var package = new Package($"<model>\n  <ball radius=\"1\"/>\n  {shape}\n</model>");

        new ModelReader(package).Read(Package.Path);

        var (line, message) = Assert.Single(package.Faults);
        Assert.Contains(text, message);
        Assert.InRange(line, 3, text == "does not match" ? 4 : 3);
    }

    [Fact]
    public void ADenseModelGetsACoarseFormWithTheSameParts()
    {
        var package = new Package("""<model><ball radius="1" detail="2"/><box material="plastic" size="1 1 1"/></model>""");
        new ModelImporter().Import(new SourceFile(Package.Path, "thing", []), package);
        var mesh = Assert.IsType<Mesh>(package.Added);
        Assert.Equal(mesh.Parts.Select(static part => part.Material), mesh.Coarse!.Parts.Select(static part => part.Material));
        Assert.InRange(mesh.Coarse.Indices.Length, mesh.Indices.Length / 3, mesh.Indices.Length * 2 / 3);

        package = new Package("""<model><box size="1 1 1"/></model>""");
        new ModelImporter().Import(new SourceFile(Package.Path, "thing", []), package);
        Assert.Null(Assert.IsType<Mesh>(package.Added).Coarse);
    }

    private static Mesh Read(string model)
    {
        var package = new Package(model);
        var mesh = new ModelReader(package).Read(Package.Path);
        Assert.Empty(package.Faults);
        return mesh;
    }

    private sealed class Package(string model) : IPackageBuilder
    {
        public const string Path = "/test.model.xml";

        public List<(int Line, string Text)> Faults { get; } = [];

        public string Name => "test";

        public string FindFont(string file) => file;

        public string FindShared(string file) => file;

        public byte[] Read(string path) => path switch
        {
            Path => Encoding.UTF8.GetBytes(model),
            "/s.skeleton.xml" => Encoding.UTF8.GetBytes(Skeleton),
            _ => throw new FileNotFoundException($"There is no {path}"),
        };

        public Asset? Added { get; private set; }

        public string? FindText(string key) => null;

        public void Add(string assetName, Asset asset) => Added = asset;

        public void Fault(string path, int line, int column, string text) => Faults.Add((line, text));
    }
}
