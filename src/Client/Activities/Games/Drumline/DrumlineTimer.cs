namespace Nuvra.Activities.Drumline;

/// <summary>Fireflies go out one by one while the players think.</summary>
public class DrumlineTimer : Component
{
    [Bind("ClockFill")] private SpriteWidget m_timerFill = null!;

    protected override void OnCreated() => Hide();

    public void Show() => Object.Active = true;

    public void Hide() => Object.Active = false;

    /// <param name="value">1 is full.</param>
    public void SetValue(float value) => m_timerFill.Fill = value;
}
