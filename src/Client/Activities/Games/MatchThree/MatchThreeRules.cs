using System.Globalization;
using static Nuvra.Activities.MatchThree.MatchThreeCoordinate;

namespace Nuvra.Activities.MatchThree;

/// <summary>What lies on the board, as the rules see it.</summary>
public interface IMatchThreeUnit
{
    /// <summary>The number of its kind. Equal ones match.</summary>
    string color { get; }
}

/// <summary>What lies where, what matches, and what may be exchanged.</summary>
/// <param name="report">Takes the names of happenings that goals outside the game count.</param>
public sealed class MatchThreeRules(Action<string> report)
{
    public const int BOARD_WIDTH = 8;
    public const int BOARD_HEIGHT = 8;

    /// <summary>The shortest row that matches.</summary>
    public const int MATCH_THRESHOLD = 3;

    /// <summary>With six kinds one arrangement in twelve will do; with two there may be none.</summary>
    private const int MOST_SHUFFLES = 2000;

    /// <summary>Column after column, each from the top.</summary>
    public static readonly MatchThreeCoordinate[] Cells =
        [.. from x in Enumerable.Range(0, BOARD_WIDTH) from y in Enumerable.Range(0, BOARD_HEIGHT) select new MatchThreeCoordinate(x, y)];

    private static readonly Direction[] s_directions = [Direction.NORTH, Direction.SOUTH, Direction.EAST, Direction.WEST];

    private readonly IMatchThreeUnit?[,] m_units = new IMatchThreeUnit?[BOARD_WIDTH, BOARD_HEIGHT];

    /// <summary>The matches of the present step.</summary>
    public List<MatchThreeMatch> Matches { get; } = [];

    /// <summary>Can be played on: nothing matches yet, and something can.</summary>
    public bool IsPlayable => !HasMatch() && FindMatchingMove(out _, out _);

    /// <summary>Nothing lies outside the board.</summary>
    public IMatchThreeUnit? this[MatchThreeCoordinate cell]
    {
        get => IsOnBoard(cell) ? m_units[cell.x, cell.y] : null;
        set => m_units[cell.x, cell.y] = value;
    }

    public static bool IsOnBoard(MatchThreeCoordinate cell) => cell is { x: >= 0 and < BOARD_WIDTH, y: >= 0 and < BOARD_HEIGHT };

    public void Exchange(MatchThreeCoordinate a, MatchThreeCoordinate b) => (this[a], this[b]) = (this[b], this[a]);

    /// <summary>Whether a cell belongs to a row or column that matches.</summary>
    /// <param name="x">Its column.</param>
    /// <param name="y">Its row.</param>
    /// <param name="result">Takes the match. Then it is also reported, whoever asks.</param>
    public bool CheckMatch(int x, int y, MatchThreeMatch? result = null)
    {
        result?.Clear();
        var focus = new MatchThreeCoordinate(x, y);
        if (this[focus] is not { } unit)
            return false;
        var (east, west, south, north) = (Count(focus, Direction.EAST), Count(focus, Direction.WEST), Count(focus, Direction.SOUTH), Count(focus, Direction.NORTH));
        var matchesAcross = 1 + east + west >= MATCH_THRESHOLD;
        var matchesDown = 1 + south + north >= MATCH_THRESHOLD;
        if (result == null || !matchesAcross && !matchesDown)
            return matchesAcross || matchesDown;

        result.units[focus] = unit.color;
        if (matchesAcross)
        {
            Add(Direction.EAST, east);
            Add(Direction.WEST, west);
        }
        if (matchesDown)
        {
            Add(Direction.SOUTH, south);
            Add(Direction.NORTH, north);
        }
        result.focusCoordinate = focus;
        result.Process();
        report($"matchthree-match-color-{(MatchThreeBoard.MatchThreeEventData.Colors)int.Parse(unit.color, CultureInfo.InvariantCulture)}");
        if (result.units.Count > MATCH_THRESHOLD)
            report("matchthree-special-match");
        return true;

        void Add(Direction direction, int count)
        {
            for (var cell = focus.Next(direction); count > 0; count--, cell = cell.Next(direction))
                result.units[cell] = unit.color;
        }
    }

    public bool HasMatch()
    {
        foreach (var cell in Cells)
            if (CheckMatch(cell.x, cell.y))
                return true;
        return false;
    }

    public void FindAllMatches()
    {
        Matches.Clear();
        foreach (var cell in Cells)
        {
            var match = new MatchThreeMatch();
            if (!CheckMatch(cell.x, cell.y, match))
                continue;
            var known = Matches.FindIndex(other => MatchThreeMatch.Contains(match, other));
            if (known >= 0)
                Matches.RemoveAt(known);
            Matches.Add(match);
        }
    }

    public bool HasCombos() => Matches.Exists(static match => match.type >= MatchThreeMatch.Type.COMBO_ROW_4);

    /// <summary>What the combos of this step take along beyond their own cells. Two combos may both name a cell.</summary>
    public void SweepCombos(List<MatchThreeCoordinate> swept)
    {
        swept.Clear();
        foreach (var match in Matches)
        {
            var center = match.comboCoordinate;
            var takesRow = match.type is MatchThreeMatch.Type.COMBO_ROW_4 or MatchThreeMatch.Type.COMBO_CROSS;
            var takesColumn = match.type is MatchThreeMatch.Type.COMBO_COL_4 or MatchThreeMatch.Type.COMBO_CROSS;
            IEnumerable<MatchThreeCoordinate> cells =
            [
                .. Cells.Where(cell => takesRow && cell.y == center.y),
                .. Cells.Where(cell => takesColumn && cell.x == center.x),
                .. Cells.Where(cell => match.type == MatchThreeMatch.Type.COMBO_SAME_COLOR && this[cell]?.color == match.comboColor),
            ];
            swept.AddRange(cells.Where(cell => this[cell] != null && !match.units.ContainsKey(cell)));
        }
    }

    /// <summary>Whether an exchange of two cells makes a match. They stay where they are.</summary>
    public bool IsSwapValid(MatchThreeCoordinate from, MatchThreeCoordinate to)
    {
        if (!IsOnBoard(from) || !IsOnBoard(to))
            return false;
        Exchange(from, to);
        var isValid = HasMatch();
        Exchange(from, to);
        return isValid;
    }

    /// <summary>Looks for an exchange of neighbours that makes a match, from somewhere else each time.</summary>
    public bool FindMatchingMove(out MatchThreeCoordinate from, out MatchThreeCoordinate to)
    {
        var startX = App.stage.Random.Range(0, BOARD_WIDTH);
        var startY = App.stage.Random.Range(0, BOARD_HEIGHT);
        Direction[] directions = [.. s_directions];
        Utils.ShuffleArray(directions);
        var match = new MatchThreeMatch();
        foreach (var (x, y) in Cells)
            foreach (var direction in directions)
            {
                from = new MatchThreeCoordinate((startX + x) % BOARD_WIDTH, (startY + y) % BOARD_HEIGHT);
                to = from.Next(direction);
                if (!IsOnBoard(to))
                    continue;
                Exchange(from, to);
                var matches = CheckMatch(from.x, from.y, match);
                Exchange(from, to);
                if (matches)
                    return true;
            }
        from = to = INVALID;
        return false;
    }

    /// <summary>Deals what lies on the board to other cells.</summary>
    public void LogicalShuffle()
    {
        var units = Array.ConvertAll(Cells, cell => this[cell]);
        Utils.ShuffleArray(units);
        for (var i = 0; i < units.Length; i++)
            this[Cells[i]] = units[i];
    }

    /// <summary>Shuffles until one can play; false if that does not seem to be possible.</summary>
    public bool MakePlayable()
    {
        for (var i = 0; i < MOST_SHUFFLES; i++)
        {
            if (IsPlayable)
                return true;
            LogicalShuffle();
        }
        return false;
    }

    /// <summary>How many of the same kind follow a cell.</summary>
    private int Count(MatchThreeCoordinate start, Direction direction)
    {
        var count = 0;
        for (var cell = start.Next(direction); this[cell] is { } unit && unit.color == this[start]!.color; cell = cell.Next(direction))
            count++;
        return count;
    }
}
