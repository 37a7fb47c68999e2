namespace Nuvra.Activities.Cinema;

/// <summary>One thing of the order; nothing shows where none is wanted.</summary>
public class CinemaOrderItem : Component
{
    [Bind("OrderSprite")] private SpriteWidget m_sprite = null!;
    [Bind("Tick")] private TweenScale m_tick = null!;

    public void Show(string product, float size)
    {
        Object.Active = product != CinemaOrder.EMPTY;
        m_tick.Object.Active = false;
        if (!Object.Active)
            return;
        m_sprite.Name = product;
        m_sprite.SizeToPicture();
        m_sprite.Size *= size * CinemaIngredientItem.WIDTH_OTHER / m_sprite.Size.X;
    }

    public void Tick(bool isRight)
    {
        if (m_tick.Object.Active == isRight)
            return;
        m_tick.Object.Active = isRight;
        m_tick.Replay();
    }
}
