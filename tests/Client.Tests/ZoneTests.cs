using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What a zone's layout makes, and what is left of it when the player goes on.</summary>
public sealed class ZoneTests : IDisposable
{
    private readonly PackageSource m_source = new();
    private readonly ZoneManager m_zones;

    public ZoneTests()
    {
        m_source.Offer("park", PackageSource.Hash('1'), new Dictionary<string, Asset> { ["tree"] = new Template("""<object name="Tree"/>""") });
        m_source.Start();
        m_zones = m_source.Wire.Stage.Create("Zones").Add<ZoneManager>();
        m_zones.Init();
    }

    private Stage Stage => m_zones.Stage;

    public void Dispose() => m_source.Dispose();

    [Fact]
    public void One_bad_entry_leaves_the_others_alone()
    {
        Build("park",
            new ZoneLayoutCondition { id = "early", type = "none yet", group = "rain" }, new ZoneLayoutCondition { id = "lost", group = "snow" },
            new ZoneLayoutAdd { id = "gone", asset = "park:gone" }, new ZoneLayoutInteractiveObject { id = "gone" },
            new ZoneLayoutAdd { id = "tree", asset = "park:tree" }, new ZoneLayoutAdd { id = "tree", asset = "park:tree" }, new ZoneLayoutInteractiveObject { id = "tree", radius = 2 },
            Spawn("gate", 1), Spawn("gate", 2), Spawn("default", 3),
            new ZoneLayoutConditionGroup { id = "rain" }, new ZoneLayoutConditionGroup { id = "rain" }, new ZoneLayoutAction { id = "bell", type = "PlaySound" });
        Assert.Equal("bell default early gate gate1 rain tree", string.Join(' ', m_zones.mainLayer!.objects.Keys.Order(StringComparer.Ordinal)));
        Assert.Equal(2, m_zones.mainLayer.objects["tree"].Get<SphereCollider>()!.Radius);
        Assert.Equal([1, 3, 3], new[] { "gate", "nowhere", null }.Select(name => m_zones.GetSpawnPoint(name).X));
        Assert.Equal(8, m_source.Wire.Log.Count(static line => line.StartsWith("Warning [ZoneManager]", StringComparison.Ordinal)));
    }

    [Fact]
    public void What_a_zone_is_made_of_stays_until_the_player_leaves()
    {
        Build("park", new ZoneLayoutAdd { id = "tree", asset = "park:tree" });
        m_source.Step(100);
        Assert.True(PackageManager.instance!["park"]!.ready);
        m_zones.Teardown();
        m_source.Step(61);
        Assert.False(PackageManager.instance["park"]!.ready);
    }

    [Fact]
    public void Only_what_shall_last_goes_along_to_the_next_zone()
    {
        m_zones.Setup(new ZoneModel { name = "left at once", layout = [new ZoneLayoutAdd { id = "old tree", asset = "park:tree" }] }, null);
        Build("first", new ZoneLayoutAdd { id = "tree", asset = "park:tree" });
        m_zones.CreateZoneLayer([], "flags", null, null, dontDestroyOnUnload: true);
        m_zones.CreateZoneLayer([], "balloons", null, null, dontDestroyOnUnload: false);
        // A layer that takes another one away as it comes.
        m_zones.CreateZoneLayer([], "wind", _ => m_zones.RemoveZoneLayer("leaves"), null, dontDestroyOnUnload: false);
        m_zones.CreateZoneLayer([], "leaves", null, null, dontDestroyOnUnload: false);
        m_source.Step(2);
        Assert.Equal("balloons first flags wind", Layers);
        Build("second");
        Assert.Equal("flags second", Layers);
        Assert.True(m_zones.HasZoneLayer("flags"));
        // Two of one name, as when a mission is begun anew.
        m_zones.CreateZoneLayer([], "flags", null, null, dontDestroyOnUnload: false);
        m_source.Step(2);
        m_zones.RemoveZoneLayer("flags");
        m_zones.RemoveZoneLayer("flags");
        m_source.Step(1);
        Assert.Equal("second", Layers);
    }

    /// <summary>A game for two is played there meanwhile, and on a slow line the things of missions come long after the player.</summary>
    [Fact]
    public void What_comes_to_a_hidden_zone_is_hidden_too()
    {
        Build("park");
        Add("on its way");
        m_zones.HideZone();
        Add("begins meanwhile");
        m_source.Step(1);
        Assert.Equal("", Layers);
        m_source.Step(10);
        Assert.Equal("", Layers);
        m_zones.ShowZone();
        Assert.Equal("begins meanwhile on its way park", Layers);

        void Add(string name) => m_zones.CreateZoneLayer([new ZoneLayoutAdd { id = name, asset = "park:tree" }], name, null, null, dontDestroyOnUnload: false);
    }

    /// <summary>
    /// One volume reaches from -2 to 2, the other from 0 to 4. Each case: where the player goes, and where the camera then stands.
    /// </summary>
    [Theory]
    [InlineData("-5 -1 1 3 9", "0 5 8 8 0")]
    [InlineData("-1 1 -1 9", "5 8 5 0")]
    public void The_camera_goes_from_volume_to_volume_and_back(string places, string camera)
    {
        var eye = Stage.Create("Camera");
        eye.Add<Camera>();
        eye.Add<CameraController>();
        var player = Stage.Create("Player");
        player.Tag = PlayerAvatar.LOCAL_PLAYER_TAG;
        player.Add<SphereCollider>().Radius = 0.1f;
        player.Position = new Vector3(-9, 0, 0);
        m_zones.Setup(new ZoneModel
        {
            cameraState = new CameraState { fov = 30 }, cameraBounds = new CameraBounds { xMin = 8, xMax = -8 },
            layout = [Volume("first", 0, 5), Volume("second", 2, 50)],
        }, null);
        m_source.Step(3);
        var seen = new List<float>();
        foreach (var place in places.Split(' '))
        {
            player.Position = new Vector3(int.Parse(place, System.Globalization.CultureInfo.InvariantCulture), 0, 0);
            m_source.Step(130);
            seen.Add(eye.Position.X);
        }
        Assert.Equal(camera, string.Join(' ', seen));

        // Each value moves in its own time.
        player.Position = new Vector3(-1, 0, 0);
        m_source.Step(53);
        Assert.Equal(2.5f, eye.Position.X, 0.2f);
        Assert.Equal(45, eye.Get<Camera>()!.Angle);
        // A keyboard covers a fifth of the window.
        eye.Get<Camera>()!.Viewport = new Rect(0, 0.2f, 1, 0.8f);
        m_source.Step(1);
        Assert.Equal(36, eye.Get<Camera>()!.Angle);

        static ZoneLayoutCamera Volume(string id, float at, float camera) => new()
        {
            id = id, fov = 45, transform = new TransformModel { translate = new Vector3Model { x = at }, scale = Vector3.One.ToVector3Model() }, position = new Vector3Model { x = camera },
            collider = new ColliderModel { type = ColliderModel.ColliderType.Box, size = new Vector3Model { x = 3.8f, y = 2, z = 2 } },
            inPosition = new CameraTransitionModel { duration = 1, easing = Foundation.EasingType.LINEAR },
        };
    }

    private string Layers => string.Join(' ', Stage.Lookup.All<ZoneLayer>().Select(static layer => layer.layerName).Order(StringComparer.Ordinal));

    private static ZoneLayoutSpawn Spawn(string id, float x) => new() { id = id, position = new Vector3Model { x = x } };

    private void Build(string name, params ZoneLayoutDataModel[] layout)
    {
        m_zones.Setup(new ZoneModel { name = name, layout = layout }, null);
        for (var i = 0; !m_zones.ready; i++)
        {
            Assert.True(i < 50);
            m_source.Step(1);
        }
    }
}
