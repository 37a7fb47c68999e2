using System.Numerics;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public sealed class VisualEffectTests
{
    private const string List = """
        <VisualEffects>
          <Effect id="Burst" path="Effects/Burst" cacheSize="2"/>
          <Effect id="Burst" path="Effects/Other"/>
          <Effect id="Small" path="Effects/Burst" cacheSize="-3"/>
        </VisualEffects>
        """;

    private readonly Stage m_stage = ClientStage.Make();
    private readonly VisualEffectManager m_effects;

    public VisualEffectTests()
    {
        m_stage.Assets.Add("builtin", new Dictionary<string, Asset>
        {
            ["XML/VisualEffects"] = new TextAsset(List),
            ["Effects/Burst"] = new Template("""<object name="Burst"><particles burst="3" life="0.5 0.5"/></object>"""),
        });
        m_effects = m_stage.Create("Effects").Add<VisualEffectManager>();
        m_effects.Init();
    }

    [Fact]
    public void A_pool_grows_only_for_a_caller_that_allows_it_and_gets_everything_back()
    {
        Assert.NotNull(Play("Burst"));
        Assert.NotNull(Play("Burst"));
        Assert.Null(Play("Burst"));
        var third = Play("Burst", create: true);
        Assert.NotNull(third);

        Run(0.7f);
        Assert.True(third.ready);
        Assert.False(third.Object.Active);
        Assert.Equal(default, third.Object.Position);
        Assert.All(Enumerable.Range(0, 3), _ => Assert.NotNull(Play("Burst")));
        Assert.Null(Play("Burst"));
        Assert.NotNull(Play("Small"));
        Assert.Null(Play("Unknown", create: true));
    }

    [Fact]
    public void An_effect_follows_its_object_and_ends_with_it()
    {
        var leader = m_stage.Create("Leader");
        var effect = m_effects.Play("Burst", default, default, leader, false)!;
        leader.Position = new Vector3(1, 2, 3);
        Run(0.1f);
        Assert.Equal(new Vector3(1, 2, 3), effect.Object.Position);

        leader.Active = false;
        Run(0.05f);
        Assert.True(effect.ready);
    }

    [Fact]
    public void A_caller_that_clears_its_effect_does_not_end_the_next_one()
    {
        var mine = Play("Small");
        m_effects.Clear(ref mine);
        var others = Play("Small");
        m_effects.Clear(ref mine);
        Assert.False(others!.ready);
    }

    private VisualEffect? Play(string id, bool create = false) => m_effects.Play(id, new Vector3(5, 0, 0), default, null, create);

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += 0.05f)
            m_stage.Step(0.05f);
    }
}
