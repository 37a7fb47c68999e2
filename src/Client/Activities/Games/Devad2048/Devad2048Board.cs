namespace Nuvra.Activities.Devad2048;

/// <summary>Shows what lies on the board, and how it moves.</summary>
public class Devad2048Board : Component
{
    private readonly Devad2048Tile?[,] m_tiles = new Devad2048Tile?[Devad2048Rules.SIZE, Devad2048Rules.SIZE];
    [Bind("../Instatiables/Tile")] private Devad2048Tile m_tile = null!;
    [Bind] private SceneObject m_tilesContainer = null!;
    [Bind("Cells")] private Grid m_cells = null!;
    private Pool<Devad2048Tile> m_pool = null!;
    private Devad2048Game m_game = null!;
    private int m_merges;

    public Devad2048Rules Rules { get; } = new();

    public int HighestLevel => Devad2048Rules.Cells.Max(cell => Rules[cell]);

    public void Init(Devad2048Game game)
    {
        m_game = game;
        // It would do so only at the end of this frame.
        m_cells.Arrange();
        m_pool = new Pool<Devad2048Tile>(m_tile, m_tilesContainer);
        // One that disappears is still there while a new one comes.
        m_pool.Fill(Devad2048Rules.SIZE * Devad2048Rules.SIZE * 2);
    }

    public void ResetBoard()
    {
        m_pool.Clear();
        Array.Clear(m_tiles);
        Rules.Deal(m_game.Config.Settings, Stage.Random);
        foreach (var cell in Devad2048Rules.Cells)
            if (Rules[cell] > 0)
                Show(cell);
        Warn(Rules.IsFull);
    }

    /// <summary>False if the board is full and nothing came together: the game is lost.</summary>
    public bool Push(int x, int y)
    {
        m_merges = 0;
        var moves = Rules.Push(x, y);
        foreach (var (from, to, merges) in moves)
        {
            var tile = m_tiles[from.X, from.Y]!;
            m_tiles[from.X, from.Y] = null;
            tile.MoveTo(PlaceOf(to), merges ? m_tiles[to.X, to.Y] : null);
            if (!merges)
                m_tiles[to.X, to.Y] = tile;
        }
        if (Rules.IsFull)
            return false;
        if (moves.Count == 0)
            return true;
        ActivityBase.PlaySound(m_game.Config.Sounds.Push);
        Show(Rules.Add(m_game.Config.Settings, Stage.Random));
        Warn(Rules.IsFull);
        return true;
    }

    public void Melt()
    {
        foreach (var tile in m_pool.Taken)
            tile.Melt();
    }

    internal void OnLevelIncreased(int level) => m_game.OnLevelIncreased(level, m_merges++);

    private void Show(Devad2048Cell cell)
    {
        var tile = m_tiles[cell.X, cell.Y] = m_pool.Take();
        tile.Init(this, m_game.Config.Strings.SpritePrefix, Rules[cell], PlaceOf(cell));
    }

    /// <summary>All sweat while there is no cell left: the next push must bring two together.</summary>
    private void Warn(bool isTight)
    {
        foreach (var tile in m_pool.Taken)
            tile.Sweat(isTight);
    }

    private System.Numerics.Vector3 PlaceOf(Devad2048Cell cell) => m_cells.Object.Children[cell.Y * Devad2048Rules.SIZE + cell.X].LocalPosition;
}
