namespace Nuvra.Activities.Bricks;

/// <summary>The town, street by street; new ones come at the top.</summary>
public class BricksVertGrid : Component
{
    [Bind(".")] private Grid m_grid = null!;
    [Bind(".")] private TweenPosition m_tweener = null!;
    [Bind("../Instatiables/HorizGrid")] private SceneObject m_horizGridPrefab = null!;
    [Bind("../Instatiables/Brick")] private SceneObject m_brickPrefab = null!;
    private BricksGame m_game = null!;
    private int m_index;

    public void Init(BricksGame game) => m_game = game;

    public void CreateRows(int count)
    {
        if (count <= 0)
            return;
        ActivityBase.PlaySound(m_game.Config.AudioIds.NewRow);
        for (var i = 0; i < count; i++)
            CreateRow();
        m_grid.Arrange();
        m_tweener.Replay();
    }

    /// <summary>Houses still stand, or something falls that came from one.</summary>
    public bool IsStanding(SceneObject row)
    {
        foreach (var thing in row.Children)
            if (thing.Active)
                return true;
        return false;
    }

    /// <returns>How many there were.</returns>
    public int RemoveEmptyRows()
    {
        var count = 0;
        for (var i = Object.Children.Count - 1; i >= 0; i--)
            if (!IsStanding(Object.Children[i]))
            {
                Object.Children[i].Destroy();
                count++;
            }
        return count;
    }

    public void ResetGame()
    {
        m_tweener.Enabled = false;
        Object.DestroyChildren();
    }

    private void CreateRow()
    {
        var row = m_horizGridPrefab.Copy(Object);
        row.Name = m_horizGridPrefab.Name + m_index++;
        var config = m_game.Config;
        for (var i = 0; i < config.Settings.Columns; i++)
        {
            var hits = BricksRules.DrawHits(config.BrickChances, config.BrickDeltas, m_game.Level, Stage.Random.Range(0f, 1f));
            var hides = Stage.Random.Range(0f, 1f) <= config.Settings.PowerupChance + config.Settings.PowerupDelta * m_game.Level;
            m_brickPrefab.Copy(row).Require<BricksBrick>().Init(m_game, hits, hides);
        }
        row.Require<Grid>().Arrange();
        row.SiblingIndex = 0;
    }
}
