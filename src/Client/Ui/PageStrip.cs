using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>Something on a page that holds its picture only while somebody may look at it.</summary>
public interface IPageItem
{
    /// <summary>Its page is the current one.</summary>
    void LoadPicture();

    /// <summary>Its page is further away than the next one.</summary>
    void UnloadPicture();
}

/// <summary>
/// Things on pages side by side, so many to a page. It belongs beside the "centerOnChild" of a scroll view that moves
/// sideways, and knows the arrows and the label with the page's number; whoever hears the arrows calls <see cref="Turn"/>.
/// Only what lies on the current page fetches its picture, however one got there. In Hebrew they begin at the right.
/// </summary>
public class PageStrip : Component
{
    [Field] private int m_perPage = 12;
    [Field] private int m_perLine = 4;

    /// <summary>From one thing to the next, and from one page to the next.</summary>
    [Field] private Vector2 m_cell = new(300, 300);
    [Field] private float m_pageWidth = 1200;

    [Field] private SceneObject? m_left;
    [Field] private SceneObject? m_right;
    [Field] private Label? m_pageLabel;

    /// <summary>Pages that the label tells of at least: an album without photos has none, a list without friends an empty one.</summary>
    [Field] private int m_leastPages = 1;

    private readonly List<SceneObject> m_pages = [];
    private CenterOnChild m_center = null!;

    public IReadOnlyList<SceneObject> pages => m_pages;

    /// <summary>Counted from 0.</summary>
    public int current { get; private set; }

    /// <summary>Destroys all pages with what lies on them.</summary>
    public void Clear()
    {
        foreach (var page in m_pages)
            page.Destroy();
        m_pages.Clear();
        current = 0;
        ShowPlace();
    }

    /// <summary>Makes the pages for so many things at once; the things themselves may follow bit by bit.</summary>
    public void Reserve(int count)
    {
        while (m_pages.Count * m_perPage < count)
            AddPage();
    }

    /// <summary>Puts something onto its page, behind what lies there.</summary>
    /// <param name="item">Anything with a place of its own.</param>
    /// <param name="number">Its place among all, from 0. A page with missing ones has room left at its end.</param>
    public void Add(SceneObject item, int number)
    {
        Reserve(number + 1);
        var page = m_pages[number / m_perPage];
        var (line, place) = Math.DivRem(page.Children.Count, m_perLine);
        item.SetParent(page, Keep.Nothing);
        item.LocalPosition = new Vector3(ReadingDirection.Sign * (place - (m_perLine - 1) / 2f) * m_cell.X, ((m_perPage / m_perLine - 1) / 2f - line) * m_cell.Y, 0);
    }

    /// <summary>Goes to a page; one beyond the ends means the last one there.</summary>
    /// <param name="page">Counted from 0.</param>
    /// <param name="atOnce">Without showing the way.</param>
    public void Show(int page, bool atOnce = false)
    {
        if (m_pages.Count == 0)
        {
            ShowPlace();
            return;
        }
        var next = m_pages[Math.Clamp(page, 0, m_pages.Count - 1)];
        var isThere = m_center.Centered == next;
        m_center.Center(next, atOnce);
        if (isThere)
            OnCentered(next);
    }

    /// <summary>Goes so many pages to the right, or to the left.</summary>
    public void Turn(int pages) => Show(current + ReadingDirection.Sign * pages);

    protected override void OnCreated()
    {
        m_center = Object.Require<CenterOnChild>();
        m_center.Changed += OnCentered;
    }

    protected override void OnDestroyed() => m_center.Changed -= OnCentered;

    private void AddPage()
    {
        var page = Stage.Create($"Page{m_pages.Count + 1}", Object);
        page.LocalPosition = new Vector3(ReadingDirection.Sign * m_pages.Count * m_pageWidth, 0, 0);
        page.SetLayer(Object.Layer);
        m_pages.Add(page);
    }

    private void OnCentered(SceneObject page)
    {
        current = Math.Max(0, m_pages.IndexOf(page));
        for (var i = 0; i < m_pages.Count; i++)
            if (Math.Abs(i - current) != 1)
                foreach (var item in m_pages[i].Children)
                    if (i == current)
                        item.Get<IPageItem>()?.LoadPicture();
                    else
                        item.Get<IPageItem>()?.UnloadPicture();
        ShowPlace();
    }

    private void ShowPlace()
    {
        var (back, on) = ReadingDirection.Sign > 0 ? (m_left, m_right) : (m_right, m_left);
        if (back != null)
            back.Active = current > 0;
        if (on != null)
            on.Active = current < m_pages.Count - 1;
        if (m_pageLabel == null)
            return;
        var word = StringManager.Format("SCREEN_LUGGAGE__PAGE_LABEL");
        var count = Math.Max(m_leastPages, m_pages.Count);
        var place = $"{Math.Min(current + 1, count)}/{count}";
        m_pageLabel.Text = ReadingDirection.Sign > 0 ? $"{word} {place}" : $"{place} {word}";
    }
}
