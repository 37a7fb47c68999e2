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
                <clip name="Tune" length="1">
                  <track target="Arm" field="Clapper.loud" keys="0:1"/><track target="Arm" field="Clapper.count" keys="0:6.9"/><track target="Arm" field="Clapper.tint.g" keys="0:0.5"/>
                </clip>
                <clip name="Broken" length="1"><track target="Tail" field="rot.z" keys="0:0"/><track target="Arm" field="Clapper.tint.x" keys="0:0"/></clip>
              </clips>
              <Clapper/><Crowd/>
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
        Assert.Equal(["Clap 3"], m_body.Require<Crowd>().Calls);
        Step(2);
        Assert.True(m_player.IsPlaying("Walk"));
        m_player.Play("Wave");
        Step(20);
        Assert.False(m_player.Playing);
        Assert.Equal(100, Arm.LocalEuler.Z, 0.01f);
        Assert.Equal(new Vector3(1, 0, 0), Arm.LocalPosition);
    }

    [Fact]
    public void Each_clip_has_a_speed_of_its_own()
    {
        m_player.SetSpeed("Walk", 2);
        m_player.Play("Walk");
        Step(10);
        Assert.Equal(1, m_player.Time, 0.001f);
        m_player.SetSpeed("Walk", 0);
        Step(10);
        Assert.Equal(1, m_player.Time, 0.001f);
        m_player.Play("Wave");
        Step(4);
        Assert.Equal(0.2f, m_player.Time, 0.001f);
    }

    [Fact]
    public void What_is_sent_reaches_all_who_can_and_past_who_fails()
    {
        Assert.True(m_body.Send("Add", 5));
        Assert.True(m_body.Send("Add"));
        Assert.True(m_body.Send("Add", "2.5"));
        Assert.False(m_body.Send("Sing"));
        Assert.Equal(7.5f, m_body.Require<Clapper>().Speed);
        Assert.Equal(["Add", "Add", "Add"], m_body.Require<Crowd>().Calls);
        Assert.Contains("'Add' failed: System.FormatException", Assert.Single(m_log));
    }

    [Fact]
    public void Clips_that_wait_play_one_after_the_other()
    {
        m_player.Play("Wave");
        m_player.Queue("Blink");
        m_player.Queue("Wave");
        m_player.Queue("Walk");
        var played = new List<string>();
        for (var i = 0; i < 60; i++)
        {
            if (played.Count == 0 || played[^1] != m_player.Current)
                played.Add(m_player.Current);
            Step(1);
        }
        Assert.Equal(["Wave", "Blink", "Wave", "Walk"], played);
    }

    [Fact]
    public void A_cross_fade_grows_out_of_the_pose_that_shows()
    {
        m_player.Play("Wave");
        Step(4);
        // The second begins in the middle of the first.
        foreach (var next in new[] { "Walk", "Wave", "Walk" })
        {
            var before = Arm.LocalRotation;
            m_player.CrossFade(next, 0.4f);
            Assert.Equal(0, Poses.Angle(before, Arm.LocalRotation), 0.1f);
            Step(4);
            Assert.InRange(Poses.Angle(before, Arm.LocalRotation), 5, 80);
        }
        Step(30);
        Assert.InRange(Arm.LocalEuler.Z, 15, 40);
    }

    [Fact]
    public void What_no_clip_moves_is_free_for_others()
    {
        m_player.Play("Walk");
        Step(1);
        Arm.LocalPosition = new Vector3(7, 0, 3);
        Arm.LocalScale = new Vector3(2);
        Step(1);
        m_player.CrossFade("Wave");
        Step(1);
        Assert.Equal((7, 3, new Vector3(2)), (Arm.LocalPosition.X, Arm.LocalPosition.Z, Arm.LocalScale));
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
        m_player.Play("Tune");
        var clapper = Arm.Require<Clapper>();
        Assert.Equal((true, 7, new Color(1, 0.5f, 1)), (clapper.Loud, clapper.Count, clapper.Tint));
        Assert.Empty(m_log);
        m_player.Play("Broken");
        Assert.Collection(m_log, text => Assert.Contains("'Tail'", text), text => Assert.Contains("Clapper.tint.x", text));
    }

    [Fact]
    public void A_playing_body_allocates_nothing()
    {
        m_player.Play("Walk");
        Step(10);
        Assert.Equal(0, Allocations.In(() => Step(100)));
    }

    [Fact]
    public void Tweens_run_there_and_back_and_say_when_they_are_done()
    {
        var tween = m_stage.Create("Door").Add<TweenPosition>();
        tween.To = new Vector3(10, 0, 0);
        tween.Curve = TweenCurve.Linear;
        var ends = new List<float>();
        tween.Finished = () => ends.Add(tween.Object.LocalPosition.X);
        Step(10);
        Assert.Equal(5, tween.Object.LocalPosition.X, 0.01f);
        Step(11);
        Assert.Equal(10, tween.Object.LocalPosition.X);
        Assert.False(tween.Enabled);
        tween.PlayReverse();
        Step(21);
        Assert.Equal(0, tween.Object.LocalPosition.X);
        Assert.False(tween.Enabled);
        Assert.Equal([10, 0], ends);

        tween.Style = TweenStyle.BackAndForth;
        tween.PlayForward();
        Step(30);
        Assert.Equal(5, tween.Object.LocalPosition.X, 0.01f);
        Assert.True(tween.Enabled);
        Assert.Equal(2, ends.Count);
    }

    [Fact]
    public void A_tween_made_by_code_waits_at_its_beginning()
    {
        var tween = m_stage.Create("Door").Add<TweenScale>();
        (tween.From, tween.To) = (new Vector3(0.5f), new Vector3(1.5f));
        (tween.Delay, tween.Duration, tween.Curve) = (0.2f, 0.5f, TweenCurve.Linear);
        Step(3);
        Assert.Equal(0.5f, tween.Object.LocalScale.X);
        Step(6);
        Assert.Equal(1, tween.Object.LocalScale.X, 0.01f);
        tween.Duration = 0;
        Step(3);
        Assert.Equal(1, tween.Object.LocalScale.X, 0.01f);
    }

    [Fact]
    public void Particles_come_and_go_with_those_below()
    {
        var (sparks, smoke) = (MakeParticles("Sparks"), MakeParticles("Smoke"));
        smoke.Object.SetParent(m_stage.Create("Holder", sparks.Object));
        smoke.Life = new Vector2(2, 2);
        sparks.Play();
        Step(25);
        Assert.Equal((0, 5), (Shown(sparks), Shown(smoke)));
        Assert.True(sparks.Alive);
        smoke.Object.Active = false;
        Assert.False(sparks.Alive);
        smoke.Object.Active = true;
        Assert.True(sparks.Alive);
        sparks.Stop();
        sparks.Clear();
        Assert.False(sparks.Alive);
    }

    /// <summary>So many that one less is the same number.</summary>
    [Fact]
    public void More_particles_than_there_is_room_for_hold_up_nobody()
    {
        var sparks = MakeParticles("Sparks");
        (sparks.Burst, sparks.Rate) = (int.MaxValue, float.MaxValue);
        sparks.Play();
        Step(2);
        Assert.Equal(sparks.Most, Shown(sparks));
    }

    [Fact]
    public void Particles_with_a_slot_lie_between_widgets()
    {
        var root = m_stage.Create("Root").Add<InterfaceRoot>();
        var camera = m_stage.Create("Camera", root.Object).Add<Camera>();
        (camera.Orthographic, camera.HalfHeight) = (true, 1);
        camera.Object.LocalPosition = new Vector3(0, 0, -10);
        var sparks = MakeParticles("Sparks");
        sparks.Object.SetParent(root.Object, Keep.Nothing);
        Step(2);
        var list = new DrawList();
        m_stage.Interface.Draw(camera, list);
        Assert.Equal((0, 5), (list.VertexCount / 4, Shown(sparks)));
        sparks.Object.Add<ParticleSlot>();
        m_stage.Interface.Draw(camera, list);
        Assert.Equal((5, 0), (list.VertexCount / 4, Shown(sparks)));
    }

    /// <summary>Else the board of a game lies over it.</summary>
    [Fact]
    public void A_trail_with_a_slot_lies_between_widgets_until_it_is_switched_off()
    {
        var root = m_stage.Create("Root").Add<InterfaceRoot>();
        var camera = m_stage.Create("Camera", root.Object).Add<Camera>();
        (camera.Orthographic, camera.HalfHeight) = (true, 1);
        camera.Object.LocalPosition = new Vector3(0, 0, -10);
        var trail = m_stage.Create("Ball", root.Object).Add<Trail>();
        trail.Object.Add<ParticleSlot>();
        Step(1);
        trail.Object.Position = new Vector3(0.1f, 0, 0);
        Step(1);
        var (scene, widgets) = (new DrawList(), new DrawList());
        trail.Draw(scene, Vector3.UnitX, Vector3.UnitY);
        m_stage.Interface.Draw(camera, widgets);
        Assert.Equal((0, 6), (scene.VertexCount, widgets.VertexCount));
        trail.Enabled = false;
        widgets.Clear();
        m_stage.Interface.Draw(camera, widgets);
        Assert.Equal(0, widgets.VertexCount);
    }

    [Fact]
    public void A_steady_fountain_allocates_nothing()
    {
        var fountain = MakeParticles("Fountain");
        fountain.Rate = 50;
        var list = new DrawList();
        Frame(60);
        Assert.Equal(0, Allocations.In(() => Frame(60)));

        void Frame(int count)
        {
            for (var i = 0; i < count; i++)
            {
                Step(1);
                list.Clear();
                fountain.Draw(list, Vector3.UnitX, Vector3.UnitY);
            }
        }
    }

    [Fact]
    public void A_trail_follows_fades_and_can_be_cleared()
    {
        var trail = m_stage.Create("Puck").Add<Trail>();
        Run(3);
        Assert.Equal(3, Places());
        Run(60);
        Assert.Equal(0, Allocations.In(() => Run(60)));
        trail.Clear();
        Assert.Equal(0, Places());
        Run(3);
        Assert.Equal(3, Places());
        Step(10);
        Assert.Equal(0, Places());

        void Run(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                trail.Object.Move(Vector3.UnitX);
                Step(1);
            }
        }

        int Places()
        {
            var list = new DrawList();
            trail.Draw(list, Vector3.UnitX, Vector3.UnitY);
            return list.VertexCount / 3;
        }
    }

    [Theory]
    [InlineData(1 / 20f)]
    [InlineData(1 / 144f)]
    public void Smoothing_keeps_its_speed_and_stops_at_the_goal(float frame)
    {
        var (place, speed, farthest) = (0f, 0f, 0f);
        Follow(10, 0.5f);
        Assert.InRange(place, 4.5f, 7);
        var before = speed;
        Follow(20, frame);
        Assert.InRange(speed, before, before + 200 * frame);
        Follow(20, 3);
        Assert.Equal((20, 0), (MathF.Round(place, 2), MathF.Round(speed, 2)));
        Assert.InRange(farthest, 19.9f, 20);

        void Follow(float goal, float seconds)
        {
            for (var time = 0f; time < seconds - frame / 2; time += frame)
                farthest = Math.Max(farthest, place = Smoothing.Towards(place, goal, ref speed, 0.5f, frame));
        }
    }

    [Fact]
    public void Light_from_another_side_comes_as_a_whole()
    {
        var plain = new Lighting();
        var light = m_stage.Create("Light").Add<ZoneLight>();
        light.KeyDirection = plain.KeyDirection * new Vector3(-1, 1, -1);
        Assert.Equal(0, Vector3.Distance(plain.FillDirection * new Vector3(-1, 1, -1), m_stage.Lighting.FillDirection), 0.001f);
        Assert.Equal(0, Vector3.Distance(plain.RimDirection * new Vector3(-1, 1, -1), m_stage.Lighting.RimDirection), 0.001f);
        var (before, game) = (m_stage.Lighting, m_stage.Create("Game"));
        game.Add<ZoneLight>();
        Assert.NotEqual(before, m_stage.Lighting);
        game.Active = false;
        Assert.Equal(before, m_stage.Lighting);
    }

    private Particles MakeParticles(string name)
    {
        var made = m_stage.Create(name).Add<Particles>();
        made.Atlas = new Atlas(new Texture([new Picture(8, 8)]), [new Sprite("dot", 0, 0, 8, 8)]);
        made.Pictures = ["dot"];
        made.Burst = 5;
        made.Play();
        return made;
    }

    private static int Shown(Particles particles)
    {
        var list = new DrawList();
        particles.Draw(list, Vector3.UnitX, Vector3.UnitY);
        return list.VertexCount / 4;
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
    [Field] public bool Loud { get; set; }
    [Field] public Color Tint { get; set; } = Color.White;
    [Field] public int Count;

    public void Clap(int times) => Calls.Add($"Clap {times}");

    public void Add(float more) => Speed += more;
}

public class Crowd : Component
{
    public List<string> Calls { get; } = [];

    public void Clap(int times) => Calls.Add($"Clap {times}");

    public void Add() => Calls.Add("Add");
}
