using System.Globalization;

namespace Nuvra.Client.Ui;

/// <summary>Counts up or down to a number on the label beside it, and hops when it grows.</summary>
public class CountingNumber : Component
{
    /// <summary>Share of the way that is left after a second.</summary>
    private const float LEFT_AFTER_SECOND = 0.0005f;

    [Bind(".")] private Label m_label = null!;
    [Bind(".")] private TweenScale m_hop = null!;
    private float m_shown;
    private int m_value;

    public int Value
    {
        get => m_value;
        set
        {
            if (value > m_value)
                m_hop.Replay();
            m_value = value;
        }
    }

    /// <summary>Without counting.</summary>
    public void Set(int value)
    {
        m_shown = m_value = value;
        Write(value);
    }

    protected override void OnFrameStep()
    {
        if (m_shown == m_value)
            return;
        var before = (int)MathF.Round(m_shown);
        m_shown = m_value + (m_shown - m_value) * MathF.Pow(LEFT_AFTER_SECOND, App.Clock.Delta);
        if (MathF.Abs(m_shown - m_value) < 0.5f)
            m_shown = m_value;
        if ((int)MathF.Round(m_shown) != before)
            Write((int)MathF.Round(m_shown));
    }

    private void Write(int number) => m_label.Text = number.ToString("n0", CultureInfo.InvariantCulture);
}
