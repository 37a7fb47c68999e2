namespace Nuvra.Activities.Cinema;

/// <summary>What stands on the tray: a cup, a box, and one thing more.</summary>
public class CinemaTrayManager : Component
{
    [Bind] private CinemaTrayItem m_trayDrink = null!;
    [Bind] private CinemaTrayItem m_trayPopcorn = null!;
    [Bind] private CinemaTrayItem m_trayExtra = null!;
    [Bind(".")] private ClipPlayer m_clips = null!;
    private CinemaSettings m_settings = null!;

    public CinemaOrder Tray { get; private set; } = CinemaOrder.Nothing;

    public void Init(CinemaSettings settings) => m_settings = settings;

    /// <summary>Shows by empty outlines what belongs here.</summary>
    public void Expect(CinemaOrder order)
    {
        m_trayDrink.Expect(order.DrinkSize, m_settings.SizeOf(order.DrinkSize));
        m_trayPopcorn.Expect(order.PopcornSize, m_settings.SizeOf(order.PopcornSize));
        m_trayExtra.Expect(order.Extra, 1);
    }

    public void AddIngredient(string product)
    {
        Tray = Tray.With(product);
        if (!Tray.Has(product))
            // There is nothing yet to put it into.
            (product.Contains(CinemaOrder.SLOTS[1]) ? m_trayDrink : m_trayPopcorn).Wobble();
        Show();
    }

    public void Clear()
    {
        Tray = CinemaOrder.Nothing;
        Show();
        Expect(Tray);
        m_clips.Play("Standing");
    }

    /// <summary>The guest takes all of it.</summary>
    public void Leave() => m_clips.Play("Served");

    private void Show()
    {
        m_trayDrink.Show(Tray.DrinkSize, Tray.DrinkType, m_settings.SizeOf(Tray.DrinkSize));
        m_trayPopcorn.Show(Tray.PopcornSize, Tray.PopcornTopping, m_settings.SizeOf(Tray.PopcornSize));
        m_trayExtra.Show(Tray.Extra, CinemaOrder.EMPTY, 1);
    }
}
