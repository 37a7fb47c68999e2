namespace Nuvra.Activities.Lanes;

/// <summary>Sends one chunk after the other down the lanes.</summary>
public class LanesObjectSpawner : StateComponent<LanesObjectSpawner.State>
{
    public enum State
    {
        Disabled = 0,
        Waiting = 1,
        Spawning = 2,
    }

    private const int TILES_AT_ONCE = 24;

    [Bind("../Instatiables/Object")] private LanesObject m_objectPrefab = null!;
    [Bind("../Tiles")] private SceneObject m_tiles = null!;
    private readonly SceneObject[] m_spawners = new SceneObject[4];
    private LanesGame m_game = null!;
    private LanesSpawnPool m_chunks = null!;
    private Pool<LanesObject> m_objects = null!;

    public void Init(LanesGame game)
    {
        m_game = game;
        for (var i = 0; i < m_spawners.Length; i++)
            m_spawners[i] = Object.Child($"ObjectSpawner ({i + 1})")!;
        m_objects = new Pool<LanesObject>(m_objectPrefab, m_tiles);
        m_objects.Fill(TILES_AT_ONCE);
    }

    /// <summary>Takes back what is on its way.</summary>
    public void Clear()
    {
        m_objects.Clear();
        m_chunks = new LanesSpawnPool(m_game.Config);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Spawning)
            Spawn();
    }

    protected override void OnStep()
    {
        if (m_state == State.Spawning)
            SetState(State.Waiting);
        else if (m_state == State.Waiting && m_timer > m_game.Rules.SpawnDelay)
            SetState(State.Spawning);
    }

    private void Spawn()
    {
        if (m_chunks.GetRandomObject(m_game.Rules.Level, count => Stage.Random.Range(0, count)) is not { } chunk)
            return;
        for (var i = 0; i < chunk.Tiles.Length; i++)
        {
            var tile = m_objects.Take();
            tile.Answered -= m_game.OnAnswer;
            tile.Answered += m_game.OnAnswer;
            tile.Init(m_game.Rules.Speed, chunk, i, m_spawners[chunk.Tiles[i].Lane - 1].Position);
        }
    }
}
