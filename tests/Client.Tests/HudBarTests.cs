using System.Numerics;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>The small things on the HUD that move by themselves.</summary>
public sealed class HudBarTests
{
    private const float Frame = 0.05f;

    private readonly Stage m_stage = ClientStage.Make();

    [Fact]
    public void The_bar_turns_round_where_it_is()
    {
        var bar = MakeBar();
        bar.Toggle();
        Run(0.15f);
        var halfWay = bar.Object.LocalPosition.Y;
        Assert.InRange(halfWay, -119, -1);

        bar.Toggle();
        Run(Frame);
        Assert.InRange(bar.Object.LocalPosition.Y, halfWay - 5, halfWay + 5);
        Assert.False(bar.Visible);
        Run(0.4f);
        Assert.Equal(-120, bar.Object.LocalPosition.Y);
        Assert.True(bar.Object.Child("SelectionBubble")!.Active);
        Run(1);
        Assert.False(bar.Object.Child("SelectionBubble")!.Active);
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1, 1)]
    [InlineData(3, 3)]
    public void A_highlight_swells_as_often_as_it_should_and_leaves_the_button_as_it_was(int repeats, int swells)
    {
        var button = MakeHighlight(repeats);
        button.Highlight();
        var counted = 0;
        var before = HUDButtonHighlight.State.Idle;
        for (var i = 0; i < 60; i++)
        {
            counted += button.state == HUDButtonHighlight.State.ScaleUp && before != HUDButtonHighlight.State.ScaleUp ? 1 : 0;
            before = button.state;
            Run(Frame);
        }
        Assert.Equal(swells, counted);
        Assert.Equal(new Vector3(2), button.Object.LocalScale);
        Assert.False(button.Object.Child("Glow")!.Active);
    }

    [Fact]
    public void A_second_highlight_in_the_middle_of_the_first_does_not_make_the_button_larger_for_good()
    {
        var button = MakeHighlight(1);
        button.Highlight();
        Run(0.15f);
        Assert.True(button.Object.LocalScale.X > 2);
        button.Highlight();
        Run(1);
        Assert.Equal(new Vector3(2), button.Object.LocalScale);
    }

    private HudAnimationSelection MakeBar()
    {
        var top = m_stage.Create("Bar");
        var bubble = m_stage.Create("SelectionBubble", top);
        m_stage.Create("AnimationSelectionLeftButton", bubble).Add<Button>();
        m_stage.Create("AnimationSelectionRightButton", bubble).Add<Button>();
        m_stage.Create("AnimationIcons", bubble).Add<ScrollView>();
        var bar = top.Add<HudAnimationSelection>();
        bar.Init();
        return bar;
    }

    private HUDButtonHighlight MakeHighlight(int repeats)
    {
        var button = new Template($"""<object name="Button" scale="2"><HUDButtonHighlight glowName="Glow" repeats="{repeats}"/><object name="Glow"/></object>""")
            .Make(m_stage).Require<HUDButtonHighlight>();
        button.Init();
        return button;
    }

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds - Frame / 2; time += Frame)
            m_stage.Step(Frame);
    }
}
