using System.Numerics;

namespace QVZ;

/// <summary>Somebody throws in a pick-up now and then, always in the same order.</summary>
public class QVZSpawnItems : Component
{
    [Bind(".")] private QVZGameController m_game = null!;
    [Bind(".")] private QVZCopies m_copies = null!;
    private int m_itemIndex;
    private float m_dropRateCount;

    [Field] public List<SceneObject> items { get; set; } = [];

    /// <summary>Seconds between two.</summary>
    [Field] public float dropRate { get; set; } = 20;
    [Field] public Rect dropArea { get; set; } = new(-8, -4, 8, 4);

    protected override void OnFrameStep()
    {
        if (m_game.isPaused || items.Count == 0 || (m_dropRateCount += Stage.Clock.Delta) < dropRate)
            return;
        m_dropRateCount = 0;
        m_copies.Make(items[m_itemIndex], new Vector3(Stage.Random.Range(dropArea.X, dropArea.Width), Stage.Random.Range(dropArea.Y, dropArea.Height), 0));
        m_itemIndex = (m_itemIndex + 1) % items.Count;
    }

    public void Restart()
    {
        m_itemIndex = 0;
        m_dropRateCount = 0;
    }
}
