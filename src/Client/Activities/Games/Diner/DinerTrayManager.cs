namespace Nuvra.Activities.Diner;

/// <summary>What lies on the tray. It has no limit, but the highest sandwiches sway.</summary>
public class DinerTrayManager : Component
{
    private const int FIRST_LAYER = 5;
    private const int SWAYS_FROM = 12;

    private readonly List<string> m_tray = [];
    [Bind("../../Instantiables/TrayCell")] private DinerTrayItem m_prefab = null!;
    [Bind(".")] private Grid m_grid = null!;
    [Bind("..")] private ClipPlayer m_clips = null!;
    private Pool<DinerTrayItem> m_pool = null!;

    /// <summary>From the bottom up.</summary>
    public IReadOnlyList<string> Tray => m_tray;

    protected override void OnCreated() => m_pool = new Pool<DinerTrayItem>(m_prefab, Object);

    public void AddIngredient(string piece)
    {
        m_pool.Take().Show(piece, FIRST_LAYER + m_tray.Count);
        m_tray.Add(piece);
        m_grid.Arrange();
        if (m_tray.Count == SWAYS_FROM)
            m_clips.CrossFade("Swaying");
    }

    /// <summary>The sandwich leaves the tray as a clip says.</summary>
    public void Leave(string clip) => m_clips.Play(clip);

    public void Clear()
    {
        m_tray.Clear();
        m_pool.Clear();
        m_clips.Play("Standing");
    }
}
