using System.Numerics;
using Nuvra.Client.Foundation;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>A thing that can be used by a tap.</summary>
public class InteractiveObjectTests
{
    private readonly Stage m_stage = new Wire().Stage;
    private readonly SceneObject m_thing;
    private readonly InteractiveObject m_interactive;

    public InteractiveObjectTests()
    {
        var config = m_stage.Create("Config").Add<Config>();
        config.ParseConfig("""<Config><Entry name="interactive_highlight_duration" type="float" value="0.3"/><Entry name="interactive_highlight_r" type="float" value="1"/></Config>""");
        m_thing = m_stage.Create("Thing");
        m_thing.Position = new Vector3(1, 2, 3);
        m_thing.Add<MeshRenderer>().Materials = [new Material { Color = Color.White }];
        m_interactive = m_thing.Add<InteractiveObject>();
        (m_interactive.interactionRadius, m_interactive.pivotOffset) = (0.5f, new Vector3(1, 1, 0));
        m_stage.Step(0.1f);
    }

    private Color Shown => m_thing.Get<MeshRenderer>()!.Materials[0].Color;

    [Fact]
    public void It_flashes_for_a_moment_and_never_stays_so()
    {
        m_interactive.Highlight();
        m_stage.Step(0.2f);
        Assert.Equal(new Color(1, 0, 0, 1), Shown);
        m_stage.Step(0.2f);
        Assert.Equal(Color.White, Shown);
        m_interactive.Highlight();
        m_thing.Remove(m_interactive);
        m_stage.Step(0.2f);
        Assert.Equal(Color.White, Shown);
    }

    [Fact]
    public void Without_a_shape_of_its_own_it_gets_one_to_tap()
    {
        var sphere = m_thing.Get<SphereCollider>()!;
        Assert.Equal((0.5f, true, Layers.Interactive), (sphere.Radius, sphere.Trigger, m_thing.Layer));
        Assert.Equal(new Vector3(2, 0, 3), m_interactive.GetInteractionPoint());
    }

    [Fact]
    public void What_a_zone_placed_bounces_when_it_is_used_and_keeps_its_size()
    {
        var thing = m_stage.Create("Bell");
        thing.LocalScale = new Vector3(2);
        var bell = thing.Add<PlacedObject>();
        var least = 2f;
        foreach (var frames in (ReadOnlySpan<int>)[3, 30])
        {
            // Once more before it is still again.
            bell.Interact();
            for (var i = 0; i < frames; i++)
            {
                m_stage.Step(0.02f);
                least = Math.Min(least, thing.LocalScale.Y);
            }
        }
        Assert.InRange(least, 1.8f, 1.9f);
        Assert.Equal(new Vector3(2), thing.LocalScale);
    }
}
