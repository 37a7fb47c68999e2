namespace Nuvra.Activities.Diner;

/// <summary>Hands the tray in.</summary>
public class DinerBell : Component
{
    [Bind("BellHead")] private TweenRotation m_head = null!;
    [Bind("Ready")] private SceneObject m_ready = null!;

    public event Action? CheckTrayEvent;

    protected override void OnCreated() => Object.GetOrAdd<TouchArea>().Pressed += Ring;

    /// <summary>It shines when it is time to ring it.</summary>
    public void Shine(bool ready) => m_ready.Active = ready;

    private void Ring()
    {
        m_head.Finished = SwingBack;
        m_head.Replay();
        CheckTrayEvent?.Invoke();
    }

    private void SwingBack()
    {
        m_head.Finished = null;
        m_head.PlayReverse();
    }
}
