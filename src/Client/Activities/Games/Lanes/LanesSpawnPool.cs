namespace Nuvra.Activities.Lanes;

/// <summary>Draws what comes next. What is out is not drawn again before it has come back.</summary>
public sealed class LanesSpawnPool(LanesConfig config)
{
    private readonly LanesChunk[] m_allChunks = [.. config.Chunks.Select(static chunk => new LanesChunk(chunk))];
    private readonly List<LanesChunk> m_candidates = [];

    /// <param name="level">Beyond the list anything may come.</param>
    /// <param name="draw">Gives a whole number from 0 to below another one.</param>
    /// <returns>Null if all are out.</returns>
    public LanesChunk? GetRandomObject(int level, Func<int, int> draw)
    {
        m_candidates.Clear();
        if (level < config.Levels.Length)
            foreach (var id in config.Levels[level].chunks)
                Collect(id);
        else
            Collect(null);
        if (m_candidates.Count == 0)
            return null;
        var drawn = m_candidates[draw(m_candidates.Count)];
        drawn.Send();
        return drawn;
    }

    private void Collect(int? id)
    {
        foreach (var chunk in m_allChunks)
            if (chunk.IsIdle && (id == null || chunk.ID == id))
                m_candidates.Add(chunk);
    }
}
