using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>The orbs that hang from the top and come down, slowly. It knows no points and no end of the game.</summary>
public class GachaPopBoard : Component
{
    public const int BOARD_WIDTH = 15;
    public const int BOARD_HEIGHT = 14;
    public const float CELL_HALF_WIDTH = 0.323f;
    public const float CELL_HEIGHT = 0.56f;

    /// <summary>An orb of this name takes along whatever is near.</summary>
    public const string BOMB_NAME = "Bomb";

    /// <summary>The first cell, before the board comes down.</summary>
    public static readonly Vector2 ORIGIN_POINT = new(-4.45f, 5.8f);

    protected readonly GachaPopGrid<GachaPopOrb> m_board = new(static orb => orb.Object.Name);
    private readonly List<GachaPopOrb> m_found = [];

    /// <summary>How far it has come down since the last new row, in rows.</summary>
    private float m_scroll;

    public float scrollAmount => m_scroll;
    public int height => BOARD_HEIGHT;

    protected int bombRadius { get; private set; }

    /// <summary>What each orb that was shot is reported as, before its colour.</summary>
    protected virtual string colorEvent => "gachapop-cluster-color-";

    public void SetBombRadius(int radius) => bombRadius = radius;

    public int GetRowSize(int row) => m_board.GetRowSize(row);

    public GachaPopOrb[] GetRow(int row) => m_board.GetRow(row);

    public int GetOccupiedRows() => m_board.GetOccupiedRows();

    public bool IsBoardClear() => GetOccupiedRows() == -1;

    public Vector3 GetCellPosition(int x, int y) => new(m_board.GetPlace(x, y) + new Vector2(0, Object.Position.Y), 0);

    public void PositionOrb(GachaPopOrb orb, int x, int y)
    {
        orb.Object.SetParent(Object);
        orb.Object.Position = GetCellPosition(x, y);
        (orb.x, orb.y) = (x, y);
        m_board[x, y] = orb;
    }

    public void RemoveOrb(int x, int y) => m_board[x, y] = null;

    /// <summary>Hangs up an orb that has stopped; false if there is no cell where it is.</summary>
    public bool AttachOrb(GachaPopOrb orb)
    {
        var place = orb.Object.Position;
        if (m_board.FindCell(new Vector2(place.X, place.Y - Object.Position.Y)) is not { } cell)
            return false;
        PositionOrb(orb, cell.X, cell.Y);
        return true;
    }

    /// <summary>What goes together with an orb, itself first; good until the next call.</summary>
    public List<GachaPopOrb> GetCluster(GachaPopOrb orb)
    {
        m_found.Clear();
        if (m_board[orb.x, orb.y] != orb)
            return m_found;
        if (orb.Object.Name == BOMB_NAME)
            m_board.GetBombRecursive(orb.x, orb.y, 0, bombRadius, m_found);
        else
        {
            m_board.GetClusterRecursive(orb.x, orb.y, orb.Object.Name, m_found);
            TakeAlong(orb, m_found);
            ActivityManager.instance?.m_eventsManager.ReportEvent(colorEvent + orb.Object.Name, 1, true, false);
        }
        return m_found;
    }

    /// <summary>Whatever else a cluster takes with it.</summary>
    protected virtual void TakeAlong(GachaPopOrb orb, List<GachaPopOrb> cluster) { }

    /// <summary>What hangs from nothing; good until the next call.</summary>
    public List<GachaPopOrb> GetDisconnected()
    {
        m_found.Clear();
        m_board.GetDisconnected(m_found);
        return m_found;
    }

    /// <summary>Puts a new row on top, and gives the orbs that the others pushed off the bottom.</summary>
    public GachaPopOrb[] PushRow(IReadOnlyList<GachaPopOrb> orbs)
    {
        var pushedOff = m_board.PushRow(orbs);
        for (var y = 0; y < BOARD_HEIGHT; y++)
            for (var x = 0; x < BOARD_WIDTH; x++)
                if (m_board[x, y] is { } orb)
                    PositionOrb(orb, x, y);
        return pushedOff;
    }

    public void ScrollBoard(float amount)
    {
        m_scroll += amount;
        Object.Position = new Vector3(0, -CELL_HEIGHT * m_scroll, 0);
    }

    /// <summary>Goes up by a row, to make room for a new one.</summary>
    public void RewindRow() => ScrollBoard(-1);

    public void Clear()
    {
        ScrollBoard(-m_scroll);
        for (var y = 0; y < BOARD_HEIGHT; y++)
            foreach (var orb in GetRow(y))
                orb.Object.Active = false;
        m_board.Clear();
    }
}
