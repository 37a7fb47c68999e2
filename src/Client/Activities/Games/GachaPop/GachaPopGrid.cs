using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>A place of the grid: columns count from the left, rows from the top.</summary>
public readonly record struct GachaPopCell(int X, int Y);

/// <summary>
/// What hangs where. Every other row is shifted by half a cell, so that each cell touches six others. Things are of one colour
/// if they have the same name.
/// </summary>
public sealed class GachaPopGrid<T>(Func<T, string> nameOf) where T : class
{
    private const int WIDTH = GachaPopBoard.BOARD_WIDTH;
    private const int HEIGHT = GachaPopBoard.BOARD_HEIGHT;
    private const int NEIGHBORS = 6;

    private readonly T?[,] m_board = new T?[WIDTH, HEIGHT];
    private readonly bool[,] m_integrityMap = new bool[WIDTH, HEIGHT];

    /// <summary>Which rows are shifted; every push changes it.</summary>
    private bool m_staggerOdd;

    public T? this[int x, int y]
    {
        get => m_board[x, y];
        set => m_board[x, y] = value;
    }

    public bool IsRowStaggered(int row) => row % 2 != 0 == m_staggerOdd;

    public int GetRowSize(int row) => IsRowStaggered(row) ? WIDTH - 1 : WIDTH;

    /// <summary>The middle of a cell while the grid has not come down yet.</summary>
    public Vector2 GetPlace(int x, int y) => GachaPopBoard.ORIGIN_POINT
        + new Vector2((x * 2 + (IsRowStaggered(y) ? 1 : 0)) * GachaPopBoard.CELL_HALF_WIDTH, -y * GachaPopBoard.CELL_HEIGHT);

    /// <summary>The free cell for what has stopped somewhere; none if it stopped below the grid.</summary>
    public GachaPopCell? FindCell(Vector2 place)
    {
        GachaPopCell? found = null;
        var nearest = float.MaxValue;
        for (var y = 0; y <= HEIGHT; y++)
            for (var x = 0; x < GetRowSize(y); x++)
                if ((y == HEIGHT || m_board[x, y] == null) && Vector2.DistanceSquared(place, GetPlace(x, y)) is var distance && distance < nearest)
                {
                    nearest = distance;
                    found = new GachaPopCell(x, y);
                }
        if (found is not { Y: < HEIGHT } cell)
            return null;
        // Alone in the air: it belongs to what it touched, one row higher.
        var isInside = cell.X >= 1 && cell.X < GetRowSize(cell.Y) - 1 && cell.Y is >= 1 and <= HEIGHT - 2;
        return isInside && !HasNeighbor(cell.X, cell.Y) ? new GachaPopCell(IsRowStaggered(cell.Y) ? cell.X + 1 : cell.X, cell.Y - 1) : cell;
    }

    /// <summary>Adds everything of one colour that hangs together.</summary>
    public void GetClusterRecursive(int x, int y, string name, List<T> result)
    {
        if (m_board[x, y] is not { } thing || nameOf(thing) != name || result.Contains(thing))
            return;
        result.Add(thing);
        for (var i = 0; i < NEIGHBORS; i++)
            if (GetNeighbor(x, y, i) is { } next)
                GetClusterRecursive(next.X, next.Y, name, result);
    }

    /// <summary>
    /// Adds what a bomb reaches within some steps, whatever its colour. What was reached on a detour is not visited again on the
    /// shorter way.
    /// </summary>
    public void GetBombRecursive(int x, int y, int depth, int radius, List<T> result)
    {
        if (m_board[x, y] is not { } thing || result.Contains(thing))
            return;
        result.Add(thing);
        for (var i = 0; i < NEIGHBORS && depth < radius; i++)
            if (GetNeighbor(x, y, i) is { } next)
                GetBombRecursive(next.X, next.Y, depth + 1, radius, result);
    }

    /// <summary>Adds what nothing holds any more: all that does not hang from the top row.</summary>
    public void GetDisconnected(List<T> result)
    {
        Array.Clear(m_integrityMap);
        for (var x = 0; x < GetRowSize(0); x++)
            Mark(x, 0);
        for (var y = 0; y < HEIGHT; y++)
            for (var x = 0; x < WIDTH; x++)
                if (m_board[x, y] is { } thing && !m_integrityMap[x, y])
                    result.Add(thing);
    }

    /// <summary>Moves everything one row down, puts a new row on top, and gives what fell out at the bottom.</summary>
    public T[] PushRow(IReadOnlyList<T> things)
    {
        // All rows change their number, and none its place from side to side.
        m_staggerOdd = !m_staggerOdd;
        var pushedOff = GetRow(HEIGHT - 1);
        for (var y = HEIGHT - 1; y >= 0; y--)
            for (var x = 0; x < WIDTH; x++)
                m_board[x, y] = y > 0 ? m_board[x, y - 1] : x < GetRowSize(0) && x < things.Count ? things[x] : null;
        return pushedOff;
    }

    public T[] GetRow(int row) => row is < 0 or >= HEIGHT ? [] : [.. Enumerable.Range(0, WIDTH).Select(x => m_board[x, row]).OfType<T>()];

    /// <summary>The lowest row that holds something, or -1.</summary>
    public int GetOccupiedRows()
    {
        for (var y = HEIGHT - 1; y >= 0; y--)
            for (var x = 0; x < WIDTH; x++)
                if (m_board[x, y] != null)
                    return y;
        return -1;
    }

    public void Clear() => Array.Clear(m_board);

    private void Mark(int x, int y)
    {
        if (m_board[x, y] == null || m_integrityMap[x, y])
            return;
        m_integrityMap[x, y] = true;
        for (var i = 0; i < NEIGHBORS; i++)
            if (GetNeighbor(x, y, i) is { } next)
                Mark(next.X, next.Y);
    }

    private bool HasNeighbor(int x, int y)
    {
        for (var i = 0; i < NEIGHBORS; i++)
            if (GetNeighbor(x, y, i) is { } next && m_board[next.X, next.Y] != null)
                return true;
        return false;
    }

    /// <summary>Two above, two beside, two below; the order decides how far a bomb reaches.</summary>
    private GachaPopCell? GetNeighbor(int x, int y, int index)
    {
        var aside = IsRowStaggered(y) ? x + 1 : x - 1;
        var cell = index switch
        {
            0 => new GachaPopCell(x, y - 1),
            1 => new GachaPopCell(aside, y - 1),
            2 => new GachaPopCell(x - 1, y),
            3 => new GachaPopCell(x + 1, y),
            4 => new GachaPopCell(x, y + 1),
            _ => new GachaPopCell(aside, y + 1),
        };
        return cell.Y is >= 0 and < HEIGHT && cell.X >= 0 && cell.X < GetRowSize(cell.Y) ? cell : null;
    }
}
