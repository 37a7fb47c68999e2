using System.Numerics;

namespace Nuvra.Engine.Tests;

public class LifecycleTests
{
    private readonly Stage m_stage = new(new StageSettings { Catalog = new ComponentCatalog(typeof(LifecycleTests).Assembly) });
    private readonly Journal m_log = new();

    public LifecycleTests() => m_stage.Log.Written += (level, text) => m_log.Lines.Add($"{level} {text}");

    [Fact]
    public void Hooks_run_parent_before_child_and_phase_after_phase()
    {
        var parent = Sleeping("P");
        var child = m_stage.Create("C", parent);
        parent.Add<Recorder>().Log = m_log;
        child.Add<Recorder>().Log = m_log;

        var copy = parent.Copy();
        Assert.Empty(m_log.Lines);
        copy.Active = true;
        Assert.Equal(["P.Created", "C.Created", "P.Enabled", "C.Enabled"], m_log.Lines);

        m_log.Lines.Clear();
        m_stage.Step(1 / 60f);
        Assert.Equal(["P.Started", "C.Started", "P.Frame", "C.Frame", "P.Late", "C.Late"], m_log.Lines);
    }

    [Fact]
    public void A_long_frame_is_cut_for_the_game_but_not_in_real_time()
    {
        m_stage.Create("A").Add<Recorder>().Log = m_log;
        m_stage.Step(0.3f);
        Assert.Equal(["A.Created", "A.Enabled", "A.Started", "A.Physics", "A.Physics", "A.Frame", "A.Late"], WithHooksOfAdding());
        Assert.Equal(0.05f, m_stage.Clock.Delta);
        Assert.Equal(0.3, m_stage.Clock.RealTime, 5);

        m_log.Lines.Clear();
        m_stage.Step(1 / 60f);
        Assert.Equal(["A.Physics", "A.Frame", "A.Late"], m_log.Lines);

        // The log is handed over after the hooks of adding have run.
        List<string> WithHooksOfAdding() => ["A.Created", "A.Enabled", .. m_log.Lines];
    }

    [Fact]
    public void An_order_on_the_class_goes_before_the_hierarchy()
    {
        m_stage.Create("A").Add<Recorder>().Log = m_log;
        m_stage.Create("B").Add<EarlyRecorder>().Log = m_log;
        m_stage.Step(0.001f);
        Assert.Equal(["B.Started", "A.Started", "B.Frame", "A.Frame", "B.Late", "A.Late"], m_log.Lines);
    }

    [Fact]
    public void Copies_point_into_themselves_and_keep_their_name()
    {
        var outside = m_stage.Create("Outside");
        var chunk = m_stage.Create("Chunk");
        var leader = m_stage.Create("Leader", chunk);
        var follower = m_stage.Create("Robot", chunk).Add<Follower>();
        follower.ObjectToFollow = leader;
        follower.Home = outside;
        follower.Friends = [leader.Add<Recorder>(), null];

        foreach (var copy in new[] { chunk.Copy(), chunk.Copy() })
        {
            var copied = copy.Find("Robot")!.Require<Follower>();
            Assert.Equal("Chunk", copy.Name);
            Assert.Same(copy.Find("Leader"), copied.ObjectToFollow);
            Assert.Same(outside, copied.Home);
            Assert.Same(copy.Find("Leader")!.Get<Recorder>(), copied.Friends[0]);
        }
    }

    [Fact]
    public void A_destroyed_object_is_passed_over_at_once_and_gone_after_the_frame()
    {
        var grid = m_stage.Create("Grid");
        var old = new[] { m_stage.Create("1", grid), m_stage.Create("2", grid), m_stage.Create("3", grid) };
        var recorder = old[0].Add<Recorder>();
        recorder.Log = m_log;
        foreach (var child in old)
            child.Destroy();
        old[0].Destroy();
        var first = m_stage.Create("4", grid);
        m_stage.Create("5", grid);

        Assert.Equal(["1.Disabled"], m_log.Lines);
        Assert.Equal(2, grid.Children.Count);
        Assert.Equal(0, first.SiblingIndex);
        Assert.Null(m_stage.Lookup.ByName("1"));
        Assert.True(old[0].Exists());
        m_stage.Step(0.001f);
        Assert.False(old[0].Exists());
        Assert.False(recorder.Exists());
        Assert.Equal(["1.Disabled", "1.Destroyed"], m_log.Lines);
    }

    [Fact]
    public void A_child_that_its_parent_gives_back_when_it_is_switched_off_goes_on()
    {
        var page = m_stage.Create("Page");
        page.Add<Returner>().To = m_stage.Create("World");
        m_stage.Create("Body", page).Add<Recorder>().Log = m_log;
        page.Active = false;
        m_stage.Step(0.001f);
        Assert.Equal(["Body.Started", "Body.Frame", "Body.Late"], m_log.Lines);
    }

    [Fact]
    public void A_child_that_its_dying_parent_lends_away_survives()
    {
        var game = m_stage.Create("Game");
        var keeper = m_stage.Create("Keeper");
        var body = m_stage.Create("Body", game);
        var recorder = body.Add<Recorder>();
        game.Add<Lender>().To = keeper;
        game.Destroy();
        recorder.Log = m_log;
        m_stage.Step(0.001f);

        Assert.False(game.Exists());
        Assert.True(body.Exists());
        Assert.True(body.Live);
        Assert.Same(keeper, body.Parent);
        Assert.Equal(["Body.Enabled"], m_log.Lines);
    }

    [Fact]
    public void A_failing_hook_is_logged_with_its_object_and_the_others_go_on()
    {
        var holder = m_stage.Create("Holder");
        m_stage.Create("Broken", holder).Add<Thrower>();
        m_stage.Create("Sound", holder).Add<Recorder>().Log = m_log;
        m_stage.Step(0.001f);
        Assert.Contains(m_log.Lines, line => line.StartsWith("Error [Thrower] Holder/Broken: ", StringComparison.Ordinal));
        Assert.Contains("Sound.Frame", m_log.Lines);
        // In each frame it would fill the disk.
        for (var i = 1; i < 150; i++)
            m_stage.Step(0.001f);
        Assert.Equal(3, m_log.Lines.Count(static line => line.StartsWith("Error", StringComparison.Ordinal)));
    }

    [Fact]
    public void Finding_prefers_a_direct_child_then_the_first_childs_depths()
    {
        var root = m_stage.Create("Root");
        var a = m_stage.Create("A", root);
        var deep = m_stage.Create("Label", m_stage.Create("Deep", a));
        m_stage.Create("Label", m_stage.Create("B", root));
        deep.Active = false;

        Assert.Same(deep, root.Find("Label"));
        Assert.Same(deep, root.Find("Deep/Label"));
        Assert.Null(root.Find("Root"));
        Assert.Same(root, root.FindFromHere("root", ignoreCase: true));
        var direct = m_stage.Create("Label", root);
        Assert.Same(direct, root.Find("Label"));
    }

    [Fact]
    public void Coroutines_wait_and_end_with_their_object()
    {
        var owner = m_stage.Create("Owner").Add<Recorder>();
        var inner = owner.Run(Steps("inner"));
        owner.Run(After(inner));
        for (var i = 0; i < 5; i++)
            m_stage.Step(0.05f);
        Assert.Equal(["inner 1", "inner 2", "after"], m_log.Lines);

        owner.Run(Steps("cut"));
        owner.Object.Active = false;
        owner.Object.Active = true;
        for (var i = 0; i < 5; i++)
            m_stage.Step(0.05f);
        Assert.DoesNotContain("cut 2", m_log.Lines);

        IEnumerator<Wait> Steps(string name)
        {
            m_log.Lines.Add($"{name} 1");
            yield return Wait.Seconds(0.09f);
            m_log.Lines.Add($"{name} 2");
        }

        IEnumerator<Wait> After(Coroutine other)
        {
            yield return Wait.For(other);
            m_log.Lines.Add("after");
        }
    }

    [Fact]
    public void Lookups_follow_tags_names_and_switches()
    {
        var a = m_stage.Create("A");
        var b = m_stage.Create("B", a);
        a.Tag = b.Tag = Tags.Floor;
        b.Add<EarlyRecorder>();
        Assert.Equal([a, b], m_stage.Lookup.AllByTag(Tags.Floor));
        Assert.Single(m_stage.Lookup.All<Recorder>());
        a.Active = false;
        Assert.Empty(m_stage.Lookup.AllByTag(Tags.Floor));
        Assert.Null(m_stage.Lookup.First<Recorder>());
        a.Active = true;
        b.Name = "C";
        Assert.Same(b, m_stage.Lookup.ByName("C"));
    }

    [Fact]
    public void A_steady_frame_allocates_nothing()
    {
        for (var i = 0; i < 100; i++)
            m_stage.Create($"{i}").Add<Mover>();
        for (var i = 0; i < 10; i++)
            m_stage.Step(1 / 60f);
        Assert.Equal(0, Allocations.In(() =>
        {
            for (var i = 0; i < 100; i++)
                m_stage.Step(1 / 60f);
        }));
    }

    private SceneObject Sleeping(string name)
    {
        var made = m_stage.Create(name);
        made.Active = false;
        return made;
    }
}

/// <summary>Shared by all copies, as assets are.</summary>
public class Journal : Asset
{
    public List<string> Lines { get; } = [];
}

public class Recorder : Component
{
    [Field] public Journal? Log { get; set; }

    protected override void OnCreated() => Note("Created");
    protected override void OnEnabled() => Note("Enabled");
    protected override void OnStarted() => Note("Started");
    protected override void OnPhysicsStep() => Note("Physics");
    protected override void OnFrameStep() => Note("Frame");
    protected override void OnLateStep() => Note("Late");
    protected override void OnDisabled() => Note("Disabled");
    protected override void OnDestroyed() => Note("Destroyed");

    private void Note(string hook) => Log?.Lines.Add($"{Object.Name}.{hook}");
}

[Order(-1)]
public class EarlyRecorder : Recorder;

public class Follower : Component
{
    [Field] public SceneObject? ObjectToFollow { get; set; }
    [Field] public SceneObject? Home { get; set; }
    [Field] public List<Recorder?> Friends { get; set; } = [];
}

public class Lender : Component
{
    public SceneObject? To { get; set; }

    protected override void OnDestroyed() => Object.Find("Body")!.SetParent(To);
}

public class Returner : Component
{
    public SceneObject? To { get; set; }

    protected override void OnDisabled() => Object.Find("Body")!.SetParent(To);
}

public class Thrower : Component
{
    protected override void OnFrameStep() => throw new InvalidOperationException("on purpose");
}

public class Mover : Component
{
    protected override void OnFrameStep() => Object.Move(new Vector3(Stage.Clock.Delta, 0, 0));
}
