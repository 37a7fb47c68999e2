using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Estates;

/// <summary>A cell of the ring. Its name says what it is.</summary>
public class EstatesCell : Component
{
    public enum CellType
    {
        Start = 0,
        Sheriff = 1,
        Pirates = 2,
        Nuvrazilla = 3,
        Zone = 4,
        Card = 5,
    }

    public enum Zone
    {
        Viz = 0,
        Kruger = 1,
        Ruvuzizur = 2,
        London = 3,
        Devad = 4,
        Hollywood = 5,
    }

    private static readonly Vector3[] s_housePlaces = [new(-40, 30, 0), new(40, 30, 0), new(0, -30, 0)];

    [Bind("Border")] private SpriteWidget m_border = null!;
    [Bind("Top")] private SpriteWidget m_top = null!;
    [Bind("Grid")] private SceneObject m_grid = null!;
    [Bind("Label")] private Label m_costLabel = null!;
    private readonly List<SceneObject> m_houses = [];
    private EstatesConfig.Zone m_zone = null!;

    public CellType cellType { get; private set; }
    public int housesCount { get; private set; }

    /// <summary>None before somebody has bought it.</summary>
    public EstatesPlayer? owner { get; private set; }

    public EstatesConfig.Zone zone => m_zone;
    public int GetCurrentCost() => m_zone.GetCost(housesCount);
    public int GetNextUpgradeCost() => m_zone.Upgrades[housesCount];
    public int GetCurrentPayout() => m_zone.Payouts[housesCount];
    public int GetNextUpgradePayout() => m_zone.Payouts[housesCount + 1];

    public void SetType()
    {
        cellType = Enum.GetValues<CellType>().FirstOrDefault(type => type < CellType.Zone && Object.Name.Contains(type.ToString(), StringComparison.Ordinal),
            Enum.GetNames<Zone>().Any(name => Object.Name.Contains(name, StringComparison.Ordinal)) ? CellType.Zone
            : Object.Name.Contains("Card", StringComparison.Ordinal) ? CellType.Card : CellType.Start);
        if (cellType == CellType.Zone)
            CreateZone();
        else if (cellType != CellType.Card && Object.Name.Contains(cellType.ToString(), StringComparison.Ordinal))
            m_costLabel.Text = HebrewInput.HebrewFix(EstatesConfig.GetCellLabel(cellType));
    }

    private void CreateZone()
    {
        m_zone = EstatesConfig.GetZone(Object.Name);
        m_border.Color = Color.Clear;
        ShowCost();
    }

    public void SetOwner(EstatesPlayer player)
    {
        owner = player;
        m_border.Color = m_top.Color = player.Color;
    }

    /// <summary>Houses stay, and change their look.</summary>
    public void BuyZone(EstatesPlayer player)
    {
        SetOwner(player);
        CreateHouses(player);
        ShowHouses(housesCount);
    }

    private void CreateHouses(EstatesPlayer player)
    {
        RemoveHouses();
        foreach (var place in s_housePlaces)
        {
            var house = player.HousePrefab.Make(Stage, m_grid);
            house.LocalPosition = place;
            house.SetLayer(m_grid.Layer);
            m_houses.Add(house);
        }
    }

    private void RemoveHouses()
    {
        m_grid.DestroyChildren();
        m_houses.Clear();
    }

    private void ShowHouses(int count)
    {
        for (var i = 0; i < m_houses.Count; i++)
            m_houses[i].Active = i < count;
    }

    public void AddHouse()
    {
        if (housesCount < EstatesRules.MOST_HOUSES)
            ShowHouses(++housesCount);
        ShowCost();
    }

    public void RemoveOwner()
    {
        owner = null;
        m_border.Color = Color.Clear;
        m_top.Color = Color.Black;
        housesCount = 0;
        RemoveHouses();
        ShowCost();
    }

    private void ShowCost() => m_costLabel.Text = GetCurrentCost().ToString(CultureInfo.InvariantCulture);
}
