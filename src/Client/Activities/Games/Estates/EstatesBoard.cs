namespace Nuvra.Activities.Estates;

/// <summary>The ring of cells, in the order in which one walks. The first is the start.</summary>
public class EstatesBoard : Component
{
    private List<EstatesCell> m_cells = [];
    private List<EstatesCell> m_zones = [];

    public void Init()
    {
        m_cells = Object.GetAll<EstatesCell>();
        m_cells.ForEach(static cell => cell.SetType());
        m_zones = m_cells.FindAll(static cell => cell.cellType == EstatesCell.CellType.Zone);
    }

    public EstatesCell GetStartingCell() => m_cells[0];

    public EstatesCell GetCell(int index) => m_cells[index];

    /// <summary>None if there is no such cell.</summary>
    public EstatesCell? GetCell(string? name) => m_cells.Find(cell => cell.Object.Name == name);

    public int GetIndex(EstatesCell cell) => m_cells.IndexOf(cell);

    /// <summary>The way from one cell on, beginning with that cell.</summary>
    public EstatesCell[] GetCells(int start, int steps) => [.. Enumerable.Range(start, steps + 1).Select(index => m_cells[index % m_cells.Count])];

    public bool OwnedZoneExists(EstatesPlayer player) => m_zones.Exists(zone => zone.owner == player);

    public bool UnownedZoneExists() => m_zones.Exists(static zone => zone.owner == null);

    public bool OwnedUpgradableZoneExists(EstatesPlayer player) => m_zones.Exists(zone => zone.owner == player && zone.housesCount < EstatesRules.MOST_HOUSES);

    /// <summary>Of those of a player, or of those without owner.</summary>
    public EstatesCell? GetLeastExpensiveZone(EstatesPlayer? player) => m_zones.Where(zone => zone.owner == player).MinBy(static zone => zone.GetCurrentCost());

    public EstatesCell? GetMostExpensiveZone(EstatesPlayer player) => m_zones.Where(zone => zone.owner == player).MaxBy(static zone => zone.GetCurrentCost());
}
