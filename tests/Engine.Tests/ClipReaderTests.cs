namespace Nuvra.Engine.Tests;

public class ClipReaderTests
{
    [Fact]
    public void Poses_become_keys_of_each_number_beside_tracks()
    {
        var clip = Read("""
            <clips><clip name="Wave" wrap="loop" length="1.5">
              <pose at="0" Arm="0 0 10" Hips.pos="0 0.4 0"/>
              <pose at="0.5" Arm="0 5 90"/>
              <pose at="1.5" Arm="0 0 10" Hips.pos="0 0.5 0"/>
              <track target="Face" field="active" curve="step" keys="0:1 1:0"/>
              <event at="0.5" call="Ring" argument="bell"/>
            </clip></clips>
            """, out var faults).Find("Wave")!;
        Assert.Empty(faults);
        Assert.Equal((1.5f, true, new ClipEvent(0.5f, "Ring", "bell")), (clip.Length, clip.Loop, Assert.Single(clip.Events)));
        ClipKey[] KeysOf(string target, string field) => clip.Tracks.Single(track => (track.Target, track.Field) == (target, field)).Keys;
        Assert.Equal([new(0, 10), new(0.5f, 90), new(1.5f, 10)], KeysOf("Arm", "rot.z"));
        Assert.Equal([new(0, 0), new(0.5f, 5), new(1.5f, 0)], KeysOf("Arm", "rot.y"));
        Assert.Equal([new(0, 0.4f), new(1.5f, 0.5f)], KeysOf("Hips", "pos.y"));
        Assert.Equal([new(0, 1), new(1, 0)], KeysOf("Face", "active"));
    }

    [Fact]
    public void Rounds_follow_one_another_without_a_seam_and_then_end()
    {
        var clip = Read("""
            <clips><clip name="Dance" rounds="3" length="2">
              <pose at="0" Arm="0 0 1"/><pose at="1" Arm="0 0 5"/><pose at="2" Arm="0 0 1"/>
              <track field="active" curve="step" keys="0:1 1.5:0"/>
              <event at="0.5" call="Clap"/>
            </clip></clips>
            """, out var faults).Find("Dance")!;
        Assert.Empty(faults);
        Assert.Equal((6, false), (clip.Length, clip.Loop));
        Assert.Equal([new(0, 1), new(1, 5), new(2, 1), new(3, 5), new(4, 1), new(5, 5), new(6, 1)], clip.Tracks.Single(static track => track.Field == "rot.z").Keys);
        Assert.Equal([new(0, 1), new(1.5f, 0), new(2, 1), new(3.5f, 0), new(4, 1), new(5.5f, 0)], clip.Tracks.Single(static track => track.Field == "active").Keys);
        Assert.Equal([0.5f, 2.5f, 4.5f], clip.Events.Select(static entry => entry.Time));
    }

    [Fact]
    public void Of_what_the_clips_of_a_set_show_one_is_seen_at_a_time()
    {
        var set = Read("""
            <clips>
              <clip name="Wink" length="2"><show keys="0:Smile 1:Wink"/></clip>
              <clip name="Cry" length="2"><show keys="0:Sad"/></clip>
            </clips>
            """, out var faults);
        Assert.Empty(faults);
        ClipKey[] KeysOf(string clip, string target) => set.Find(clip)!.Tracks.Single(track => (track.Target, track.Field, track.Curve) == (target, "mesh.enabled", KeyCurve.Step)).Keys;
        Assert.Equal([new(0, 1), new(1, 0)], KeysOf("Wink", "Smile"));
        Assert.Equal([new(0, 0), new(1, 1)], KeysOf("Wink", "Wink"));
        Assert.Equal([new(0, 0), new(1, 0)], KeysOf("Wink", "Sad"));
        Assert.Equal([new(0, 0)], KeysOf("Cry", "Smile"));
    }

    [Theory]
    [InlineData("<show keys='0:Smile 2'/>", "'2:2' is no key; write time:name, from 0 on and in order")]
    [InlineData("<show keys='1:Smile'/>", "'1:Smile' is no key; write time:name, from 0 on and in order")]
    [InlineData("<pose at='1' Arm='0 0 0'/><pose at='1' Arm='0 0 0'/>", "This pose of 'Arm' does not come after the one before it")]
    [InlineData("<pose at='1' Arm.color='0 0 0'/>", "'Arm.color' is not the name of an object, alone or with .pos or .scale")]
    [InlineData("<pose at='1' Arm='up'/>", "'up' is not a number")]
    [InlineData("<pose at='1' Arm='0 0 0'/><track target='Arm' field='rot.x' keys='0:1'/>", "The clip 'A' moves rot.x of 'Arm' twice")]
    [InlineData("<track field='rot.x' keys='1:1 0:2'/>", "The key 0:2 does not come after the one before it")]
    [InlineData("<track field='rot.x' keys='1'/>", "'1' is no key; write time:value")]
    [InlineData("<track feld='rot.x' field='rot.x' keys='0:1'/>", "<track> has no feld")]
    [InlineData("<event call='Ring'/>", "'' is no number for at")]
    public void Faults_are_named(string content, string fault)
    {
        Read($"<clips><clip name='A' length='2'>{content}</clip></clips>", out var faults);
        Assert.Contains(fault, faults);
    }

    private static ClipSet Read(string text, out List<string> faults)
    {
        var found = faults = [];
        return ClipReader.Read(Xml.Parse(text).Root!, (_, fault) => found.Add(fault));
    }
}
