namespace Nuvra.Engine;

/// <summary>
/// What is called when something happens to a control, in the order of adding. Who caused it is
/// <see cref="InterfaceSystem.Sender"/>. A change made by a handler counts from the next time; a handler that fails
/// stops the rest.
/// </summary>
public sealed class Handlers
{
    private Action? m_all;

    /// <summary>Adds a handler unless it is there already.</summary>
    public void Add(Action handler)
    {
        if (m_all == null || Array.IndexOf(m_all.GetInvocationList(), handler) < 0)
            m_all += handler;
    }

    public void Remove(Action handler) => m_all -= handler;

    /// <summary>Puts one handler in the place of all.</summary>
    public void Replace(Action handler) => m_all = handler;

    public void Clear() => m_all = null;

    /// <summary>Calls them as if the control had been used.</summary>
    internal void Run(Component sender)
    {
        var system = sender.Stage.Interface;
        var before = system.Sender;
        system.Sender = sender;
        try
        {
            m_all?.Invoke();
        }
        finally
        {
            system.Sender = before;
        }
    }
}
