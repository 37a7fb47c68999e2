using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Engine;
using Nuvra.Protocol;

namespace Nuvra.Packer;

/// <summary>Builds the zones of the world as players find them, and works out the shadows on their ground.</summary>
/// <param name="stage">A stage that knows the classes in templates.</param>
internal sealed class ZoneShadows(Stage stage)
{
    /// <summary>A shadow is called like the template with the ground, and this.</summary>
    public const string Ending = "_shadow";

    /// <summary>The packages whose things stand in a zone.</summary>
    public static IEnumerable<string> PackagesOf(string file) =>
        Placed(file).Select(static thing => thing.Element("asset")!.Value).Select(static id => id[..Math.Max(0, id.IndexOf(':'))]).Distinct();

    /// <summary>The template with a zone's ground, "package:name", what stands for the shadow on it, and the shadow itself; null if there is none.</summary>
    public (string Ground, string Key, Func<ShadowPicture> Bake)? Find(string file)
    {
        var things = new List<(SceneObject Top, XElement Place)>();
        foreach (var thing in Placed(file))
            // What is wrong with a template is reported when its package is checked, which needs the shadow.
            if (stage.Assets.Get<Template>(thing.Element("asset")!.Value) is { } template)
                things.Add((new TemplateReader(stage, static (_, _, _, _) => { }).Read(template), thing.Element("transform")!));
        if (things.Find(static thing => Parts<GroundShadow>(thing.Top).Any()) is not { Top: { } ground } floor)
            return null;
        Put(floor.Top, floor.Place);
        var baker = new ShadowBaker(Parts<GroundShadow>(ground).First());
        foreach (var (top, place) in things)
        {
            // The same template may stand in several places.
            Put(top, place);
            foreach (var mesh in Parts<MeshRenderer>(top))
                baker.Add(mesh);
        }
        var light = things.SelectMany(static thing => Parts<ZoneLight>(thing.Top)).FirstOrDefault()?.KeyDirection ?? new Lighting().KeyDirection;
        return (floor.Place.Parent!.Element("asset")!.Value, baker.Describe(light), () => baker.Bake(light));
    }

    private static IEnumerable<XElement> Placed(string file) => ZoneFile.Read(file).Element("layout")?.Elements("add") ?? [];

    private static void Put(SceneObject thing, XElement place)
    {
        thing.Position = Read("translate");
        thing.Euler = Read("rotate");
        thing.LocalScale = Read("scale");

        Vector3 Read(string name) => new(Number(name, "x"), Number(name, "y"), Number(name, "z"));
        float Number(string name, string axis) => float.Parse(place.Element(name)!.Element(axis)!.Value, CultureInfo.InvariantCulture);
    }

    /// <summary>The components that will work once the objects wake.</summary>
    public static IEnumerable<T> Parts<T>(SceneObject thing) where T : Component =>
        thing.GetAll<T>(withInactive: true).Where(static part => part.Enabled && IsActive(part.Object));

    private static bool IsActive(SceneObject? thing) => thing == null || thing.Active && IsActive(thing.Parent);
}
