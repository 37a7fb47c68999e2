using Nuvra.Client.Data;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

/// <summary>The scripts inside the records of zones, missions and photos.</summary>
public class ScriptTests
{
    private readonly List<string> m_log = [];

    public ScriptTests() => ClientStage.Make().Log.Written += (level, text) => m_log.Add($"{level} {text}");

    /// <summary>Each case: a script, the nodes read from it, field of view and following of its camera.</summary>
    [Theory]
    [InlineData("", "", 0f, false)]
    [InlineData("[camera][state/][/camera]", "", 30f, true)]
    [InlineData("\uFEFF[layout][spawn][id]a[/id][/spawn][Add/][unknown/][spawn/][cgroup/][/layout][layout][add/][/layout]", "spawn spawn cgroup", 0f, false)]
    public void Zones_take_what_they_know_from_their_script(string script, string nodes, float fov, bool follows)
    {
        var zone = Read<ZoneModel>(script);
        Assert.Equal(nodes, string.Join(' ', zone.layout.Select(static node => node.nodeTypeName)));
        Assert.Equal((fov, follows, ""), (zone.cameraState.fov, zone.cameraState.followPlayer, zone.script));
        Assert.Empty(m_log);
    }

    /// <summary>The record comes all the same, keeps its script, and one line tells of it.</summary>
    [Theory]
    [InlineData("[layout][spawn/][add][id]tree[/id][/add][/layout]")]
    [InlineData("[layout][spawn][/layout]")]
    [InlineData("[location]a[b]c[/location]")]
    public void A_script_that_cannot_be_read_costs_only_itself(string script)
    {
        var mission = Read<MissionModel>(script + "[layers][layer][layout][add/][/layout][/layer][/layers]");
        Assert.Equal("it", mission.name);
        Assert.NotEqual("", mission.script);
        Assert.StartsWith("Error Error while extracting scriptData for MissionModel(it) - ", Assert.Single(m_log), StringComparison.Ordinal);
        var zone = Read<ZoneModel>(script + "[layout][add/][/layout]");
        Assert.Empty(zone.layout);
    }

    [Fact]
    public void Zones_and_missions_come_back_as_they_were_written()
    {
        const string layout = "[layout]" +
            "[add][id]a & b[/id][asset]p:tree[/asset][transform][translate][x]1.5[/x][/translate][/transform][/add]" +
            "[camera][id]c[/id][ipos][delay]1[/delay][easing]OUT_CUBIC[/easing][/ipos][ofov][duration]2[/duration][/ofov][/camera]" +
            "[interactive][hasCollider]false[/hasCollider][collider][type]sphere[/type][/collider][/interactive]" +
            "[interactive][hasCollider]true[/hasCollider][collider][type]sphere[/type][radius]2[/radius][size][x]9[/x][/size][/collider][/interactive]" +
            "[cgroup][op]Or[/op][/cgroup][cgroup][op]xor[/op][/cgroup][tutorial][mode]message[/mode][text]hi[/text][/tutorial][/layout]";
        var nodes = layout.Replace("&", "&amp;", StringComparison.Ordinal);
        var zone = Again(Read<ZoneModel>($"[camera][bounds][xmin]5[/xmin][xmax]-5[/xmax][/bounds][/camera]{nodes}"));
        CheckLayout(zone.layout);
        zone.cameraBounds.Normalize();
        Assert.Equal((-5f, 5f), (zone.cameraBounds.xMin, zone.cameraBounds.xMax));

        var mission = Again(Read<MissionModel>(
            $"[goals][goal][target]3[/target][/goal][x][progEvent]wave[/progEvent][/x][/goals][layers][any][zone]global[/zone]{nodes}[/any][/layers]" +
            "[category]GAMES[/category][expires]true[/expires][expiration]1500[/expiration][duration]5000[/duration][hideEnd]true[/hideEnd]"));
        Assert.Equal(["3 ", "0 wave"], mission.goals.Select(static goal => $"{goal.target} {goal.progressEvent}"));
        Assert.Equal("global", Assert.Single(mission.layers).zone);
        CheckLayout(mission.layers[0].layout);
        Assert.Equal((MissionModel.Category.Games, true, false, true), (mission.category, mission.expires, mission.hideStartMessage, mission.hideEndMessage));
        Assert.Equal((DateTime.UnixEpoch.AddSeconds(1.5), TimeSpan.FromSeconds(5)), (mission.expiration, mission.duration));
        Assert.Empty(m_log);
    }

    [Theory]
    [InlineData("Fish & chips <3", "Fish & chips <3", 0)]
    [InlineData("Pier [2", "", 1)]
    public void Photos_know_where_they_were_taken(string location, string read, int errors)
    {
        var script = new PhotoModel { location = location, zoneGroup = "viz" }.WriteScriptData();
        Assert.StartsWith("\uFEFF[location]", script, StringComparison.Ordinal);
        var photo = Read<PhotoModel>(script);
        Assert.Equal((read, errors == 0 ? "viz" : "", errors == 0 ? "" : script), (photo.location, photo.zoneGroup, photo.script));
        Assert.Equal(errors, m_log.Count);
    }

    private static void CheckLayout(ZoneLayoutDataModel[] layout)
    {
        var add = Assert.IsType<ZoneLayoutAdd>(layout[0]);
        Assert.Equal(("a & b", 1.5f, 0f), (add.id, add.transform.translate.x, add.transform.scale.x));
        var camera = Assert.IsType<ZoneLayoutCamera>(layout[1]);
        Assert.Equal((1f, EasingType.OUT_CUBIC, 0f, 2f), (camera.inPosition.delay, camera.inPosition.easing, camera.inFov.duration, camera.outFov.duration));
        var colliders = layout.OfType<ZoneLayoutInteractiveObject>().Select(static node => (node.collider.type, node.collider.radius, node.collider.size.x));
        Assert.Equal([(ColliderModel.ColliderType.Box, 0, 0), (ColliderModel.ColliderType.Sphere, 2, 0)], colliders);
        Assert.Equal(["Or", "And"], layout.OfType<ZoneLayoutConditionGroup>().Select(static node => $"{node.op}"));
        var hint = Assert.IsType<ZoneLayoutTutorial>(layout[^1]);
        Assert.Equal((ZoneLayoutTutorial.Mode.Message, "hi"), (hint.mode, hint.text));
    }

    private static T Read<T>(string script) => new { name = "it", script }.AsJSON().AsModel<T>()!;

    private static T Again<T>(T record) => record.AsJSON().AsModel<T>()!;
}
