using System.Numerics;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public sealed class OSFTests
{
    private readonly Stage m_stage = ClientStage.Make();
    private readonly SceneObject m_screen;
    private readonly OSFManager m_manager;

    public OSFTests()
    {
        m_stage.Assets.Add("builtin", new Dictionary<string, Asset>
        {
            ["XML/OSF"] = new TextAsset("""
                <OSFs>
                  <OSF id="Word" path="OSF/Word" cacheSize="2"/>
                  <OSF id="Word" path="OSF/Other"/>
                  <OSF id="Few" path="OSF/Word" cacheSize="-3"/>
                </OSFs>
                """),
            ["OSF/Word"] = new Template("""<object name="Word"><tweenScale from="0.5" to="1" duration="0.5" enabled="false"/><label text="Super"/></object>"""),
        });
        m_screen = InterfaceRoot.Create(m_stage, "Interface").Object;
        m_manager = m_stage.Create("Manager").Add<OSFManager>();
        m_manager.Init();
    }

    [Fact]
    public void A_pool_grows_only_for_a_caller_that_allows_it_and_gets_everything_back()
    {
        Assert.True(m_manager.initialized);
        Assert.NotNull(Play("Word"));
        Assert.NotNull(Play("Word"));
        Assert.Null(Play("Word"));
        var third = m_manager.Play("Word", m_screen, 0, "");
        Assert.NotNull(third);
        Assert.NotNull(Play("Few"));
        Assert.Null(Play("Few"));
        Assert.Null(Play("Unknown"));

        Run(0.7f);
        Assert.True(third.ready);
        Assert.Equal((false, m_manager.Object), (third.Object.Active, third.Object.Parent));
        Assert.All(Enumerable.Range(0, 3), _ => Assert.NotNull(Play("Word")));
    }

    [Fact]
    public void It_waits_says_what_it_is_told_and_keeps_that_word()
    {
        var word = m_manager.Play("Few", m_screen, 0.5f, "Wow")!;
        Run(0.4f);
        Assert.Equal(0.5f, Scale(word));
        Run(0.4f);
        Assert.InRange(Scale(word), 0.6f, 0.9f);
        m_manager.Stop();
        Assert.True(word.ready);
        Assert.Same(word, m_manager.Play("Few", m_screen, 0, ""));
        Assert.Equal("Wow", word.Object.GetAll<Label>()[0].Text);

        static float Scale(OSF word) => word.Object.Children[0].LocalScale.X;
    }

    [Fact]
    public void It_shows_over_its_place_in_the_world_follows_and_ends_with_whom_it_follows()
    {
        var seer = m_stage.Create("WorldCamera");
        seer.Tag = Tags.MainCamera;
        seer.Position = new Vector3(0, 0, -10);
        seer.Add<Camera>().LayerMask = Layers.Mask(0);
        var leader = m_stage.Create("Leader");
        Run(0.05f);
        var word = m_manager.PlayInWorldPosition("Few", m_screen, default, 0, leader, 0, "", false)!;
        Assert.Equal(0, word.Object.LocalPosition.X, 0.01f);
        leader.Position = new Vector3(1, 0, 0);
        Run(0.05f);
        Assert.InRange(word.Object.LocalPosition.X, 50, 1000);
        leader.Active = false;
        Run(0.05f);
        Assert.True(word.ready);
    }

    [Fact]
    public void What_was_destroyed_with_its_screen_is_replaced()
    {
        var game = m_stage.Create("Game", m_screen);
        m_manager.Play("Few", game, 0, "");
        game.Destroy();
        Run(0.05f);
        m_manager.Stop();
        Assert.NotNull(Play("Few"));
    }

    private OSF? Play(string id) => m_manager.Play(id, m_screen, default, 0, null, 0, "", false);

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += 0.05f)
            m_stage.Step(0.05f);
    }
}
