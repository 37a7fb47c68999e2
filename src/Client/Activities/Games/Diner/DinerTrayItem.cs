namespace Nuvra.Activities.Diner;

/// <summary>A piece that falls onto those below it.</summary>
public class DinerTrayItem : Component
{
    [Bind("Piece")] private SpriteWidget m_sprite = null!;
    [Bind("Piece")] private TweenPosition m_fall = null!;
    [Bind("Piece")] private TweenScale m_squash = null!;

    public void Show(string piece, int layer)
    {
        m_sprite.Name = piece;
        m_sprite.SizeToPicture();
        m_sprite.Depth = layer;
        m_fall.Replay();
        m_squash.Replay();
    }
}
