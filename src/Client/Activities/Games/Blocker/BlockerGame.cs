using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>
/// The fox's corner of the square. The field lies on the ground: its x goes to the right of the picture, its y away from
/// whoever looks, and its middle is where the fox stands.
/// </summary>
public class BlockerGame : StateComponent<BlockerGame.State>
{
    public enum State
    {
        Disabled = 0,
        Running = 1,
        Lost = 2,
    }

    [Bind("Player")] private BlockerPlayer m_player = null!;
    [Bind(".")] private BlockerSpawner m_spawner = null!;
    [Bind("Instatiables/Enemy")] private BlockerEnemy m_enemyPrefab = null!;
    [Bind("Instatiables/Powerup")] private BlockerPowerup m_powerupPrefab = null!;
    [Bind("/Effects")] private Moments m_effects = null!;
    [Bind("/Fox")] private Onlooker m_fox = null!;
    [Bind("/Interface/BlockerScreen")] private BlockerScreen m_screen = null!;
    private BlockerActivity m_activity = null!;

    public BlockerConfig Config { get; private set; } = null!;
    public BlockerRules Rules { get; private set; } = null!;
    public BlockerPlayer Player => m_player;
    public BlockerSpawner Spawner => m_spawner;
    public BlockerScreen Screen => m_screen;
    public BlockerEnemy EnemyPrefab => m_enemyPrefab;
    public BlockerPowerup PowerupPrefab => m_powerupPrefab;
    public int Score { get; private set; }

    public void Init(BlockerActivity activity, BlockerConfig config)
    {
        (m_activity, Config, Rules) = (activity, config, new BlockerRules(config));
        m_player.Init(this);
        m_spawner.Init(this);
        SetState(State.Disabled);
    }

    /// <summary>The greeting is over.</summary>
    public void StartGame()
    {
        if (m_state == State.Disabled && m_activity.state == BlockerActivity.State.GameRunning)
            SetState(State.Running);
    }

    public void LeaveGame()
    {
        Stop();
        m_activity.Abort();
    }

    public void ResetGame()
    {
        Stop();
        Score = 0;
        Rules.Reset();
        m_player.ResetPlayer();
        m_fox.SetMood("Waiting");
    }

    public void AddScore(int points, Vector3 place)
    {
        Score += points;
        m_screen.SetScore(Score);
        if (points > 0)
            m_screen.ShowPoints(points, place);
    }

    /// <summary>Something splashes, crumbles or shines.</summary>
    public void ShowEffect(string name, Vector3 place) => m_effects.Play(name, m_effects.Object.FromWorld(place));

    /// <summary>The fox got what he wanted.</summary>
    public void OnEaten() => m_fox.React("Cheering");

    /// <summary>The umbrella kept a cake away.</summary>
    public void OnMissed() => m_fox.React("Regretting");

    public void OnHealthIncreased()
    {
        m_screen.IncreasedHealth();
        SetMood();
    }

    public void OnHealthDecreased()
    {
        m_screen.DecreasedHealth();
        m_fox.React("Soaked", strong: true);
        SetMood();
        if (m_player.Health > 0)
            return;
        // Whoever gets wet once more sits there a little longer.
        if (m_state != State.Lost)
            ActivityBase.PlaySound(Config.AudioIds.Lose);
        SetState(State.Lost);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Running)
            m_spawner.SetState(BlockerSpawner.State.Waiting);
        else
            m_spawner.SetState(BlockerSpawner.State.Disabled);
    }

    protected override void OnStep()
    {
        if (m_state == State.Running)
            ReadPointer();
        else if (m_state == State.Lost && m_timer >= Config.Settings.DelayAfterLost)
            LeaveGame();
    }

    private void Stop()
    {
        m_spawner.DeactivatePools();
        m_effects.Clear();
        SetState(State.Disabled);
    }

    private void SetMood() => m_fox.SetMood(m_player.Health switch { <= 0 => "Lost", 1 => "Worried", _ => "Waiting" });

    /// <summary>The umbrella follows from the frame after the press; before the first one it shows what the hint means.</summary>
    private void ReadPointer()
    {
        if (Stage.Input.PointerIsDown && !Stage.Input.PointerWentDown && Stage.Interface.PointerOn(Object) is { } point)
        {
            m_player.Move(point);
            m_screen.HideHint();
        }
        else if (m_screen.Hint is { } shown)
            m_player.Move(shown);
    }
}
