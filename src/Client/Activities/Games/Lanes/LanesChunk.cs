namespace Nuvra.Activities.Lanes;

/// <summary>Tiles that come together, and what taps do to them. A tile is done once: taken, or missed.</summary>
public sealed class LanesChunk(LanesConfig.Chunk config)
{
    public enum Answer
    {
        /// <summary>It was done already.</summary>
        None,

        /// <summary>Right, but it wants more taps.</summary>
        Counted,
        Taken,

        /// <summary>Another one comes first. It stays.</summary>
        Wrong,
        Woken,
        Missed,

        /// <summary>It slept on, as it should.</summary>
        Passed,
    }

    private readonly int[] m_clicks = new int[config.Tiles.Length];
    private readonly bool[] m_done = new bool[config.Tiles.Length];
    private int m_lastClicked;
    private int m_objectsLeft;

    public int ID => config.Id;
    public LanesConfig.Tile[] Tiles => config.Tiles;

    /// <summary>All of its tiles are done.</summary>
    public bool IsIdle => m_objectsLeft == 0;

    public void Send()
    {
        m_lastClicked = 0;
        m_objectsLeft = Tiles.Length;
        Array.Clear(m_clicks);
        Array.Clear(m_done);
    }

    public int ClicksOf(int tile) => m_clicks[tile];

    public Answer Tap(int tile)
    {
        if (m_done[tile])
            return Answer.None;
        var (type, counter) = (Tiles[tile].Type, Tiles[tile].Counter);
        if (type == LanesObject.Type.Multi && ++m_clicks[tile] < counter)
            return Answer.Counted;
        if (type == LanesObject.Type.Ordered)
        {
            if (counter != m_lastClicked + 1)
                return Answer.Wrong;
            m_lastClicked++;
        }
        return Finish(tile, type == LanesObject.Type.Bomb ? Answer.Woken : Answer.Taken);
    }

    /// <summary>It has come to the end of its lane.</summary>
    public Answer Miss(int tile) => m_done[tile] ? Answer.None : Finish(tile, Tiles[tile].Type == LanesObject.Type.Bomb ? Answer.Passed : Answer.Missed);

    private Answer Finish(int tile, Answer answer)
    {
        m_done[tile] = true;
        m_objectsLeft--;
        return answer;
    }
}
