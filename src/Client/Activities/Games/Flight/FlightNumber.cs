using System.Globalization;

namespace Nuvra.Activities.Flight;

/// <summary>Shows a number on the label beside it, and hops at each round hundred.</summary>
public class FlightNumber : Component
{
    private const int ROUND = 100;

    [Bind(".")] private Label m_label = null!;
    [Bind(".")] private TweenScale m_hop = null!;
    private int m_value;

    public void Show(float number)
    {
        var value = (int)MathF.Round(number);
        if (value == m_value)
            return;
        if (value / ROUND > m_value / ROUND)
            m_hop.Replay();
        m_value = value;
        m_label.Text = value.ToString(CultureInfo.InvariantCulture);
    }
}
