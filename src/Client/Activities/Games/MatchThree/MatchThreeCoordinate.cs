namespace Nuvra.Activities.MatchThree;

/// <summary>A cell of the board: columns count from the left, rows from the top.</summary>
public readonly record struct MatchThreeCoordinate(int x, int y)
{
    public enum Direction
    {
        NORTH = 0,
        SOUTH = 1,
        EAST = 2,
        WEST = 3,
    }

    /// <summary>No cell.</summary>
    public static readonly MatchThreeCoordinate INVALID = new(-1, -1);

    public MatchThreeCoordinate Next(Direction direction) => direction switch
    {
        Direction.NORTH => this with { y = y - 1 },
        Direction.SOUTH => this with { y = y + 1 },
        Direction.EAST => this with { x = x + 1 },
        _ => this with { x = x - 1 },
    };

    public override int GetHashCode() => y | x << 7;
}
