namespace Nuvra.Activities.MatchThree;

/// <summary>Vegetables of one kind that lie in a row, in a column, or in both.</summary>
public sealed class MatchThreeMatch
{
    public enum Type
    {
        NONE = -1,
        NORMAL = 0,

        /// <summary>Takes its whole row along.</summary>
        COMBO_ROW_4 = 1,
        COMBO_COL_4 = 2,
        COMBO_CROSS = 3,

        /// <summary>Five in a line take all of their kind along.</summary>
        COMBO_SAME_COLOR = 4,
    }

    public Type type { get; private set; } = Type.NONE;

    /// <summary>The cells with their colours, in the order in which they were found.</summary>
    public OrderedDictionary<MatchThreeCoordinate, string> units { get; private set; } = [];

    /// <summary>The cell from which it was found.</summary>
    public MatchThreeCoordinate focusCoordinate { get; set; } = MatchThreeCoordinate.INVALID;
    public MatchThreeCoordinate comboCoordinate { get; private set; } = MatchThreeCoordinate.INVALID;
    public string comboColor { get; private set; } = "";

    public void Clear()
    {
        type = Type.NONE;
        units = [];
        focusCoordinate = comboCoordinate = MatchThreeCoordinate.INVALID;
        comboColor = "";
    }

    /// <summary>Tells from the cells what kind of match they are.</summary>
    public void Process()
    {
        if (units.Count < MatchThreeRules.MATCH_THRESHOLD)
        {
            type = Type.NONE;
            return;
        }
        var left = units.Keys.Min(static cell => cell.x);
        var top = units.Keys.Min(static cell => cell.y);
        var (row, across) = FindLongest(units.Keys.Where(cell => cell.x == left), MatchThreeCoordinate.Direction.EAST);
        var (column, down) = FindLongest(units.Keys.Where(cell => cell.y == top), MatchThreeCoordinate.Direction.SOUTH);
        (type, comboCoordinate) = (across, down) switch
        {
            ( >= 5, _) => (Type.COMBO_SAME_COLOR, row),
            (_, >= 5) => (Type.COMBO_SAME_COLOR, column),
            ( >= 3, >= 3) => (Type.COMBO_CROSS, new MatchThreeCoordinate(column.x, row.y)),
            (4, _) => (Type.COMBO_ROW_4, row),
            (_, 4) => (Type.COMBO_COL_4, column),
            _ => (Type.NORMAL, MatchThreeCoordinate.INVALID),
        };
        comboColor = type == Type.COMBO_SAME_COLOR ? units[comboCoordinate] : "";
    }

    /// <summary>Every cell of the second one belongs to the first one, too.</summary>
    public static bool Contains(MatchThreeMatch? a, MatchThreeMatch? b) =>
        a != null && b != null && a.units.Count >= b.units.Count && b.units.Keys.All(a.units.ContainsKey);

    private (MatchThreeCoordinate Start, int Length) FindLongest(IEnumerable<MatchThreeCoordinate> starts, MatchThreeCoordinate.Direction direction)
    {
        var longest = (MatchThreeCoordinate.INVALID, 0);
        foreach (var start in starts)
        {
            var length = 0;
            for (var cell = start; units.ContainsKey(cell); cell = cell.Next(direction))
                length++;
            if (length > longest.Item2)
                longest = (start, length);
        }
        return longest;
    }
}
