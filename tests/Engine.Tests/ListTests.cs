using System.Numerics;

namespace Nuvra.Engine.Tests;

public class ListTests
{
    private readonly Stage m_stage = new();
    private readonly InterfaceRoot m_root;
    private readonly SimulatedPointer m_pointer;
    private readonly List<string> m_heard = [];

    public ListTests()
    {
        m_root = InterfaceRoot.Create(m_stage, "UI");
        m_pointer = new SimulatedPointer(m_stage, input => m_stage.Step(input, 1 / 60f));
    }

    [Theory]
    [InlineData(2, false, 0, 1, 100, 50, "a(0,0) b(100,0) c(0,-50)")]
    [InlineData(2, true, 0, 1, 100, 50, "a(0,0) b(0,-50) c(100,0)")]
    [InlineData(0, false, 0.5, 0.5, 100, 50, "a(-100,0) b(0,0) c(100,0)")]
    [InlineData(1, false, 0.5, 0, 100, 50, "a(0,100) b(0,50) c(0,0)")]
    [InlineData(0, false, 0, 1, -100, 50, "a(0,0) b(-100,0) c(-200,0)")]
    public void A_grid_places_its_visible_children(int perLine, bool columns, float pivotX, float pivotY, float width, float height, string expected)
    {
        var grid = m_stage.Create("Grid", m_root.Object).Add<Grid>();
        (grid.PerLine, grid.Columns, grid.Pivot, grid.Cell) = (perLine, columns, new Vector2(pivotX, pivotY), new Vector2(width, height));
        foreach (var name in new[] { "a", "hidden", "b", "c" })
            m_stage.Create(name, grid.Object).Active = name != "hidden";
        m_stage.Step(1 / 60f);
        Assert.Equal(expected, string.Join(' ', grid.Object.Children.Where(child => child.Active).Select(Describe)));
    }

    [Fact]
    public void A_grid_sorts_as_told_and_can_keep_empty_cells()
    {
        var grid = m_stage.Create("Grid", m_root.Object).Add<Grid>();
        grid.Cell = new Vector2(10, 10);
        foreach (var name in new[] { "b1", "c", "b2", "a" })
            m_stage.Create(name, grid.Object);
        grid.Comparison = (one, other) => one.Name[0].CompareTo(other.Name[0]);
        grid.Arrange();
        Assert.Equal("b1(10,0) c(30,0) b2(20,0) a(0,0)", string.Join(' ', grid.Object.Children.Select(Describe)));

        grid.Object.Children[3].Active = false;
        grid.Arrange();
        Assert.Equal("b1(0,0)", Describe(grid.Object.Children[0]));
        grid.SkipHidden = false;
        grid.Arrange();
        Assert.Equal("b1(10,0)", Describe(grid.Object.Children[0]));
    }

    [Fact]
    public void A_list_is_dragged_by_its_buttons_runs_on_and_stops_at_its_ends()
    {
        var view = List(10, 100, 400);
        Assert.Equal(150, Middle("Item0"), 0.01f);
        m_pointer.Click("Item1");
        Assert.Equal(["Item1"], m_heard);
        Assert.Throws<InvalidOperationException>(() => m_pointer.Click("Item5"));

        m_pointer.Drag("Item2", new Vector2(0, 200), frames: 20);
        Assert.Equal(["Item1"], m_heard);
        var afterDrag = Middle("Item0");
        Assert.InRange(afterDrag, 345, 375);
        Wait(2);
        Assert.True(Middle("Item0") > afterDrag + 20);
        m_pointer.Click("Item5");

        for (var i = 0; i < 8; i++)
            m_pointer.Drag("View", new Vector2(0, 190));
        Wait(2);
        Assert.Equal(-150, Middle("Item9"), 0.01f);
        Assert.Equal(1, view.Position);
        view.Step(-1);
        Wait(1);
        Assert.Equal(-150 - 400 / 3f, Middle("Item9"), 0.6f);
        view.ToStart();
        m_stage.Step(1 / 60f);
        Assert.Equal(150, Middle("Item0"), 0.01f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void A_row_begins_where_its_grid_does_and_moves_on_from_there(int direction)
    {
        var view = List(10, 100, 400);
        var grid = view.Content!.Require<Grid>();
        (grid.PerLine, grid.Cell) = (0, new Vector2(direction * 300, 0));
        (view.Horizontal, view.StepSize) = (true, 300);
        grid.Arrange();
        view.ToStart();
        Wait(0.1f);
        Assert.Equal(-150 * direction, Place("Item0"), 0.01f);
        view.Step(2);
        Wait(1);
        Assert.Equal(-150 * direction, Place("Item2"), 0.6f);
        view.Position = 1;
        Wait(0.1f);
        Assert.Equal(150 * direction, Place("Item9"), 0.01f);

        float Place(string name) => m_root.Object.FromWorld(m_pointer.Find(name).Position).X;
    }

    [Fact]
    public void Of_lists_in_lists_the_one_moves_that_the_drag_points_along()
    {
        var list = List(10, 100, 400);
        var pages = m_stage.Create("Pages", m_root.Object);
        var row = m_stage.Create("Row", pages);
        list.Object.SetParent(row);
        Box("Wide", row, 3000, 10);
        var outer = pages.Add<ScrollView>();
        (outer.Size, outer.Horizontal) = (new Vector2(600, 400), true);
        m_stage.Step(1 / 60f);
        outer.Position = 0.5f;
        foreach (var start in new[] { "View", "Item1" })
        {
            outer.Position = 0.5f;
            m_pointer.Drag(start, new Vector2(-200, 10));
            Assert.InRange(outer.Position, 0.55f, 0.7f);
            Assert.Equal(0, list.Position, 0.02f);
            outer.Position = 0.5f;
        }
        m_pointer.Drag("Item1", new Vector2(10, 200));
        Assert.Equal(0.5f, outer.Position);
        Assert.InRange(list.Position, 0.2f, 0.6f);
    }

    [Fact]
    public void A_scroll_bar_shows_and_sets_the_place()
    {
        var view = List(10, 100, 400);
        var bar = Box("Bar", m_root.Object, 40, 500);
        bar.Object.LocalPosition = new Vector3(400, 0, 0);
        var thumb = Box("Thumb", bar.Object, 40, 40);
        bar.Object.Add<ScrollBar>().View = view;
        m_stage.Step(1 / 60f);
        Assert.Equal(200, thumb.Size.Y, 0.01f);
        Assert.Equal(150, thumb.Object.LocalPosition.Y, 0.01f);
        m_pointer.Drag("Bar/Thumb", new Vector2(0, -150));
        Assert.Equal(0.5f, view.Position, 0.01f);
        view.Step(5);
        Wait(2);
        Assert.Equal(-150, thumb.Object.LocalPosition.Y, 1f);
    }

    [Fact]
    public void A_centring_list_settles_on_the_nearest_child_and_reports_each_choice()
    {
        var view = List(5, 100, 400);
        var center = view.Content!.Add<CenterOnChild>();
        center.Changed += child => m_heard.Add(child.Name);
        center.Center(view.Content!.Children[3]);
        Wait(1);
        Assert.Equal(0, Middle("Item3"), 0.01f);
        m_pointer.Press("View");
        m_pointer.MoveTo(m_pointer.PlaceOf("View") - new Vector2(0, 110 * 1280 / 2731f));
        for (var i = 0; i < 30; i++)
            m_pointer.MoveTo(m_pointer.PlaceOf("View") - new Vector2(0, 110 * 1280 / 2731f));
        m_pointer.Release();
        Wait(1);
        Assert.Equal(0, Middle("Item2"), 0.01f);
        center.Center(view.Content!.Children[2]);
        Assert.Equal(["Item3", "Item2"], m_heard);
    }

    [Fact]
    public void A_list_whose_centring_is_switched_off_ends_with_its_last_child()
    {
        var view = List(10, 100, 400);
        view.Content!.Add<CenterOnChild>().Enabled = false;
        view.Step(20);
        Wait(2);
        Assert.Equal(-150, Middle("Item9"), 0.6f);
    }

    [Fact]
    public void The_wheel_moves_what_lies_under_the_pointer_a_part_or_a_page_at_a_time()
    {
        var view = List(10, 100, 400);
        Roll(-1, -1, 1);
        Assert.Equal(150 + 400 / 3f, Middle("Item0"), 0.6f);
        view.Content!.Add<CenterOnChild>().Center(view.Content.Children[8]);
        Roll(-1);
        Assert.Equal(0, Middle("Item9"), 0.6f);
        Roll(-1, 1);
        Assert.Equal(0, Middle("Item8"), 0.6f);

        void Roll(params float[] notches)
        {
            foreach (var notch in notches)
                m_stage.Step(new FrameInput { Pointer = m_stage.Size / 2, Wheel = notch }, 1 / 60f);
            Wait(1);
        }
    }

    [Fact]
    public void An_endless_list_goes_on_with_its_first_child_after_the_last()
    {
        var view = List(7, 100, 400);
        view.Content!.Add<CenterOnChild>().Center(view.Content!.Children[6]);
        view.Content!.Add<EndlessList>().ItemSize = 100;
        Wait(1);
        Assert.Equal([100, 0, -100, -200], new[] { "Item5", "Item6", "Item0", "Item1" }.Select(name => MathF.Round(Middle(name))));
    }

    [Fact]
    public void Toggles_of_a_group_take_turns_and_tell_every_change()
    {
        var toggles = new List<Toggle>();
        foreach (var name in new[] { "A", "B" })
        {
            var toggle = Box(name, m_root.Object, 100, 100).Object.Add<Toggle>();
            toggle.Object.LocalPosition = new Vector3(200 * toggles.Count, 0, 0);
            toggle.Group = 7;
            toggle.Changed.Add(() => m_heard.Add($"{m_stage.Interface.Sender!.Object.Name} {((Toggle)m_stage.Interface.Sender).Value}"));
            toggles.Add(toggle);
        }
        m_pointer.Click("A");
        m_pointer.Click("A");
        toggles[1].Value = true;
        toggles[1].Value = true;
        Assert.Equal(["A True", "A False", "B True"], m_heard);
        toggles[1].AllowNone = true;
        m_pointer.Click("B");
        Assert.False(toggles[1].Value);
    }

    [Fact]
    public void A_slider_follows_the_finger_and_says_when_it_is_let_go()
    {
        var track = Box("Volume", m_root.Object, 400, 36);
        var thumb = Box("Thumb", track.Object, 84, 84);
        var slider = track.Object.Add<Slider>();
        slider.Value = 0.5f;
        m_stage.Create("World camera that sees everything").Add<Camera>();
        slider.Changed.Add(() => m_heard.Add("changed"));
        slider.DragFinished.Add(() => m_heard.Add("finished"));
        m_pointer.Drag("Volume", new Vector2(100, 0), frames: 1);
        Assert.Equal(0.75f, slider.Value, 0.001f);
        Assert.Equal(100, thumb.Object.LocalPosition.X, 0.1f);
        Assert.Equal(["changed", "finished"], m_heard);
        m_pointer.Drag("Volume", new Vector2(900, 0));
        Assert.Equal(1, slider.Value);
        slider.Value = float.NaN;
        Assert.Equal(0, slider.Value);
    }

    /// <summary>A list of buttons, the first at the top.</summary>
    private ScrollView List(int count, float cell, float height)
    {
        var view = m_stage.Create("View", m_root.Object);
        var grid = m_stage.Create("Grid", view).Add<Grid>();
        (grid.PerLine, grid.Cell) = (1, new Vector2(0, cell));
        for (var i = 0; i < count; i++)
        {
            var name = $"Item{i}";
            Box(name, grid.Object, 300, cell).Object.Add<Button>().Clicked.Add(() => m_heard.Add(name));
        }
        var scroll = view.Add<ScrollView>();
        scroll.Size = new Vector2(600, height);
        m_stage.Step(1 / 60f);
        return scroll;
    }

    private float Middle(string name) => m_root.Object.FromWorld(m_pointer.Find(name).Position).Y;

    private void Wait(float seconds)
    {
        for (var i = 0; i < seconds * 60; i++)
            m_stage.Step(1 / 60f);
    }

    private PictureWidget Box(string name, SceneObject parent, float width, float height)
    {
        var widget = m_stage.Create(name, parent).Add<PictureWidget>();
        widget.Size = new Vector2(width, height);
        return widget;
    }

    private static string Describe(SceneObject thing) => $"{thing.Name}({thing.LocalPosition.X},{thing.LocalPosition.Y})".Replace("-0)", "0)").Replace("(-0,", "(0,");
}
