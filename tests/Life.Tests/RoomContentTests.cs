using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>The homes that players buy, as they stand in the world: each city has three.</summary>
[Collection("One game at a time")]
public sealed class RoomContentTests
{
    /// <summary>Where the back wall stands in all rooms: furniture keeps its place when a room grows.</summary>
    private const float Back = -2.5f;

    private readonly Stage m_stage = new(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly) });

    public RoomContentTests()
    {
        TestGame.LoadContent(m_stage);
    }

    /// <summary>Width and depth in metres, then what the room costs and whether furniture stays when one moves in.</summary>
    [Theory]
    [InlineData(1, 6, 5, "250 False")]
    [InlineData(2, 6, 8, "1200 True")]
    [InlineData(3, 10, 8, "4000 False")]
    public void Rooms_of_a_size_are_alike_in_every_city(int size, float width, float depth, string terms)
    {
        var offers = XElement.Parse(m_stage.Assets.Get<TextAsset>("data:rooms")!.Text).Elements("Room").ToDictionary(static room => (string)room.Attribute("name")!);
        Assert.Equal(3 * TestGame.Cities.Length, offers.Count);
        foreach (var city in TestGame.Cities)
        {
            var name = $"{city}-room-{size}";
            var offer = offers[name];
            Assert.Equal(size == 1 ? "" : $"{city}-room-{size - 1}", (string?)offer.Attribute("upgradeFrom"));
            Assert.Equal(terms, $"{(int?)offer.Attribute("price")} {(bool?)offer.Attribute("retainLayout")}");
            var zone = XDocument.Load(Path.Combine(TestGame.ReadMetadata("World"), "zones", name + ".xml")).Root!;
            Assert.Equal(city, (string?)zone.Attribute("zoneGroup"));
            var actions = zone.Descendants("action").Select(static action => $"{(string?)action.Element("type")} {(string?)action.Element("data")}");
            Assert.Equal(size == 3 ? [$"EnterRoom {city}-landing"] : [$"EnterRoom {city}-landing", $"UpgradePlayerRoom {city}-room-{size + 1}"], actions);
            var things = zone.Descendants("add").Select(Place).ToList();
            m_stage.Step(1 / 60f);
            CheckSurfaces(name, width / 2, Back + depth);
            things.ForEach(static thing => thing.Destroy());
            m_stage.Step(1 / 60f);
        }
    }

    private SceneObject Place(XElement node)
    {
        var thing = m_stage.Assets.Get<Template>((string)node.Element("asset")!)!.Make(m_stage);
        var place = node.Element("transform")!.Element("translate")!;
        thing.Position = new Vector3(Read("x"), Read("y"), Read("z"));
        return thing;

        float Read(string axis) => float.Parse((string)place.Element(axis)!, CultureInfo.InvariantCulture);
    }

    /// <summary>Furniture finds its place by rays at the layer "RoomCollision".</summary>
    private void CheckSurfaces(string room, float side, float front)
    {
        foreach (var z in (float[])[Back + 0.05f, front - 0.05f])
        {
            Check(new Vector3(0, 1.5f, z), Vector3.UnitX, side, Tags.RoomWall);
            Check(new Vector3(0, 1.5f, z), -Vector3.UnitX, side, Tags.RoomWall);
            Check(new Vector3(side - 0.05f, 1.5f, z), -Vector3.UnitY, 1.5f, Tags.RoomFloor);
        }
        Check(new Vector3(side - 0.2f, 1.5f, 0), -Vector3.UnitZ, -Back, Tags.RoomWall);
        Check(new Vector3(0.2f - side, 1.5f, 0), -Vector3.UnitZ, -Back, Tags.RoomWall);
        Assert.False(Hit(new Vector3(0, 1.5f, front + 0.05f), -Vector3.UnitY, out _), $"{room} has a floor for furniture where nobody sees it");
        Assert.All(m_stage.Lookup.All<Collider>().Where(static collider => collider.Object.Layer == Layers.RoomCollision), static collider => Assert.Contains(collider.Object.Tag, (string[])[Tags.RoomFloor, Tags.RoomWall]));

        void Check(Vector3 from, Vector3 way, float distance, string tag)
        {
            Assert.True(Hit(from, way, out var hit), $"{room} is open at {from} towards {way}");
            Assert.Equal($"{room} {tag} {distance:0.00} -1", $"{room} {hit.Collider.Object.Tag} {hit.Distance:0.00} {Vector3.Dot(hit.Normal, way):0}");
        }
    }

    private bool Hit(Vector3 from, Vector3 way, out RayHit hit) => m_stage.Physics.Raycast(new Ray(from, way), out hit, 20, Layers.Mask(Layers.RoomCollision));
}
