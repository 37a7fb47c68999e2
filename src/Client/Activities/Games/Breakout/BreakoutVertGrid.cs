using System.Numerics;

namespace Nuvra.Activities.Breakout;

/// <summary>All rows, the newest at the top.</summary>
public class BreakoutVertGrid : Component
{
    [Bind(".")] private Grid m_grid = null!;
    [Bind(".")] private TweenPosition m_tweener = null!;
    [Bind("../Instatiables/HorizGrid")] private SceneObject m_horizGridPrefab = null!;
    [Bind("../Instatiables/Shapes")] private SceneObject m_bricks = null!;
    [Bind("../Instatiables/Powerups")] private SceneObject m_powerups = null!;
    private float[] m_shapeShares = [];
    private float[] m_cellShares = [];
    private float[] m_powerupShares = [];

    /// <summary>The row that was made last.</summary>
    protected SceneObject? m_horiz;
    protected BreakoutGame m_game = null!;

    /// <summary>Colour of a row that needs twice as many hits.</summary>
    [Field] public Color doubledLineColor { get; set; } = Color.White;

    /// <summary>What hangs lower than so many rows is cause for worry.</summary>
    [Field] public int safeRows { get; set; } = 6;

    /// <summary>Something hangs just above the spines.</summary>
    public bool IsLow
    {
        get
        {
            for (var i = safeRows; i < Object.Children.Count; i++)
                if (!IsCleared(Object.Children[i]))
                    return true;
            return false;
        }
    }

    public void Init(BreakoutGame game)
    {
        m_game = game;
        var level = game.Config.Levels[game.GlobalLevel];
        m_shapeShares = game.Config.Settings.ShapeShares;
        m_cellShares = [level.BrickProbability, level.PowerupProbability];
        m_powerupShares = [level.BallProbability, level.AngleProbability, level.LaserProbability];
        m_tweener.Finished = game.OnLineCreated;
    }

    public bool IsCleared(SceneObject row)
    {
        foreach (var cell in row.Children)
            if (cell.Active && cell.Tag == Tags.Hittable)
                return false;
        return true;
    }

    /// <summary>Everything sinks one step, and a new row comes in at the top.</summary>
    /// <param name="number">Hits that each of its balloons needs.</param>
    /// <param name="doubled">It is a hard one, and looks it.</param>
    public void CreateLine(int number, bool doubled)
    {
        RemoveUsed();
        m_horiz = m_horizGridPrefab.Copy(Object);
        m_horiz.Name = m_horizGridPrefab.Name + Object.Children.Count;
        CreatePowerup("AddBall");
        CreateCells(number);
        for (var i = 0; i < m_horiz.Children.Count; i++)
            m_horiz.Children[i].SiblingIndex = Stage.Random.Range(0, Math.Max(1, m_horiz.Children.Count - 1));
        if (doubled)
            foreach (var brick in m_horiz.GetAll<BreakoutBrick>())
                brick.SetDoubled(doubledLineColor);
        m_horiz.Require<Grid>().Arrange();
        m_horiz.SiblingIndex = 0;
        m_grid.Arrange();
        m_tweener.Replay();
    }

    /// <summary>Puts a fan into the middle, at a height of the world.</summary>
    public void AddAngleBall(float height)
    {
        if (m_horiz.Exists())
            CreatePowerup("AngleBall").Position = new Vector3(0, height, 0);
    }

    public void ResetGame()
    {
        m_tweener.Enabled = false;
        Object.DestroyChildren();
        m_horiz = null;
    }

    /// <summary>All but the first cell of the new row.</summary>
    protected virtual void CreateCells(int number)
    {
        for (var column = 1; column < m_game.Config.Settings.Columns; column++)
            switch (BreakoutRules.Pick(m_cellShares, Stage.Random.Range(0f, 1f)))
            {
                case 0:
                    CreateBrick(BreakoutRules.Pick(m_shapeShares, Stage.Random.Range(0f, 1f), complete: true), number);
                    break;
                case 1:
                    DrawPowerup();
                    break;
                default:
                    // It keeps its place.
                    Stage.Create("Empty", m_horiz).Active = false;
                    break;
            }
    }

    protected void CreateBrick(int shape, int number) => m_bricks.Children[shape].Copy(m_horiz).Require<BreakoutBrick>().Init(m_game, number);

    private SceneObject CreatePowerup(string name)
    {
        var made = m_powerups.Child(name)!.Copy(m_horiz);
        made.Active = true;
        return made;
    }

    private void DrawPowerup()
    {
        switch (BreakoutRules.Pick(m_powerupShares, Stage.Random.Range(0f, 1f)))
        {
            case 0:
                CreatePowerup("AddBall");
                break;
            case 1:
                CreatePowerup("AngleBall");
                break;
            case 2:
                var horn = CreatePowerup("LaserBall");
                if (Stage.Random.Range(0f, 1f) < m_game.Config.Settings.LaserVerticalProbability)
                    horn.LocalEuler = new Vector3(0, 0, 90);
                break;
        }
    }

    /// <summary>The lowest row if nothing is left of it, and what balls have used.</summary>
    private void RemoveUsed()
    {
        if (Object.Children.Count > 0 && Object.Children[^1] is { Children.Count: > 0 } lowest && !lowest.Children.Any(static cell => cell.Active))
            lowest.Destroy();
        foreach (var powerup in Object.GetAll<BreakoutPowerups>())
            if (powerup.IsHit)
                powerup.Object.Destroy();
    }
}
