using System.Numerics;

namespace Nuvra.Engine.Tests;

public class DragSheetTests
{
    private readonly Stage m_stage = new() { Size = new Vector2(1280, 720) };
    private readonly InterfaceRoot m_root;
    private readonly SimulatedPointer m_pointer;
    private readonly SceneObject m_sheet;
    private int m_taps;

    public DragSheetTests()
    {
        m_root = InterfaceRoot.Create(m_stage, "UI");
        m_pointer = new SimulatedPointer(m_stage, input => m_stage.Step(input, 1 / 60f));
        m_sheet = Box("Sheet", m_root.Object, 800, 600);
        var sheet = m_sheet.Add<DragSheet>();
        (sheet.Window, sheet.Scales) = (new Vector2(800, 600), new Vector2(1, 3));
        Box("Shell", m_sheet, 100, 100).Add<TouchArea>().Clicked += () => m_taps++;
        m_stage.Step(1 / 60f);
    }

    [Theory]
    [InlineData("Sheet")]
    [InlineData("Shell")]
    public void A_sheet_is_dragged_by_all_that_lies_on_it_until_its_edge_shows(string grasped)
    {
        m_pointer.Drag(grasped, new Vector2(100, 0));
        Assert.Equal(Vector3.Zero, m_sheet.LocalPosition);

        m_sheet.LocalScale = new Vector3(2, 2, 1);
        m_taps = 0;
        m_pointer.Drag(grasped, new Vector2(100, -50));
        Assert.Equal(100, m_sheet.LocalPosition.X, 0.5f);
        Assert.Equal(-50, m_sheet.LocalPosition.Y, 0.5f);
        m_pointer.Drag(grasped, new Vector2(200, 0));
        m_pointer.Drag(grasped, new Vector2(200, 0));
        Assert.Equal(400, m_sheet.LocalPosition.X, 0.5f);
        Assert.Equal(0, m_taps);
        m_pointer.Click("Shell");
        Assert.Equal(1, m_taps);
    }

    [Fact]
    public void Scaling_stays_within_its_limits_and_leaves_no_gap()
    {
        (m_sheet.LocalScale, m_sheet.LocalPosition) = (new Vector3(9, 9, 1), new Vector3(5000, -5000, 0));
        m_stage.Step(1 / 60f);
        Assert.Equal(3, m_sheet.LocalScale.X);
        Assert.Equal(new Vector3(800, -600, 0), m_sheet.LocalPosition);
        m_sheet.LocalScale = new Vector3(0.1f, 0.1f, 1);
        m_stage.Step(1 / 60f);
        Assert.Equal(1, m_sheet.LocalScale.X);
        Assert.Equal(Vector3.Zero, m_sheet.LocalPosition);
    }

    [Fact]
    public void A_widget_knows_its_corners_in_the_world()
    {
        var post = m_stage.Create("Post");
        (post.LocalPosition, post.LocalScale, post.LocalRotation) = (new Vector3(10, 20, 0), new Vector3(2), Poses.Euler(new Vector3(0, 0, 90)));
        var widget = Box("Flag", post, 4, 2).Require<PictureWidget>();
        widget.Pivot = Vector2.Zero;
        Span<Vector3> corners = stackalloc Vector3[4];
        widget.ReadCorners(corners);
        Vector3[] expected = [new(10, 20, 0), new(6, 20, 0), new(6, 28, 0), new(10, 28, 0)];
        for (var i = 0; i < 4; i++)
            Assert.True(Vector3.Distance(expected[i], corners[i]) < 0.001f, $"{i}: {corners[i]}");
        var box = widget.GetWorldBox();
        Assert.Equal(6, box.X, 0.001f);
        Assert.Equal(8, box.Height, 0.001f);
    }

    private SceneObject Box(string name, SceneObject parent, float width, float height)
    {
        var thing = m_stage.Create(name, parent);
        thing.Add<PictureWidget>().Size = new Vector2(width, height);
        return thing;
    }
}
