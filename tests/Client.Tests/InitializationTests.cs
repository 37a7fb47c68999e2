using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>In which order managers start, and who waits for whom.</summary>
public sealed class InitializationTests : IDisposable
{
    private readonly Stage m_stage = ClientStage.Make();
    private readonly List<string> m_started = [];
    private readonly InitializationManager m_initialization;

    public InitializationTests() => m_initialization = m_stage.Create("Initialization").Add<InitializationManager>();

    [Fact]
    public void Managers_start_by_priority_and_only_those_of_the_tag_that_are_not_ready()
    {
        Make("third", 2);
        Make("first", 0, tag: "default");
        Make("second", 1);
        Make("other", 0, tag: "other");
        Make("ready", 0).SetReady();
        Make("hidden", 0).Object.Active = false;
        m_initialization.Init("", false);
        Assert.Equal(["first", "second", "third"], m_started);
        Assert.False(m_initialization.IsDone("default"));
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 2)]
    public void A_blocking_manager_holds_back_the_later_ones_until_it_was_seen_ready(bool atOnce, int frames)
    {
        var first = Make("first", 0, blocking: true, readyAtOnce: atOnce);
        Make("second", 1);
        Make("third", 2);
        m_initialization.Init("default", false);
        if (!atOnce)
        {
            Run(5);
            Assert.Equal(["first"], m_started);
            first.SetReady();
        }
        Run(frames - 1);
        Assert.Equal(["first"], m_started);
        Run(1);
        Assert.Equal(["first", "second", "third"], m_started);
    }

    [Fact]
    public void A_tag_that_is_done_starts_again_only_when_asked_to()
    {
        var done = new List<string>();
        void Hear(string tag) => done.Add(tag);
        InitializationManager.OnManagersInitialized += Hear;
        try
        {
            m_initialization.Init("tag", false);
            Assert.Equal((true, false), (m_initialization.IsDone("tag"), m_initialization.done));
            Run(1);
            Assert.True(m_initialization.done);
            Make("late", 0, tag: "tag", readyAtOnce: true);
            m_initialization.Init("tag", false);
            Assert.Empty(m_started);
            m_initialization.Init("tag", true);
            Assert.Equal(["late"], m_started);
            Make("later", 0, tag: "tag", readyAtOnce: true);
            m_initialization.ClearCompleteTags();
            m_initialization.Init("tag", false);
            Assert.Equal(["late", "later"], m_started);
            Assert.Equal(["tag", "tag", "tag"], done);
        }
        finally
        {
            InitializationManager.OnManagersInitialized -= Hear;
        }
    }

    [Fact]
    public void Progress_is_the_mean_of_all_tags()
    {
        m_initialization.Init("empty", false);
        for (var priority = 0; priority < 4; priority++)
            Make($"{priority}", priority, blocking: true);
        m_initialization.Init("default", false);
        Run(1);
        Assert.Equal(0.625f, m_initialization.progress);
    }

    /// <summary>There is only one at a time, also over several stages.</summary>
    public void Dispose()
    {
        m_initialization.Object.Destroy();
        Run(1);
    }

    private void Run(int frames)
    {
        for (var i = 0; i < frames; i++)
            m_stage.Step(0.1f);
    }

    private TestManager Make(string name, int priority, string tag = "", bool blocking = false, bool readyAtOnce = false)
    {
        var manager = m_stage.Create(name).Add<TestManager>();
        manager.Set(priority, tag, blocking, () =>
        {
            m_started.Add(name);
            if (readyAtOnce)
                manager.SetReady();
        });
        return manager;
    }

    public class TestManager : ManagerBase
    {
        private Action m_start = null!;

        public void Set(int priority, string tag, bool blocking, Action start) =>
            (m_initializationPriority, m_initizalizationTag, m_initializationBlocking, m_start) = (priority, tag, blocking, start);

        protected override void OnInit() => m_start();

        protected override void CreateGlobalInstance() { }
    }
}
