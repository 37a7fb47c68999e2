namespace Nuvra.Activities.Drumline;

/// <summary>What is to be drummed, and how far the players are with it.</summary>
public sealed class DrumlineSequence(int players)
{
    public enum Verdict
    {
        /// <summary>Somebody has not struck yet.</summary>
        Open,
        Right,
        Wrong,
    }

    public const int INPUT_NONE = -1;
    public const int NUM_COLORS = 4;

    private readonly List<int> m_sequence = [];

    /// <summary>What each player has struck in this step.</summary>
    private readonly int[] m_input = new int[players];
    private int m_inputIndex;

    public int Count => m_sequence.Count;

    /// <summary>The colour that is to be struck.</summary>
    public int Expected => m_sequence[m_inputIndex];

    public bool IsComplete => m_inputIndex >= m_sequence.Count;

    public int this[int index] => m_sequence[index];

    public void CreateSequence(int length, RandomSource random)
    {
        m_sequence.Clear();
        AppendSequence(length, random);
    }

    public void AppendSequence(int length, RandomSource random)
    {
        for (var i = 0; i < length; i++)
            m_sequence.Add(random.Range(0, NUM_COLORS));
    }

    /// <summary>The players begin with the first colour.</summary>
    public void Rewind() => m_inputIndex = 0;

    public void Advance() => m_inputIndex++;

    public void ClearInput() => Array.Fill(m_input, INPUT_NONE);

    /// <summary>Only the first strike of each player counts in a step.</summary>
    public bool TryStrike(int player, int color)
    {
        if (player < 0 || player >= m_input.Length || m_input[player] != INPUT_NONE)
            return false;
        m_input[player] = color;
        return true;
    }

    /// <summary>A wrong strike decides at once; otherwise it takes all players.</summary>
    public Verdict Judge()
    {
        var verdict = Verdict.Right;
        foreach (var color in m_input)
            if (color == INPUT_NONE)
                verdict = Verdict.Open;
            else if (color != Expected)
                return Verdict.Wrong;
        return verdict;
    }
}
