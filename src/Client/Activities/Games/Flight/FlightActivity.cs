using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>
/// A way without an end, made of chunks before a background of pieces: both are laid out ahead of the figure and taken away
/// behind it. After a loss the coins are counted into the distance.
/// </summary>
public abstract class FlightActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,
        Playing = 1,
        Outro = 2,
        ScoreCount = 3,
        Ended = 4,
    }

    /// <summary>Seconds after which the count begins, whatever still rolls.</summary>
    private const float LONGEST_OUTRO = 6;

    [Bind("BackgroundSpawn")] protected SceneObject m_backgroundSpawn = null!;
    protected readonly List<SceneObject> m_spawnedBackgrounds = [];
    protected readonly List<SceneObject> m_spawnedObjects = [];
    protected float m_backgroundSpawnTrigger;
    protected Vector3 m_startingBackgroundPosition;
    protected Vector3 m_nextBackgroundPosition;
    protected float m_obstacleSpawnTrigger;
    protected Vector3 m_nextObstacleSpawnPosition;
    protected Vector3 m_startingPlayerPosition;
    protected State m_state;

    /// <summary>Seconds in the state.</summary>
    protected float m_timer;
    private readonly List<FlightSpawn> m_spawns = [];
    private FlightConfig m_settings = null!;
    private FlightEffects m_effects = null!;
    private float m_lastTime;
    private bool m_unloaded;

    /// <summary>Units that the figure has come; the count at the end adds what the coins are worth.</summary>
    public float distance { get; protected set; }

    public State state => m_state;
    public bool playing => m_state == State.Playing;
    public abstract Vector3 PlayerPosition { get; }

    /// <summary>In which direction it goes on.</summary>
    protected abstract Vector3 way { get; }

    /// <summary>How far along the way the figure is.</summary>
    protected float reached => Along(PlayerPosition);

    public void StartGame()
    {
        if (m_state == State.Inactive)
            SetState(State.Playing);
    }

    public void ResetGame()
    {
        if (m_state == State.Ended)
            SetState(State.Inactive);
    }

    protected override void Reset() => SetState(State.Inactive);

    public void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        App.Log.Info($"[{GetType().Name}] state - {state}");
        if (state == State.ScoreCount)
            m_lastTime = App.Clock.Time;
        OnEnter(state);
    }

    /// <summary>Ends the play with what was reached. Whoever has lost and does not wait for the count gets the coins all the same.</summary>
    public void Exit()
    {
        if (m_unloaded)
            return;
        if (m_state > State.Playing)
            distance += score * m_settings.finalScorePerCoin;
        SetScore(MathF.Round(distance));
        OnExit();
        Clear(m_spawnedBackgrounds);
        Clear(m_spawnedObjects);
        m_unloaded = true;
        DispatchActivityComplete(false);
    }

    /// <returns>What shows; null if nothing has that name.</returns>
    protected SceneObject? SpawnEffect(string name, Vector3 position)
    {
        if (m_effects.Find(name) >= 0)
            return m_effects.Play(name, m_effects.Object.FromWorld(position));
        App.Log.Warning($"[{GetType().Name}] Couldn't find effect: {name}");
        return null;
    }

    protected static void ReportEvent(string id, float value, bool isCumulative, bool keepHigher) =>
        ActivityManager.instance?.m_eventsManager.ReportEvent(id, value, isCumulative, keepHigher);

    // ---- The game's part

    protected abstract void OnEnter(State state);

    /// <summary>Once a frame while nothing is counted yet.</summary>
    protected abstract void OnStep();

    protected virtual void OnExit() { }

    protected abstract bool IsAtRest();

    protected abstract void PlaceNextBackground();

    // ---- The way

    /// <summary>Before the first play.</summary>
    protected void Begin(FlightConfig settings, FlightEffects effects)
    {
        (m_settings, m_effects) = (settings, effects);
        m_startingBackgroundPosition = m_backgroundSpawn.Position;
        m_startingPlayerPosition = PlayerPosition;
    }

    /// <summary>Before each play.</summary>
    protected void ClearWay()
    {
        m_unloaded = false;
        distance = 0;
        SetScore(0);
        m_effects.Clear();
        Clear(m_spawnedBackgrounds);
        Clear(m_spawnedObjects);
        m_nextBackgroundPosition = m_startingBackgroundPosition;
    }

    /// <param name="original">None leaves a gap.</param>
    protected void PlaceBackground(SceneObject? original)
    {
        if (original != null)
            m_spawnedBackgrounds.Add(original.Copy(Object, m_nextBackgroundPosition, Quaternion.Identity));
        m_nextBackgroundPosition += way * m_settings.backgroundInterval;
    }

    protected void PlaceChunk(SceneObject original, float interval)
    {
        var chunk = original.Copy(Object, m_nextObstacleSpawnPosition, Quaternion.Identity);
        try
        {
            m_spawns.Clear();
            chunk.CollectAll(m_spawns);
            foreach (var spawn in m_spawns)
                spawn.Init(this);
        }
        catch (KeyNotFoundException fault)
        {
            App.Log.Warning($"Spawning object failed: {original.Name}: {fault.Message}");
        }
        m_spawnedObjects.Add(chunk);
        m_nextObstacleSpawnPosition += way * interval;
    }

    /// <summary>Whether the figure has passed the last chunk of the batch before: then it is time for the next one.</summary>
    protected bool PassesTrigger()
    {
        if (reached < m_obstacleSpawnTrigger)
            return false;
        m_obstacleSpawnTrigger = Along(m_spawnedObjects[^1].Position);
        return true;
    }

    /// <summary>Takes away the oldest.</summary>
    protected static void Trim(List<SceneObject> placed, int count)
    {
        for (var i = 0; i < count; i++)
            placed[i].Destroy();
        placed.RemoveRange(0, count);
    }

    protected float Along(Vector3 place) => Vector3.Dot(place, way);

    /// <summary>Scene objects by their names.</summary>
    protected static Dictionary<string, SceneObject> ByName(SceneObject parent) => parent.Children.ToDictionary(static child => child.Name);

    private static void Clear(List<SceneObject> placed) => Trim(placed, placed.Count);

    protected override void OnFrameStep()
    {
        if (!loaded || m_unloaded)
            return;
        m_timer += App.Clock.Delta;
        if (reached >= m_backgroundSpawnTrigger)
        {
            m_backgroundSpawnTrigger += m_settings.backgroundInterval;
            PlaceNextBackground();
        }
        if (m_state == State.ScoreCount)
            CountScore();
        else if (m_state == State.Ended)
        {
            if (m_timer >= m_settings.waitBeforeEnding)
                Exit();
        }
        else if (m_state == State.Outro && (IsAtRest() || m_timer >= LONGEST_OUTRO))
            SetState(State.ScoreCount);
        else
            OnStep();
    }

    private void CountScore()
    {
        if (score <= 0)
            SetState(State.Ended);
        else if (App.Clock.Time - m_lastTime >= m_settings.scoreCountSpeed)
        {
            m_lastTime = App.Clock.Time;
            AddScore(-1);
            distance += m_settings.finalScorePerCoin;
        }
    }
}
