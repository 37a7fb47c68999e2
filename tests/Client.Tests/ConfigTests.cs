using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

public sealed class ConfigTests : IDisposable
{
    private const string SOURCE = """
        <Config>
          <!-- Where to begin -->
          <Entry name="zone" type="string" value="london"/>

          <List name="packages" type="string">
            <Package value="old"/>
            <Package value="kept"/>
          </List>
        </Config>

        """;

    private readonly string m_folder = Directory.CreateTempSubdirectory().FullName;
    private readonly List<string> m_log = [];
    private readonly Config m_config;

    public ConfigTests()
    {
        var stage = ClientStage.Make();
        stage.Log.Written += (level, text) => m_log.Add($"{level} {text}");
        App.Start(stage, new Platform { Sockets = null!, Web = null!, Timers = null!, Files = null!, Device = null!, Sources = m_folder });
        m_config = stage.Create("Config").Add<Config>();
    }

    private string Source => Path.Combine(m_folder, Config.PATH);

    [Theory]
    [InlineData("the last one counts", """<Entry name="k" type="int" value="5"/><Entry name="k" type="int" value=" +7 "/>""", 7)]
    [InlineData("no number", """<Entry name="k" type="int" value="abc"/>""", -1)]
    [InlineData("no such type", """<Entry name="k" type="Int" value="5"/>""", -1)]
    [InlineData("another type", """<Entry name="k" type="string" value="5"/>""", -1)]
    [InlineData("too deep", """<Group><Entry name="k" type="int" value="5"/></Group>""", -1)]
    public void Unsound_entries_are_passed_over_one_by_one(string why, string entries, int value)
    {
        Assert.True(m_config.ParseConfig($"""<Config>{entries}<Entry name="next" type="float" value="1.5"/></Config>"""), why);
        Assert.Equal((value, 1.5f), (m_config.GetValue("k", -1), m_config.GetValue("next", 0f)));
    }

    [Fact]
    public void A_later_document_replaces_only_what_it_names()
    {
        Assert.True(m_config.ParseConfig("""
            <Config>
              <Entry name="a" type="string" value="old"/><Entry name="b" type="string" value="old"/><Entry name="c" type="bool" value=" TRUE "/>
              <List name="list" type="int"><A value="1"/><B value="2"/></List>
              <Dict name="map" type="int"><A key="x" value="1"/></Dict>
            </Config>
            """));
        Assert.True(m_config.ParseConfig("""
            <Config>
              <Entry name="a" type="string" value="new"/><Entry name="b" type="string" value=""/>
              <List name="list" type="int"><A value="3"/><A value="two"/></List>
              <Dict name="map" type="int"><A key="x" value="2"/><A key="x" value="3"/></Dict>
            </Config>
            """));
        Assert.True(m_config.ParseConfig("""<Other><Entry name="a" type="string" value="other"/></Other>"""));
        Assert.False(m_config.ParseConfig("<Config>"));
        Assert.Equal(("new", "old", true), (m_config.GetValue("a", ""), m_config.GetValue("b", ""), m_config.GetValue("c", false)));
        Assert.Equal([1, 2], m_config.GetList<int>("list")!);
        Assert.Equal(1, m_config.GetDictionary<int>("map")!["x"]);
        Assert.Null(m_config.GetList<string>("list"));
    }

    [Fact]
    public void Developers_change_the_sources_and_nothing_else_in_them()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Source)!);
        File.WriteAllText(Source, SOURCE);
        Assert.True(Config.SetValue("zone", "paris & rome"));
        Assert.True(Config.SetList("packages", "Package", ["new", "", "kept", "new"]));
        Assert.False(Config.SetValue("packages", "x"));
        Assert.Equal(
            SOURCE.Replace("london", "paris &amp; rome").Replace("\"kept\"", "\"new\"").Replace("\"old\"", "\"kept\""),
            File.ReadAllText(Source));
        Assert.Equal("Warning [Config] could not find entry packages", m_log[^1]);
    }

    [Fact]
    public void A_change_that_is_not_saved_is_no_success()
    {
        Assert.False(Config.SetValue("zone", "paris"));
        Assert.StartsWith($"Error [Config] Could not load XML file at : {Source} with error: ", m_log[^1]);
        Assert.False(File.Exists(Source));
    }

    public void Dispose()
    {
        m_config.Object.Destroy();
        App.stage.Step(0);
        Directory.Delete(m_folder, recursive: true);
    }
}
