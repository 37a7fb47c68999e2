using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>Counts down to the moment at which a shop closes.</summary>
public class ClothesCatalogTimer : Component
{
    private const long EXPIRED = -1;
    private const long NOTHING_SHOWN = -2;

    [Bind] private Label m_timerTextLabel = null!;
    [Bind] private Label m_daysDigits = null!;
    [Bind] private Label m_hoursDigits = null!;
    [Bind] private Label m_minutesDigits = null!;
    [Bind] private Label m_secondsDigits = null!;
    [Bind] private Label m_daysLabel = null!;
    [Bind] private Label m_hoursLabel = null!;
    [Bind] private Label m_minutesLabel = null!;
    [Bind] private Label m_secondsLabel = null!;
    private DateTime m_expirationDate;
    private long m_shownSecond;

    /// <summary>Compares the times as they are written, whatever zone they are of.</summary>
    public bool expired => m_expirationDate <= App.Clock.Now;

    public void Init(DateTime expirationDate)
    {
        m_expirationDate = expirationDate;
        StringManager.SetText(m_daysLabel, "CATALOG_TIMER_DAYS");
        StringManager.SetText(m_hoursLabel, "CATALOG_TIMER_HOURS");
        StringManager.SetText(m_minutesLabel, "CATALOG_TIMER_MINUTES");
        StringManager.SetText(m_secondsLabel, "CATALOG_TIMER_SECONDS");
        m_shownSecond = NOTHING_SHOWN;
        Refresh();
    }

    protected override void OnFrameStep()
    {
        if (m_expirationDate != default)
            Refresh();
    }

    private void Refresh()
    {
        var left = expired ? TimeSpan.Zero : m_expirationDate - App.Clock.Now;
        // The last second has no whole ones left either, but then the shop is still open.
        var second = expired ? EXPIRED : (long)left.TotalSeconds;
        if (second == m_shownSecond)
            return;
        m_shownSecond = second;
        StringManager.SetText(m_timerTextLabel, expired ? "CATALOG_TIMER_STORE_IS_EXPIRED" : "CATALOG_TIMER_TIME_TO_EXPIRE");
        m_daysDigits.Text = Write(left.Days);
        m_hoursDigits.Text = Write(left.Hours);
        m_minutesDigits.Text = Write(left.Minutes);
        m_secondsDigits.Text = Write(left.Seconds);
    }

    private static string Write(int number) => number.ToString("D2", CultureInfo.InvariantCulture);
}
