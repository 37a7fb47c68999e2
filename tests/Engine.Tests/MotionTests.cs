using System.Numerics;

namespace Nuvra.Engine.Tests;

public class MotionTests
{
    private const float Frame = 0.05f;

    private readonly Stage m_stage = new(new StageSettings { Catalog = new ComponentCatalog(typeof(MotionTests).Assembly) });
    private readonly List<string> m_log = [];
    private readonly SceneObject m_body;
    private readonly ClipPlayer m_player;

    public MotionTests()
    {
        m_stage.Log.Written += (_, text) => m_log.Add(text);
        m_body = new Template("""
            <object name="Body">
              <clips>
                <clip name="Walk" length="4" wrap="loop"><track target="Arm" field="rot.z" keys="0:0 2:40 4:0"/><track target="Arm" field="pos.y" keys="0:2"/></clip>
                <clip name="Wave" length="0.5"><track target="Arm" field="rot.z" curve="linear" keys="0:90 0.5:100"/><event at="0.3" call="Clap" argument="3"/></clip>
                <clip name="Blink" length="1"><track target="Arm/Hand" field="active" curve="step" keys="0:0 0.5:1"/><track target="Arm" field="Clapper.speed" keys="0:5"/></clip>
                <clip name="Broken" length="1"><track target="Tail" field="rot.z" keys="0:0"/></clip>
              </clips>
              <Clapper/>
              <object name="Arm" pos="1 0 0"><Clapper/><object name="Hand"/></object>
            </object>
            """).Make(m_stage);
        m_player = m_body.Require<ClipPlayer>();
    }

    private SceneObject Arm => m_body.Child("Arm")!;

    [Fact]
    public void Asking_every_frame_for_a_clip_lets_it_run_on()
    {
        for (var i = 0; i < 20; i++)
        {
            m_player.Play("Walk");
            m_stage.Step(Frame);
        }
        Assert.Equal(1, m_player.Time, 0.001f);
        Assert.InRange(Arm.LocalEuler.Z, 15, 25);
        Assert.Equal(new Vector3(1, 2, 0), Arm.LocalPosition);
        m_player.Stop();
        m_player.Play("Walk");
        Assert.Equal(0, m_player.Time);
    }

    [Fact]
    public void A_clip_that_does_not_loop_ends_calls_and_hands_over()
    {
        m_player.Play("Wave");
        m_player.Queue("Walk");
        Step(9);
        Assert.True(m_player.IsPlaying("Wave"));
        Assert.Equal(["Clap 3"], m_body.Require<Clapper>().Calls);
        Step(2);
        Assert.True(m_player.IsPlaying("Walk"));
        m_player.Play("Wave");
        Step(20);
        Assert.False(m_player.Playing);
        Assert.Equal(100, Arm.LocalEuler.Z, 0.01f);
        Assert.Equal(new Vector3(1, 0, 0), Arm.LocalPosition);
    }

    [Fact]
    public void A_cross_fade_begins_at_the_present_pose()
    {
        m_player.Play("Wave");
        Step(4);
        m_player.CrossFade("Walk", 1);
        Step(1);
        Assert.InRange(Arm.LocalEuler.Z, 80, 100);
        Step(25);
        Assert.InRange(Arm.LocalEuler.Z, 15, 40);
    }

    [Fact]
    public void Switches_and_fields_follow_and_missing_targets_are_named()
    {
        m_player.Play("Blink");
        Step(2);
        Assert.False(Arm.Child("Hand")!.Active);
        Assert.Equal(5, Arm.Require<Clapper>().Speed);
        Step(10);
        Assert.True(Arm.Child("Hand")!.Active);
        m_player.Play("Broken");
        Assert.Contains("'Tail'", Assert.Single(m_log));
    }

    [Fact]
    public void A_playing_body_allocates_nothing()
    {
        m_player.Play("Walk");
        Step(10);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Step(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void Tweens_run_there_and_back_and_say_when_they_are_done()
    {
        var tween = m_stage.Create("Door").Add<TweenPosition>();
        tween.To = new Vector3(10, 0, 0);
        tween.Curve = TweenCurve.Linear;
        Step(10);
        Assert.Equal(5, tween.Object.LocalPosition.X, 0.01f);
        Step(11);
        Assert.Equal(10, tween.Object.LocalPosition.X);
        Assert.False(tween.Enabled);
        tween.PlayReverse();
        Step(21);
        Assert.Equal(0, tween.Object.LocalPosition.X);
        Assert.False(tween.Enabled);

        tween.Style = TweenStyle.BackAndForth;
        tween.PlayForward();
        Step(30);
        Assert.Equal(5, tween.Object.LocalPosition.X, 0.01f);
        Assert.True(tween.Enabled);
    }

    [Fact]
    public void Particles_come_and_go()
    {
        var sparks = m_stage.Create("Sparks").Add<Particles>();
        sparks.Burst = 5;
        sparks.Play();
        Step(10);
        Assert.True(sparks.Alive);
        Step(12);
        Assert.False(sparks.Alive);
    }

    private void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
            m_stage.Step(Frame);
    }
}

public class Clapper : Component
{
    public List<string> Calls { get; } = [];

    [Field] public float Speed { get; set; }

    public void Clap(int times) => Calls.Add($"Clap {times}");
}
