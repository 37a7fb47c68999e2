using System.Numerics;

namespace Nuvra.Activities.Bricks;

public class BricksGame : StateComponent<BricksGame.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Running = 2,
    }

    [Bind("Player")] private BricksPlayer m_player = null!;
    [Bind("VertGrid")] private BricksVertGrid m_vertGrid = null!;
    [Bind("Instatiables/Powerup")] private SceneObject m_powerupPrefab = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("/Eye")] private Camera m_camera = null!;
    [Bind("/Interface/BricksScreen")] private BricksScreen m_screen = null!;
    [Bind("/Place/Director")] private Onlooker m_director = null!;
    private BricksActivity m_activity = null!;
    private int m_lives;
    private int m_totalRows;

    public BricksConfig Config { get; private set; } = null!;
    public BricksPlayer Player => m_player;
    public SceneObject PowerupPrefab => m_powerupPrefab;
    public int Score { get; private set; }

    /// <summary>How hard the town has become, from 0.</summary>
    public int Level { get; private set; }

    public int Lives => m_lives;

    /// <summary>Where the pointer is in the field.</summary>
    public Vector2 Pointer => m_camera.ToWorld(Stage.Input.Pointer, 0) is var place ? new Vector2(place.X, place.Y) : default;

    public void Init(BricksActivity activity, BricksConfig config)
    {
        (m_activity, Config) = (activity, config);
        m_vertGrid.Init(this);
        m_player.Init();
        StartGame();
    }

    public void StartGame()
    {
        (Score, Level, m_totalRows, m_lives) = (0, 0, 0, Config.Settings.Lives);
        m_screen.Reset(m_lives);
        m_director.SetMood("Waiting");
        SetState(State.Init);
    }

    public void AddScore(int points)
    {
        Score += points;
        m_screen.SetScore(Score);
    }

    /// <summary>A house has come down.</summary>
    public void OnBrickDestroyed(BricksBrick brick)
    {
        m_effects.Play("Scraps", m_effects.Object.FromWorld(brick.Object.Position));
        if (!m_vertGrid.IsStanding(brick.Object.Parent!))
            m_director.React("Cheering");
    }

    public void OnLaunched() => m_screen.ShowHint(false);

    public void ShowLostBall(Vector3 place) => m_effects.Play("Lost", m_effects.Object.FromWorld(place));

    /// <summary>No ball is left.</summary>
    /// <returns>There is another one.</returns>
    public bool LoseLife()
    {
        m_lives = Math.Max(0, m_lives - 1);
        m_screen.SetLives(m_lives);
        m_screen.ShowHint(m_lives > 0);
        m_director.React("Regretting", strong: true);
        if (m_lives > 0)
            return true;
        ActivityBase.PlaySound(Config.AudioIds.Lose);
        m_activity.Abort();
        return false;
    }

    public void LeaveGame() => m_activity.Abort();

    public void EndGame()
    {
        SetState(State.Disabled);
        m_player.ResetPlayer();
        m_vertGrid.ResetGame();
        m_effects.Clear();
    }

    protected override void OnEnter(State state)
    {
        if (state != State.Init)
            return;
        m_player.Begin();
        m_vertGrid.CreateRows(Config.Settings.StartingRows);
    }

    protected override void OnStep()
    {
        if (m_state == State.Init)
            SetState(State.Running);
        else if (m_state == State.Running && m_player.TakeCheckRows())
            ReplaceRows();
    }

    /// <summary>What has gone makes room, and the stagehands push in as much anew.</summary>
    private void ReplaceRows()
    {
        var empty = m_vertGrid.RemoveEmptyRows();
        if (empty == 0)
            return;
        m_totalRows += empty;
        if (BricksRules.Rises(m_totalRows, Config.Settings.RowsToDelta))
        {
            Level++;
            m_screen.ShowLevel(Level);
        }
        m_vertGrid.CreateRows(empty);
    }
}
