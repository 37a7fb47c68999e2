using System.Numerics;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>Many things on pages, of which only those hold pictures that one may see.</summary>
public sealed class PageStripTests
{
    private readonly Stage m_stage = ClientStage.Make();
    private readonly PageStrip m_strip;
    private readonly SceneObject m_view;

    public PageStripTests()
    {
        m_view = new Template("""
            <object name="Pages">
              <scrollView size="900 600" horizontal="true"/>
              <object name="Grid"><centerOnChild/><PageStrip perPage="6" perLine="3" cell="300 300" pageWidth="900" left="/Left" right="/Right"/></object>
              <object name="Left"/><object name="Right"/>
            </object>
            """).Make(m_stage);
        m_strip = m_view.Child("Grid")!.Require<PageStrip>();
    }

    [Fact]
    public void Pages_fill_one_after_the_other_and_only_the_near_ones_hold_pictures()
    {
        var items = Fill(26);
        m_strip.Show(0, atOnce: true);
        Assert.Equal(5, m_strip.pages.Count);
        Assert.Equal(2, m_strip.pages[4].Children.Count);
        Assert.Equal((0..6, "Right"), (Loaded(items), Arrows()));
        m_strip.Turn(1);
        m_strip.Turn(1);
        Assert.Equal((6..18, "Left Right"), (Loaded(items), Arrows()));
        m_strip.Turn(9);
        Assert.Equal((24..26, "Left"), (Loaded(items), Arrows()));
        m_strip.Clear();
        m_stage.Step(new FrameInput(), 0.05f);
        Assert.Equal((0, ""), (m_strip.pages.Count, Arrows()));
    }

    [Fact]
    public void A_page_that_is_dragged_into_view_counts_like_one_reached_by_an_arrow()
    {
        var items = Fill(18);
        m_strip.Show(0, atOnce: true);
        m_view.Child("Grid")!.Require<CenterOnChild>().Center(m_strip.pages[2]);
        Assert.Equal((2, 12..18, "Left"), (m_strip.current, Loaded(items), Arrows()));
    }

    private TestItem[] Fill(int count)
    {
        var items = new TestItem[count];
        for (var i = 0; i < count; i++)
        {
            items[i] = m_stage.Create($"Item{i}").Add<TestItem>();
            m_strip.Add(items[i].Object, i);
        }
        // The second one of the second row.
        Assert.Equal(new Vector3(0, -150, 0), items[4].Object.LocalPosition);
        return items;
    }

    /// <summary>They lie side by side.</summary>
    private static Range Loaded(TestItem[] items)
    {
        var (first, last) = (Array.FindIndex(items, static item => item.IsLoaded), Array.FindLastIndex(items, static item => item.IsLoaded));
        Assert.All(items[first..(last + 1)], static item => Assert.True(item.IsLoaded));
        return first..(last + 1);
    }

    private string Arrows() => string.Join(' ', m_view.Children.Where(static child => child.Active && child.Name != "Grid").Select(static child => child.Name));

    private sealed class TestItem : Component, IPageItem
    {
        public bool IsLoaded { get; private set; }

        public void LoadPicture() => IsLoaded = true;

        public void UnloadPicture() => IsLoaded = false;
    }
}
