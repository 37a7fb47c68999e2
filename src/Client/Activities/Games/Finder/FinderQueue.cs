namespace Nuvra.Activities.Finder;

/// <summary>Those who have lost something. They have been here since the morning.</summary>
public class FinderQueue : Component
{
    private Onlooker[] m_waiting = [];
    private int m_next;
    private bool m_hurried;

    protected override void OnCreated() => m_waiting = [.. Object.GetAll<Onlooker>()];

    /// <summary>One after the other gets something back.</summary>
    public void Thank() => m_waiting[m_next++ % m_waiting.Length].React("Cheering");

    public void Cheer()
    {
        foreach (var customer in m_waiting)
            customer.React("Cheering", strong: true);
    }

    public void Complain()
    {
        foreach (var customer in m_waiting)
            customer.React("Sorry", strong: true);
    }

    /// <summary>The office closes in a moment.</summary>
    public void SetHurried(bool hurried)
    {
        if (hurried == m_hurried)
            return;
        m_hurried = hurried;
        foreach (var customer in m_waiting)
            customer.SetMood(hurried ? "HoldingBreath" : "Waiting");
    }
}
