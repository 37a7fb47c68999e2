namespace Nuvra.Activities.Devad2048;

/// <summary>A cell of the board, counted from the upper left corner.</summary>
public readonly record struct Devad2048Cell(int X, int Y);

/// <summary>One ice cream goes to another cell. If it merges, it disappears there in the one that waits.</summary>
public readonly record struct Devad2048Move(Devad2048Cell From, Devad2048Cell To, bool Merges);

/// <summary>The board as numbers: which ice cream lies where, 0 for none.</summary>
public sealed class Devad2048Rules
{
    public const int SIZE = 4;

    /// <summary>It stays what it is when it takes in another one.</summary>
    public const int HIGHEST_LEVEL = 13;

    private readonly int[,] m_levels = new int[SIZE, SIZE];
    private readonly List<Devad2048Move> m_moves = [];

    public int Score { get; private set; }

    /// <summary>The next push must bring two together.</summary>
    public bool IsFull => !m_levels.Cast<int>().Contains(0);

    public int this[Devad2048Cell cell]
    {
        get => m_levels[cell.X, cell.Y];
        set => m_levels[cell.X, cell.Y] = value;
    }

    /// <summary>All cells, column by column.</summary>
    public static IEnumerable<Devad2048Cell> Cells =>
        from x in Enumerable.Range(0, SIZE) from y in Enumerable.Range(0, SIZE) select new Devad2048Cell(x, y);

    /// <summary>Begins a new game.</summary>
    public void Deal(Devad2048Settings settings, RandomSource random)
    {
        Array.Clear(m_levels);
        Score = 0;
        var free = Cells.ToList();
        var count = random.Range(settings.MinStartingBlocks, settings.MaxStartingBlocks + 1);
        for (var i = 0; i < count; i++)
        {
            // The fewest there can be are all alike, which makes up for it.
            var level = count == settings.MinStartingBlocks ? settings.MinStartingLevel : random.Range(settings.MinStartingLevel, settings.MaxStartingLevel + 1);
            var place = random.Range(0, free.Count);
            this[free[place]] = level;
            free.RemoveAt(place);
        }
    }

    /// <summary>Pushes everything one way, as far as it goes; two that are alike become the next bigger one, once a push.</summary>
    /// <param name="x">1 to the right, -1 to the left.</param>
    /// <param name="y">1 down, -1 up.</param>
    /// <returns>What moves; good until the next push.</returns>
    public IReadOnlyList<Devad2048Move> Push(int x, int y)
    {
        m_moves.Clear();
        for (var line = 0; line < SIZE; line++)
        {
            var taken = 0;
            var canMerge = false;
            for (var i = 0; i < SIZE; i++)
            {
                var from = CellAt(line, i);
                var level = this[from];
                if (level == 0)
                    continue;
                this[from] = 0;
                var merges = canMerge && this[CellAt(line, taken - 1)] == level;
                var to = CellAt(line, merges ? taken - 1 : taken++);
                this[to] = merges ? Math.Min(level + 1, HIGHEST_LEVEL) : level;
                if (merges)
                    Score += this[to] - 1;
                if (from != to)
                    m_moves.Add(new Devad2048Move(from, to, merges));
                canMerge = !merges;
            }
        }
        return m_moves;

        // Counted from the side to which all goes.
        Devad2048Cell CellAt(int line, int place) =>
            x != 0 ? new(x > 0 ? SIZE - 1 - place : place, line) : new(line, y > 0 ? SIZE - 1 - place : place);
    }

    /// <summary>Puts a new ice cream into a free cell; there must be one.</summary>
    public Devad2048Cell Add(Devad2048Settings settings, RandomSource random)
    {
        var free = Cells.Where(cell => this[cell] == 0).ToList();
        var cell = free[random.Range(0, free.Count)];
        this[cell] = random.Range(0f, 1f) < settings.NewSpawnHighLevelChance ? settings.MaxNewSpawnLevel : settings.MinNewSpawnLevel;
        return cell;
    }
}
