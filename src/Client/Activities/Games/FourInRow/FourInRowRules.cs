using Grid = Nuvra.Activities.FourInRow.FourInRowActivity.Grid;

namespace Nuvra.Activities.FourInRow;

/// <summary>Looks at a board of 7 columns and 6 rows, of which row 0 is the top one.</summary>
public static class FourInRowRules
{
    public const int WIDTH = 7;
    public const int HEIGHT = 6;
    public const int WIN_LENGTH = 4;

    /// <summary>Right, down, and the two ways aslant.</summary>
    private static readonly Grid[] s_ways = [new(1, 0), new(0, 1), new(1, 1), new(-1, 1)];

    /// <summary>How many are in a column.</summary>
    /// <param name="ownerAt">Whose guest lies in a column and row; nothing for an empty bed.</param>
    /// <param name="column">0 to 6.</param>
    public static int GetColumnHeight(Func<int, int, string?> ownerAt, int column)
    {
        var row = 0;
        while (row < HEIGHT && ownerAt(column, row) == null)
            row++;
        return HEIGHT - row;
    }

    public static bool IsBoardFull(Func<int, int, string?> ownerAt) => Enumerable.Range(0, WIDTH).All(column => GetColumnHeight(ownerAt, column) == HEIGHT);

    /// <summary>The first four of one owner in a row, column by column from the top; none if there are no such.</summary>
    public static Grid[]? GetWinningChain(Func<int, int, string?> ownerAt)
    {
        for (var column = 0; column < WIDTH; column++)
            for (var row = 0; row < HEIGHT; row++)
                foreach (var way in s_ways)
                    if (ownerAt(column, row) is { } owner && IsOnBoard(column + way.x * (WIN_LENGTH - 1), row + way.y * (WIN_LENGTH - 1)))
                    {
                        Grid[] run = [.. Enumerable.Range(0, WIN_LENGTH).Select(i => new Grid(column + way.x * i, row + way.y * i))];
                        if (Array.TrueForAll(run, cell => ownerAt(cell.x, cell.y) == owner))
                            return run;
                    }
        return null;
    }

    public static bool IsOnBoard(int column, int row) => column is >= 0 and < WIDTH && row is >= 0 and < HEIGHT;
}
