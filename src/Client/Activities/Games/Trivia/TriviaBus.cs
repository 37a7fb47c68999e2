namespace Nuvra.Activities.Trivia;

/// <summary>The bus, who gets on, and the street that goes by.</summary>
public class TriviaBus : Component
{
    [Bind(".")] private Onlooker m_bus = null!;
    [Bind] private SceneObject m_passengers = null!;
    [Bind("../Street")] private TweenPosition m_street = null!;
    [Bind("../Street/Waiting")] private SceneObject m_waiting = null!;

    protected override void OnCreated() => m_street.Finished = Arrive;

    /// <summary>An empty bus at the first stop.</summary>
    public void SetOut()
    {
        foreach (var passenger in m_passengers.Children)
            passenger.Active = false;
        m_bus.SetMood("Waiting");
        m_street.Enabled = false;
        Arrive();
    }

    /// <summary>Whoever waits hops up to the others.</summary>
    public void Board(int passengers, bool isLast)
    {
        m_waiting.Active = false;
        if (passengers <= m_passengers.Children.Count)
        {
            var passenger = m_passengers.Children[passengers - 1];
            passenger.Active = true;
            passenger.GetAll<Tween>().ForEach(static tween => tween.Replay());
        }
        m_bus.React(isLast ? "Celebrating" : "Cheering", strong: isLast);
    }

    public void Drive()
    {
        m_street.Replay();
        m_bus.React("Driving");
    }

    public void LoseAir(bool isLast)
    {
        if (isLast)
            m_bus.SetMood("Flat");
        else
            m_bus.React("Hissing");
    }

    /// <summary>All stops look alike, so the street can begin anew.</summary>
    private void Arrive()
    {
        m_street.ToStart();
        m_waiting.Active = true;
    }
}
