using System.Numerics;

namespace Nuvra.Engine.Tests;

public class TemplateTests
{
    private readonly Stage m_stage = new(new StageSettings { Catalog = new ComponentCatalog(typeof(TemplateTests).Assembly) });
    private readonly List<string> m_log = [];

    public TemplateTests() => m_stage.Log.Written += (_, text) => m_log.Add(text);

    [Fact]
    public void Objects_get_poses_components_values_and_references()
    {
        var chunk = Make("""
            <object name="Chunk" layer="ui">
              <object name="Robot" pos="4 0 0" rot="0 180 0" scale="2">
                <Sample speed="1.5" count="3" title="Hi" color="#FF8000" way="1 2 3" mode="second" names="a b" leader="../Leader" top="/" all="/Chunk/Leader .">
                  <points><point x="1"/><point x="2" goal="../Leader"/></points>
                  <lines><line>One, two</line><line>Three</line></lines>
                </Sample>
              </object>
              <object name="Leader" pos="6 2" active="false"><Sample enabled="false"/></object>
            </object>
            """);
        var robot = chunk.Child("Robot")!;
        var sample = robot.Require<Sample>();
        Assert.Equal(new Vector3(4, 0, 0), robot.LocalPosition);
        Assert.Equal(new Vector3(0, 180, 0), robot.LocalEuler);
        Assert.Equal(new Vector3(2), robot.LocalScale);
        Assert.Equal(Layers.Interface, robot.Layer);
        Assert.Equal((1.5f, 3, "Hi", new Color(1, 128 / 255f, 0), new Vector3(1, 2, 3), SampleMode.Second), (sample.Speed, sample.Count, sample.Title, sample.Color, sample.Way, sample.Mode));
        Assert.Equal(["a", "b"], sample.Names);
        Assert.Equal([1, 2], sample.Points.Select(point => point.X));
        Assert.Same(chunk.Child("Leader"), sample.Points[1].Goal);
        Assert.Equal(["One, two", "Three"], sample.Lines);
        Assert.Same(chunk.Child("Leader")!.Get<Sample>(), sample.Leader);
        Assert.Same(chunk, sample.Top);
        Assert.Equal([chunk.Child("Leader")!, robot], sample.All);
        Assert.False(chunk.Child("Leader")!.Active);
        Assert.False(sample.Leader!.Enabled);
        Assert.Empty(m_log);
    }

    [Fact]
    public void A_nested_template_can_be_changed_from_outside()
    {
        Add("button", """<object name="Button"><Sample speed="1" title="Old"/><Sample speed="2"/><object name="Label"><Sample title="Text" leader=".."/></object></object>""");
        var panel = Make("""
            <object name="Panel" layer="ui">
              <object name="Yes" use="test:button" pos="5 0 0">
                <Sample title="New"/><Sample speed="3"/><Sample speed="4"/>
                <object name="Label"><Sample title="Yes!"/></object>
                <object name="Icon"/>
              </object>
              <object name="No" use="test:button"><object name="Label" as="NoLabel"><Sample title="No!"/></object></object>
              <object name="Later" use="test:button"><object name="Label/Dot"/></object>
            </object>
            """);
        var yes = panel.Child("Yes")!;
        Assert.Equal([("New", 1), ("", 3), ("", 4)], yes.Components.Cast<Sample>().Select(static sample => (sample.Title, sample.Speed)));
        Assert.Equal("Yes!", yes.Child("Label")!.Require<Sample>().Title);
        Assert.Same(yes.Get<Sample>(), yes.Child("Label")!.Require<Sample>().Leader);
        Assert.Equal(Layers.Interface, yes.Child("Label")!.Layer);
        Assert.NotNull(yes.Child("Icon"));
        Assert.Equal("No!", panel.Child("No/NoLabel")!.Require<Sample>().Title);
        Assert.Equal("Text", panel.Child("Later/Label")!.Require<Sample>().Title);
        Assert.EndsWith("(8,43): There is no 'Label/Dot' to change", Assert.Single(m_log), StringComparison.Ordinal);
    }

    [Fact]
    public void Bound_fields_get_parts_by_name_and_copies_their_own()
    {
        Add("score", """<object name="Score"><Gauge/><Sample/><object name="Frame"><object name="ScoreLabel"><Sample title="7"/></object></object><object name="Exit"/></object>""");
        var panel = Make("""<object name="Panel"><object name="First" use="test:score"/><object name="Second" use="test:score"><Gauge limit="3"/></object></object>""");
        foreach (var place in panel.Children.Append(panel.Child("First")!.Copy()))
        {
            var gauge = place.Require<Gauge>();
            Assert.Same(place.Child("Frame/ScoreLabel")!.Get<Sample>(), gauge.Label);
            Assert.Same(place.Child("Exit"), gauge.ExitButton);
            Assert.Same(place.Get<Sample>(), gauge.Beside);
            Assert.Same(place, gauge.Top);
        }
        Assert.Empty(m_log);
    }

    [Theory]
    [InlineData("<object name='A'>\n<Gauge/><Sample/><object name='Exit'/><object name='ScoreLabel'/></object>", "(2,2): There is no Sample at 'ScoreLabel'")]
    [InlineData("<object name='A'>\n<Simple/></object>", "(2,2): There is no component <Simple>")]
    [InlineData("<object name='A'>\n<Sample sped='1'/></object>", "(2,2): <Sample> has no sped")]
    [InlineData("<object name='A'>\n<Sample speed='fast'/></object>", "(2,2): 'fast' is not a number")]
    [InlineData("<object name='A'>\n<Sample mode='third'/></object>", "(2,2): 'third' is not one of First, Second")]
    [InlineData("<object name='A'>\n<Sample leader='../B'/></object>", "(2,2): There is no Sample at '../B'")]
    [InlineData("<object name='A'>\n<object name='B'/>\n<object name='B'/></object>", "(3,2): 'A' holds two objects called 'B'")]
    [InlineData("<object name='A' use='test:pair'>\n<object name='New'/>\n<object name='New'/></object>", "(3,2): 'A' holds two objects called 'New'")]
    [InlineData("<object name='A' use='test:pair'>\n<object use='test:single'/></object>", "(2,2): 'A' holds two objects called 'B'")]
    [InlineData("<object name='A' use='test:pair'>\n<object name='B' use='test:pair'/></object>", "(2,2): 'B' is there already, so it cannot be made from a template")]
    [InlineData("<object name='A' use='test:pair'>\n<object name='C' as='D'/></object>", "(2,2): There is no 'C' to change")]
    [InlineData("<object name='A' use='test:pair'>\n<object name='B' as='C'/>\n<object name='C'/></object>", "(3,2): 'A' holds two objects called 'C'")]
    [InlineData("<object name='A'>\n<Sample><points><point goal='../B'/></points></Sample></object>", "(2,18): There is no SceneObject at '../B'")]
    [InlineData("<object name='A'>\n<object use='test:nothing'/></object>", "(2,2): There is no template 'test:nothing'")]
    [InlineData("<object name='A'>\n<object name='B' use='test:faulty'/></object>", "(2,2): The template 'test:faulty' holds itself")]
    [InlineData("<object name='A'>\n<object></object>", "(2,18): Unexpected end of file")]
    public void Faults_say_where_they_are_and_the_rest_still_stands(string text, string fault)
    {
        Add("pair", "<object name='Pair'><object name='B'/></object>");
        Add("single", "<object name='B'/>");
        Assert.NotNull(Make(text, "faulty"));
        Assert.StartsWith($"[Template] test:faulty{fault}", Assert.Single(m_log), StringComparison.Ordinal);
    }

    [Fact]
    public void Objects_without_end_within_each_other_are_a_fault_and_no_crash()
    {
        const int depth = 100_000;
        var faults = new List<string>();
        var text = string.Concat(Enumerable.Repeat("<object name='a'>", depth)) + string.Concat(Enumerable.Repeat("</object>", depth));
        new TemplateReader(m_stage, (_, _, _, fault) => faults.Add(fault)).Read(new Template(text));
        Assert.Contains("within each other", Assert.Single(faults), StringComparison.Ordinal);
    }

    [Fact]
    public void Copying_a_large_template_is_quick()
    {
        Add("widget", "<object name='W'><Sample title='T'/></object>");
        var template = Add("large", $"<object name='Large'>{string.Concat(Enumerable.Range(0, 300).Select(i => $"<object name='W{i}' use='test:widget'><Sample speed='{i}'/></object>"))}</object>");
        // The best of several: the machine may be busy with other things.
        var best = Enumerable.Range(0, 20).Min(_ =>
        {
            var start = System.Diagnostics.Stopwatch.GetTimestamp();
            template.Make(m_stage);
            return System.Diagnostics.Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        });
        Assert.InRange(best, 0, 10);
    }

    [Fact]
    public void What_was_missing_at_first_is_there_once_its_package_came()
    {
        var door = Add("door", """<object name="Door"><object name="Bell" use="later:bell"/></object>""");
        Assert.Empty(door.Make(m_stage).Child("Bell")!.Components);
        m_stage.Assets.Add("later", [new("bell", new Template("""<object name="Bell"><Sample/></object>"""))]);
        Assert.Single(door.Make(m_stage).Child("Bell")!.Components);
        Assert.Single(m_log);
    }

    private SceneObject Make(string text, string name = "made") => Add(name, text).Make(m_stage);

    private Template Add(string name, string text)
    {
        var known = m_templates.Where(entry => entry.Key != name).Append(new(name, new Template(text))).ToList();
        m_templates = known;
        return (Template)m_stage.Assets.Add("test", known).Find(name)!;
    }

    private List<KeyValuePair<string, Asset>> m_templates = [];
}

public enum SampleMode
{
    First,
    Second,
}

public class SamplePoint
{
    [Field] public float X { get; set; }
    [Field] public SceneObject? Goal { get; set; }
}

public class Sample : Component
{
    [Field] public float Speed { get; set; }
    [Field] public int Count { get; set; }
    [Field] public string Title { get; set; } = "";
    [Field] public Color Color { get; set; }
    [Field] public Vector3 Way { get; set; }
    [Field] public SampleMode Mode { get; set; }
    [Field] public List<string> Names { get; set; } = [];
    [Field] public List<string> Lines { get; set; } = [];
    [Field] public SamplePoint[] Points { get; set; } = [];
    [Field] public Sample? Leader { get; set; }
    [Field] public SceneObject? Top { get; set; }
    [Field] public List<SceneObject> All { get; set; } = [];
}

public class Gauge : Component
{
    [Bind] private Sample m_scoreLabel = null!;
    [Bind("Exit")] public SceneObject ExitButton { get; private set; } = null!;
    [Bind(".")] public Sample Beside { get; private set; } = null!;
    [Bind("/")] public SceneObject Top { get; private set; } = null!;
    [Field] public int Limit { get; set; }

    public Sample Label => m_scoreLabel;
}
