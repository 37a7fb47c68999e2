using System.Numerics;

namespace Nuvra.Activities.Breakout;

public class BreakoutGame : StateComponent<BreakoutGame.State>
{
    public enum State
    {
        Disabled = 0,
        Running = 1,
        Losing = 2,
    }

    private const int CLOUDS = 5;

    /// <summary>A shorter pull is a tap: nobody aims with it. The picture is 2 high.</summary>
    private const float SHORTEST_PULL = 0.05f;

    [Bind("VertGrid")] private BreakoutVertGrid m_vertGrid = null!;
    [Bind("Player")] private BreakoutPlayer m_player = null!;
    [Bind("Walls")] private SceneObject m_walls = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("/Eye")] private Camera m_camera = null!;
    private BreakoutActivity m_activity = null!;
    private BreakoutScreen m_screen = null!;
    private Vector2? m_startPosition;

    /// <summary>Counts the rows of a play; their numbers grow with it.</summary>
    protected int m_sessionLevel;

    public BreakoutConfig Config { get; private set; } = null!;
    public int Score { get; private set; }

    /// <summary>Which of the levels it is; it stays from one play to the next.</summary>
    public int GlobalLevel { get; private set; }

    public int SessionLevel => m_sessionLevel;

    /// <summary>Whose numbers count now.</summary>
    protected virtual BreakoutLevel level => Config.Levels[GlobalLevel];

    public void Init(BreakoutActivity activity, BreakoutScreen screen, BreakoutConfig config, int savedLevel)
    {
        (m_activity, m_screen, Config) = (activity, screen, config);
        GlobalLevel = Math.Clamp(savedLevel, 0, config.Levels.Length - 1);
        screen.Init(this);
        m_vertGrid.Init(this);
        m_player.Init(this);
        CreateClouds();
    }

    /// <summary>Begins a play, if one is waited for.</summary>
    public void Restart()
    {
        if (m_state != State.Disabled || m_activity.state != BreakoutActivity.State.GameRunning)
            return;
        Clear();
        SetWallCollidersEnabled(true);
        ActivityBase.PlaySound(Config.AudioIds.Intro);
        m_sessionLevel = level.StartingBrickNumber;
        m_player.Begin();
        m_vertGrid.CreateLine(m_sessionLevel, false);
        m_screen.ShowHint(true);
        SetState(State.Running);
    }

    /// <summary>All balls have come down.</summary>
    public void OnTurnEnded()
    {
        if (m_state != State.Running)
            return;
        m_sessionLevel++;
        m_vertGrid.CreateLine(BreakoutRules.NumberOf(level, m_sessionLevel, out var doubled), doubled);
    }

    /// <summary>The new row stands still: the player may aim.</summary>
    public void OnLineCreated()
    {
        if (m_state != State.Running)
            return;
        m_player.Listen(m_vertGrid.IsLow);
        // Whoever was quicker than the row pulls already.
        if (m_startPosition != null)
            m_player.StartAiming();
    }

    public void OnFired() => m_screen.ShowHint(false);

    public void OnBrickBroken(BreakoutBrick brick)
    {
        Score += level.ScorePerBrick;
        m_screen.SetScore(Score);
        if (Score >= level.ScoreToLevelUp)
            RiseLevel();
        var gone = m_effects.Play("Gone", m_effects.Object.FromWorld(brick.Object.Position));
        gone.Child("Look")!.Require<SpriteWidget>().Name = brick.GladPicture;
        gone.LocalScale = new Vector3(Stage.Random.Range(0, 2) * 2 - 1, 1, 1);
        if (!m_vertGrid.IsCleared(brick.Object.Parent!))
            return;
        ActivityBase.PlaySound(Config.AudioIds.Row);
        m_effects.Play("Row", m_effects.Object.FromWorld(brick.Object.Parent!.Position));
        m_player.React("Cheering");
    }

    /// <summary>Something has come down to the spines.</summary>
    public void LoseGame(BreakoutBrick first)
    {
        if (m_state != State.Running)
            return;
        SetState(State.Losing);
        ActivityBase.PlaySound(Config.AudioIds.Lose);
        SetWallCollidersEnabled(false);
        m_screen.ShowHint(false);
        m_player.Lose();
        m_effects.Play("Burst", m_effects.Object.FromWorld(first.Object.Position));
        first.Object.Active = false;
        foreach (var brick in m_vertGrid.Object.GetAll<BreakoutBrick>())
            brick.Fall(new Vector3(Stage.Random.Range(-Config.Settings.LoseDropX, Config.Settings.LoseDropX), Config.Settings.LoseDropY, 0));
    }

    /// <summary>The loss has been seen, or the player has had enough.</summary>
    public void EndGame()
    {
        m_screen.DisableStartOSF();
        SetState(State.Disabled);
        m_activity.Abort();
        Clear();
    }

    /// <summary>Puts a fan in the way of a ball that flies to and fro.</summary>
    public void AddAngleBall(float height) => m_vertGrid.AddAngleBall(height);

    protected override void OnStep()
    {
        if (m_state == State.Losing && m_timer >= Config.Settings.LosingDelay)
            EndGame();
        else if (m_state == State.Running)
            ReadPull();
    }

    /// <summary>There are enough points for the next level, if there is one.</summary>
    protected virtual void RiseLevel()
    {
        if (GlobalLevel < Config.Levels.Length - 1)
            ShowLevel(++GlobalLevel);
    }

    protected void ShowLevel(int number)
    {
        ActivityBase.PlaySound(Config.AudioIds.LevelUp);
        m_screen.ShowLevelOSF(number);
        m_player.React("Cheering");
    }

    protected virtual void CreateClouds()
    {
        for (var i = 0; i < CLOUDS; i++)
            Object.Child("Instatiables/Clouds")!.Copy(Object).Require<BreakoutClouds>().Init(m_walls.Child("WallLeft")!.LocalPosition.X, m_walls.Child("WallRight")!.LocalPosition.X);
    }

    private void ReadPull()
    {
        var input = Stage.Input;
        var place = m_camera.ToWorld(input.Pointer, 0) is var point ? new Vector2(point.X, point.Y) : default;
        if (Stage.Interface.WorldWentDown)
        {
            m_startPosition = place;
            m_player.StartAiming();
        }
        if (m_startPosition is not { } start)
            return;
        var pull = start - place;
        if (pull.Length() < SHORTEST_PULL)
            pull = default;
        if (input.PointerWentUp)
        {
            m_startPosition = null;
            m_player.Fire(pull);
            // Whoever tapped a target, or dragged towards it, is shown again what to do.
            if (m_player.IsListening)
                m_screen.ShowHint(true, m_player.Object.Position.X);
        }
        else
            m_player.Aim(pull);
        m_screen.ShowPull(!m_player.IsAiming);
    }

    private void Clear()
    {
        m_vertGrid.ResetGame();
        m_player.ResetGame();
        m_effects.Clear();
        m_startPosition = null;
        m_screen.ShowHint(false);
        Score = 0;
        m_screen.SetScore(0);
    }

    private void SetWallCollidersEnabled(bool enabled)
    {
        foreach (var name in (ReadOnlySpan<string>)["WallLeft", "WallRight", "WallTop"])
            m_walls.Child(name)!.Require<Collider>().Enabled = enabled;
    }
}
