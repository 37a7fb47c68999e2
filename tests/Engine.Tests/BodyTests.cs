using System.Numerics;

namespace Nuvra.Engine.Tests;

public class BodyTests
{
    private const float Frame = 1 / 60f;

    private readonly Stage m_stage = new();

    [Fact]
    public void A_ball_falls_bounces_and_tells_both_afterwards()
    {
        var floor = Make("""<object name="Floor"><object name="Stone" pos="0 -0.5 0"><boxCollider size="20 1 1"/></object><body inPlane="true" kind="fixed"/></object>""");
        var ball = Make("""<object name="Ball" pos="0 3 2"><sphereCollider radius="0.5"/><body inPlane="true" bounce="1" friction="0"/></object>""");
        var hits = new List<(Impact Impact, float Speed)>();
        foreach (var collider in new Collider[] { ball.Object.Require<SphereCollider>(), floor.Object.Child("Stone")!.Require<BoxCollider>() })
            collider.Hit += impact => hits.Add((impact, ball.Velocity.Y));
        Step(0.9f);
        Assert.Equal(["Stone Ball 1", "Ball Stone -1"], hits.Select(hit => $"{hit.Impact.Other.Object.Name} {hit.Impact.Own.Object.Name} {MathF.Round(hit.Impact.Normal.Y)}").Order().Reverse());
        Assert.All(hits, hit => Assert.InRange(hit.Speed, 6.5f, 7.2f));
        Assert.All(hits, hit => Assert.Equal(0, Vector3.Distance(hit.Impact.Own.Object.Position with { Y = 0 }, hit.Impact.Point), 0.1f));
        Step(0.45f);
        Assert.InRange(ball.Position.Y, 2.7f, 3.1f);
        Assert.Equal(2, ball.Position.Z);
    }

    [Fact]
    public void What_has_come_to_rest_stands_quite_still()
    {
        Make("""<object name="Floor" pos="0 -0.5 0"><boxCollider size="40 1 1"/><body inPlane="true" kind="fixed"/></object>""");
        var ball = Make("""<object name="Ball" pos="0 2 0"><sphereCollider/><body inPlane="true" drag="3" spinDrag="3"/></object>""");
        ball.Velocity = new Vector3(12, 0, 0);
        Step(5);
        Assert.Equal((Vector3.Zero, Vector3.Zero), (ball.Velocity, ball.Spin));
    }

    [Fact]
    public void A_trigger_that_turns_solid_is_met_and_one_that_is_there_already_does_not_enter_anew()
    {
        var floor = Make("""<object name="Floor" pos="0 -0.5 0"><boxCollider size="20 1 1" trigger="true"/><body inPlane="true" kind="fixed"/></object>""").Object.Require<BoxCollider>();
        var ball = Make("""<object name="Ball" pos="0 2 0"><sphereCollider/><body inPlane="true"/></object>""");
        var (entered, hits) = (0, 0);
        floor.Entered += _ => entered++;
        floor.Hit += _ => hits++;
        Step(0.65f);
        floor.Trigger = false;
        Step(0.04f);
        floor.Trigger = true;
        Step(0.04f);
        Assert.Equal(1, entered);
        ball.Position = new Vector3(0, 2, 0);
        hits = 0;
        floor.Trigger = false;
        Step(2);
        Assert.True(hits > 0 && ball.Position.Y > 0.4f, $"{hits} {ball.Position}");
        floor.Trigger = true;
        Step(2);
        Assert.True(ball.Position.Y < -5);
    }

    [Fact]
    public void Drops_end_on_those_who_want_to_know()
    {
        var wall = new Template("""<object name="Wall" pos="0 3 0"><boxCollider size="4 1 4"/></object>""").Make(m_stage).Require<BoxCollider>();
        var spray = new Template("""<object name="Spray"><particles hits="true" rate="40" speed="6 6" life="2 2" spread="5"/></object>""").Make(m_stage).Require<Particles>();
        Step(1);
        var drops = new List<float>();
        wall.Splashed += (from, point) => drops.Add(from == spray ? point.Y : 0);
        Step(2);
        Assert.NotEmpty(drops);
        Assert.All(drops, static height => Assert.InRange(height, 2.4f, 3.5f));
    }

    [Fact]
    public void Twenty_boxes_stand_on_each_other()
    {
        Make("""<object name="Floor" pos="0 -0.5 0"><boxCollider size="20 1 1"/><body inPlane="true" kind="fixed"/></object>""");
        var boxes = Enumerable.Range(0, 20).Select(i => Make($"""<object name="Box" pos="0 {i + 0.5f} 0"><boxCollider/><body inPlane="true"/></object>""")).ToArray();
        Step(10);
        for (var i = 0; i < 20; i++)
            Assert.Equal(0, Vector3.Distance(new Vector3(0, i + 0.5f, 0), boxes[i].Position), 0.2f);
    }

    [Fact]
    public void Sixty_heavy_boxes_stand_where_the_solver_takes_small_steps()
    {
        Make("""<object name="Site"><physics gravity="0 -49 0" parts="10"/></object>""", body: false);
        Make("""<object name="Floor" pos="0 -0.5 0"><boxCollider size="20 1 1"/><body inPlane="true" kind="fixed"/></object>""");
        var boxes = Enumerable.Range(0, 60).Select(i => Make($"""<object name="Box" pos="{i % 2 * 0.1f} {2 * i + 1} 0"><boxCollider size="3.6 2 1"/><body inPlane="true"/></object>""")).ToArray();
        Step(10);
        Assert.All(boxes, static box => Assert.InRange(box.Position.X, -0.4f, 0.5f));
        Assert.InRange(boxes[^1].Position.Y, 118, 120);
        m_stage.Lookup.First<PhysicsRules>()!.Object.Active = false;
        Assert.Equal((-9.81f, 4), (m_stage.Physics.Gravity.Y, m_stage.Physics.Parts));
    }

    [Fact]
    public void What_grows_lifts_itself_off_the_floor()
    {
        Make("""<object name="Floor" pos="0 -0.5 0"><boxCollider size="20 1 1"/><body inPlane="true" kind="fixed"/></object>""");
        var kite = Make("""<object name="Kite" pos="0 1 0"><outlineCollider points="-1 -1  1 -1  1 1  -1 1"/><tweenScale from="1" to="2 2 1" duration="0.5" delay="1"/><body inPlane="true"/></object>""");
        Step(0.9f);
        Assert.Equal(1, kite.Position.Y, 0.05f);
        Step(3);
        Assert.Equal(2, kite.Position.Y, 0.05f);
    }

    [Theory]
    [InlineData(0, 0, false)]
    [InlineData(1, 2, false)]
    [InlineData(1, 1, true)]
    public void Bodies_of_one_group_pass_through_each_other(int first, int second, bool pass)
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        Make($"""<object name="Stone"><sphereCollider/><body inPlane="true" mass="50" group="{first}"/></object>""");
        var ball = Make($"""<object name="Ball" pos="-3 0 0"><sphereCollider/><body inPlane="true" group="{second}"/></object>""");
        ball.Velocity = new Vector3(6, 0, 0);
        Step(1);
        Assert.Equal(pass, ball.Position.X > 2);
    }

    [Theory]
    [InlineData(1, 350, 7)]
    [InlineData(2, 350, 3.5f)]
    [InlineData(1, 20_000, 400)]
    public void A_push_lasts_one_step(float mass, float force, float speed)
    {
        Make("""<object name="Table"><physics gravity="0" unit="10"/></object>""", body: false);
        var ball = Make($"""<object name="Ball"><sphereCollider/><body inPlane="true" mass="{mass}"/></object>""");
        ball.Push(new Vector3(force, 0, 0));
        Step(1);
        Assert.Equal(speed, ball.Velocity.X, 0.01f);
        Assert.Equal(speed, ball.Position.X, speed * 0.03f);
    }

    [Fact]
    public void A_trigger_on_a_body_hears_others_and_pushes_nobody()
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        var watcher = Make("""<object name="Watcher"><sphereCollider/><body inPlane="true"/><object name="Ear"><sphereCollider radius="3" trigger="true"/></object></object>""");
        var ball = Make("""<object name="Ball" pos="-10 2 0"><sphereCollider/><body inPlane="true"/></object>""");
        var heard = new List<string>();
        watcher.Object.Child("Ear")!.Require<Collider>().Entered += other => heard.Add(other.Object.Name);
        ball.Velocity = new Vector3(10, 0, 0);
        Step(2);
        Assert.Equal(["Ball"], heard);
        Assert.Equal((10, 0), (ball.Velocity.X, watcher.Velocity.X));
    }

    [Theory]
    [InlineData(1 / 60f)]
    [InlineData(1 / 144f)]
    [InlineData(1 / 25f)]
    public void The_picture_moves_evenly_between_physics_steps(float frame)
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        var ball = Make("""<object name="Ball"><sphereCollider/><body inPlane="true"/></object>""");
        (ball.Velocity, ball.Spin) = (new Vector3(6, 0, 0), new Vector3(0, 0, 90));
        Step(0.5f);
        for (var i = 0; i < 50; i++)
        {
            var (place, turn) = (ball.Object.Position.X, ball.Object.Rotation);
            m_stage.Step(frame);
            Assert.Equal(6 * frame, ball.Object.Position.X - place, 0.002f);
            Assert.Equal(90 * frame, Poses.Angle(turn, ball.Object.Rotation), 0.2f);
        }
    }

    [Theory]
    [InlineData(1 / 60f)]
    [InlineData(1 / 144f)]
    public void A_driven_body_pushes_with_the_speed_of_its_object(float frame)
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        var bat = Make("""<object name="Bat"><boxCollider/><body inPlane="true" kind="driven" bounce="1"/></object>""");
        var ball = Make("""<object name="Ball" pos="3 0 0"><sphereCollider/><body inPlane="true"/></object>""");
        for (var time = 0f; time < 1; time += frame)
        {
            bat.Object.Move(new Vector3(3 * frame, 0, 0));
            m_stage.Step(frame);
        }
        Assert.Equal(6, ball.Velocity.X, 0.1f);
        bat.Position = new Vector3(30, 0, 0);
        Step(0.1f);
        Assert.Equal(6, ball.Velocity.X, 0.1f);
    }

    [Fact]
    public void What_is_put_elsewhere_or_switched_off_hits_nothing_there()
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        var wall = Make("""<object name="Wall" pos="5 0 0"><boxCollider size="1 9 1"/><body inPlane="true" kind="fixed"/></object>""");
        var ball = Make("""<object name="Ball"><sphereCollider/><body inPlane="true" bounce="1"/></object>""");
        ball.Velocity = new Vector3(10, 0, 0);
        Step(0.2f);
        ball.Object.Position = new Vector3(8, 0, 0);
        Step(0.2f);
        Assert.InRange(ball.Object.Position.X, 9.7f, 10.1f);
        ball.Position = Vector3.Zero;
        Step(0.8f);
        Assert.InRange(ball.Position.X, 0, 2);
        wall.Object.Require<BoxCollider>().Enabled = false;
        ball.Velocity = new Vector3(10, 0, 0);
        Step(0.8f);
        Assert.InRange(ball.Position.X, 8, 10);
        ball.Object.Active = false;
        ball.Object.Active = true;
        Assert.Equal(Vector3.Zero, ball.Velocity);
    }

    [Fact]
    public void Moving_allocates_nothing_between_hits()
    {
        Make("""<object name="Table"><physics gravity="0"/></object>""", body: false);
        Make("""<object name="Wall" pos="-3 0 0"><boxCollider size="1 9 1"/><body inPlane="true" kind="fixed"/></object>""");
        for (var i = 0; i < 4; i++)
            Make($"""<object name="Ball" pos="0 {i * 1.2f} 0"><sphereCollider/><body inPlane="true" bounce="1" friction="0"/></object>""").Velocity = new Vector3(10 + i, 0, 0);
        Step(10);
        Assert.Equal(0, Allocations.In(() => Step(5)));
    }

    private Body Make(string template) => Make(template, true)!;

    private Body? Make(string template, bool body)
    {
        var made = new Template(template).Make(m_stage);
        return body ? made.Require<Body>() : null;
    }

    private void Step(float seconds)
    {
        for (var time = 0f; time < seconds - Frame / 2; time += Frame)
            m_stage.Step(Frame);
    }
}
