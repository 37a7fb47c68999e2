using System.Numerics;

namespace Nuvra.Activities.Lanes;

/// <summary>A tile on its way down a lane.</summary>
public class LanesObject : Component
{
    public enum Type
    {
        Single = 0,
        Multi = 1,
        Ordered = 2,
        Bomb = 3,
    }

    /// <summary>From one row to the next: a tile and the gap behind it.</summary>
    public const float ROW = 27;

    [Bind(".")] private BoxCollider m_box = null!;
    [Bind("Picture")] private SpriteWidget m_picture = null!;
    [Bind("Picture")] private TweenScale m_hop = null!;
    [Bind("Number")] private Label m_number = null!;
    [Bind("BombSprite")] private SceneObject m_bombSprite = null!;
    [Bind("MultiTap")] private SceneObject m_multiTap = null!;
    private LanesChunk m_chunk = null!;
    private int m_tile;
    private float m_speed;

    /// <summary>Somebody taps it, or it has come to the end.</summary>
    public event Action<LanesObject, LanesChunk.Answer>? Answered;

    protected override void OnCreated()
    {
        m_box.Pressed += _ => Answer(m_chunk.Tap(m_tile));
        m_box.Entered += other =>
        {
            if (other.Object.Name != "DestroyZone")
                return;
            Object.Active = false;
            Answer(m_chunk.Miss(m_tile));
        };
    }

    /// <param name="speed">Units in a physics step.</param>
    /// <param name="chunk">It knows what taps do.</param>
    /// <param name="tile">Which of the chunk's it is.</param>
    /// <param name="start">Where its lane begins.</param>
    public void Init(float speed, LanesChunk chunk, int tile, Vector3 start)
    {
        (m_speed, m_chunk, m_tile) = (speed, chunk, tile);
        var data = chunk.Tiles[tile];
        Object.Position = start - new Vector3(0, 0, data.Row * ROW);
        m_picture.Name = data.Type switch { Type.Multi => "drum", Type.Ordered => "bird", Type.Bomb => "pillow", _ => $"note{data.Lane}" };
        m_bombSprite.Active = data.Type == Type.Bomb;
        m_number.Object.Active = data.Type == Type.Ordered;
        if (data.Type == Type.Ordered)
            m_number.Text = data.Counter.ToString(System.Globalization.CultureInfo.InvariantCulture);
        m_multiTap.Active = data.Type == Type.Multi;
        ShowMultiTaps(data.Counter);
    }

    protected override void OnFrameStep() => Object.Position += new Vector3(0, 0, m_speed * App.Clock.Delta / Clock.PhysicsStep);

    /// <summary>As many as it still wants.</summary>
    private void ShowMultiTaps(int numberOfTaps)
    {
        for (var i = 0; i < m_multiTap.Children.Count; i++)
            m_multiTap.Children[i].Active = i < numberOfTaps;
    }

    private void Answer(LanesChunk.Answer answer)
    {
        if (answer == LanesChunk.Answer.None)
            return;
        if (answer is LanesChunk.Answer.Taken or LanesChunk.Answer.Woken)
            Object.Active = false;
        else if (answer is LanesChunk.Answer.Counted or LanesChunk.Answer.Wrong)
            m_hop.Replay();
        if (answer == LanesChunk.Answer.Counted)
            ShowMultiTaps(m_chunk.Tiles[m_tile].Counter - m_chunk.ClicksOf(m_tile));
        Answered?.Invoke(this, answer);
    }
}
