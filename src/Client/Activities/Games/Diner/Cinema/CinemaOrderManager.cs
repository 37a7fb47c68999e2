namespace Nuvra.Activities.Cinema;

/// <summary>What the guest wants: a picture for each slot, level with the row in which it stands on the shelf.</summary>
public class CinemaOrderManager : Component
{
    [Bind] private CinemaOrderItem m_orderDrinkSize = null!;
    [Bind] private CinemaOrderItem m_orderDrinkType = null!;
    [Bind] private CinemaOrderItem m_orderPopcornSize = null!;
    [Bind] private CinemaOrderItem m_orderPopcornTopping = null!;
    [Bind] private CinemaOrderItem m_orderExtra = null!;
    [Bind("Bubble")] private SpriteWidget m_bubble = null!;
    [Bind("Bubble")] private TweenScale m_pop = null!;

    /// <summary>Height of the bubble for each row, and around them.</summary>
    [Field] private float m_row = 158;
    [Field] private float m_margin = 30;

    public CinemaOrder Order { get; private set; }

    private CinemaOrderItem[] items => [m_orderDrinkSize, m_orderDrinkType, m_orderPopcornSize, m_orderPopcornTopping, m_orderExtra];

    public void CreateOrder(CinemaSettings settings, CinemaLevel level)
    {
        Order = CinemaOrder.Draw(settings.Products, level.Unlocked, Stage.Random);
        for (var slot = 0; slot < items.Length; slot++)
            items[slot].Show(Order[slot], settings.SizeOf(Order[slot]));
        m_bubble.Size = m_bubble.Size with { Y = m_margin + m_row * (Array.FindLastIndex(level.Unlocked, static count => count > 0) + 1) };
        Object.Active = true;
        m_pop.Replay();
    }

    /// <summary>Ticks off what stands on the tray.</summary>
    public void Compare(CinemaOrder tray)
    {
        for (var slot = 0; slot < items.Length; slot++)
            items[slot].Tick(tray[slot] == Order[slot]);
    }

    public void Clear()
    {
        Order = default;
        Object.Active = false;
    }
}
